// Arrays of many megabytes in huge pages: faulting them in 4 KB at a time costs a good part of a region's loading time.
#pragma once

#include <cstddef>
#include <vector>

namespace velmora {

inline constexpr std::size_t huge_page = 2 << 20;

// Asks that the huge pages within untouched memory are mapped as such. A system that has none ignores it.
void prefer_huge_pages(void* memory, std::size_t bytes);

// Makes room for `size` values in all.
template <class Value>
void reserve_huge(std::vector<Value>& values, std::size_t size) {
  values.reserve(size);
  prefer_huge_pages(values.data(), values.capacity() * sizeof(Value));
}

}  // namespace velmora
