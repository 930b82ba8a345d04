// Arrays of many megabytes in huge pages, which the system maps far faster than as many pages of 4 KB.
#pragma once

#include <cstddef>
#include <new>
#include <vector>

namespace velmora {

inline constexpr std::size_t huge_page = 2 << 20;

// Asks that the huge pages within untouched memory are mapped as such. A system that has none ignores it.
void prefer_huge_pages(void* memory, std::size_t bytes);

// Makes an array start with a cache line, so that values in groups which fill one are loaded together.
template <class Value>
struct Line_Allocator {
  using value_type = Value;
  static constexpr std::align_val_t cache_line{64};

  Line_Allocator() = default;
  template <class Other>
  Line_Allocator(const Line_Allocator<Other>&) {}

  Value* allocate(std::size_t count) { return static_cast<Value*>(::operator new(count * sizeof(Value), cache_line)); }
  void deallocate(Value* values, std::size_t) { ::operator delete(values, cache_line); }
  bool operator==(const Line_Allocator&) const { return true; }
};
template <class Value>
using Lined_Vector = std::vector<Value, Line_Allocator<Value>>;

// Makes room for `size` values in all.
template <class Value, class Allocator>
void reserve_huge(std::vector<Value, Allocator>& values, std::size_t size) {
  values.reserve(size);
  prefer_huge_pages(values.data(), values.capacity() * sizeof(Value));
}

}  // namespace velmora
