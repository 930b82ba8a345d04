#include "core/engine/Block_Memory.h"

#include <new>
#include <utility>

#include "core/Huge_Pages.h"
#include "core/World.h"
#include "core/engine/Block_Layout.h"

namespace velmora {
namespace {

// The line before a block holds its share in the region.
constexpr std::size_t prefix = __cache_line_size;

}  // namespace

void* Block_Memory::take(std::size_t bytes) {
  bytes += prefix;
  if (bytes > room_) {
    const bool in_bulk = taken_ >= huge_page && bytes <= huge_page / 8 && !World::Instance().is_running();
    if (in_bulk) {
      start_region(2 * huge_page, huge_page);
      prefer_huge_pages(next_, room_);
    } else {
      start_region(bytes, __cache_line_size);
    }
  }
  std::byte* const start = std::exchange(next_, next_ + bytes);
  room_ -= bytes;
  taken_ += bytes;
  ::new (start) Region(room_ > 0 ? region_ : std::move(region_));
  return start + prefix;
}

void Block_Memory::give_back(void* block) {
  Region* const share = std::launder(reinterpret_cast<Region*>(static_cast<std::byte*>(block) - prefix));
  // The share lies in the memory that it may release, so it is moved out first.
  const Region last_use = std::move(*share);
  std::destroy_at(share);
}

void Block_Memory::start_region(std::size_t bytes, std::size_t alignment) {
  const std::align_val_t aligned{alignment};
  region_ = Region(static_cast<std::byte*>(::operator new(bytes, aligned)),
                   [aligned](std::byte* region) { ::operator delete(region, aligned); });
  next_ = region_.get();
  room_ = bytes;
}

}  // namespace velmora
