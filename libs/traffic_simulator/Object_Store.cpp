#include "traffic_simulator/Object_Store.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "core/Huge_Pages.h"

namespace velmora {
namespace {

constexpr std::size_t page = 4096;
constexpr std::size_t first_chunk = 16 * page;
constexpr std::size_t largest_growth = 16 * huge_page;

std::span<std::byte> new_chunk(std::size_t bytes) {
  const std::size_t alignment = bytes < huge_page ? page : huge_page;
  bytes = (bytes + alignment - 1) / alignment * alignment;
  void* const memory = std::aligned_alloc(alignment, bytes);
  if (!memory) throw std::bad_alloc();
  prefer_huge_pages(memory, bytes);
  return {static_cast<std::byte*>(memory), bytes};
}

}  // namespace

Object_Store::~Object_Store() {
  for (const Run& run : runs_ | std::views::reverse)
    for (std::size_t i = run.count; i-- > 0;) run.release(reinterpret_cast<void*>(run.first + i * run.stride));
  for (const auto chunk : chunks_) std::free(chunk.data());
}

void* Object_Store::allocate(std::size_t bytes, std::size_t alignment) {
  void* place = room_.data();
  std::size_t left = room_.size();
  if (!std::align(alignment, bytes, place, left)) {
    const std::size_t growth = chunks_.empty() ? first_chunk : std::min(2 * chunks_.back().size(), largest_growth);
    chunks_.reserve(chunks_.size() + 1);
    const auto chunk = chunks_.emplace_back(new_chunk(std::max(growth, bytes)));
    place = chunk.data();
    left = chunk.size();
  }
  room_ = {static_cast<std::byte*>(place) + bytes, left - bytes};
  return place;
}

// A run learns its stride from its second object: the engine's slots are wider than the objects in them.
void Object_Store::release_later(void* object, Release release) {
  const auto address = reinterpret_cast<std::uintptr_t>(object);
  if (!runs_.empty() && runs_.back().release == release) {
    Run& last = runs_.back();
    if (last.count == 1) last.stride = address - last.first;
    if (last.first + last.count * last.stride == address) {
      ++last.count;
      return;
    }
  }
  runs_.push_back({address, 1, 0, release});
}

}  // namespace velmora
