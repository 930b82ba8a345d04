#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>

namespace velmora {

inline constexpr std::uint32_t __cache_line_size = 64;
inline constexpr std::uint32_t __page_size = 4096;

// The least whole number of cache lines that is longer than `bytes`: the room of an object or of a block's header.
constexpr std::uint32_t padded_size(std::size_t bytes) {
  return static_cast<std::uint32_t>((bytes / __cache_line_size + 1) * __cache_line_size);
}

// The measures of a block for at least `objects` objects: whole pages, or a power of two up to half a page.
struct Block_Layout {
  constexpr Block_Layout(std::uint32_t data_offset, std::uint32_t slot_size, std::uint32_t objects)
      : data_offset(data_offset), slot_size(slot_size) {
    const std::size_t needed = std::size_t{slot_size} * std::max(objects, 1u) + data_offset;
    if (needed > __page_size / 2)
      bytes = (needed / __page_size + 1) * __page_size;
    else
      bytes = objects <= 1 ? needed : std::bit_ceil(needed);
    capacity = static_cast<std::uint32_t>((bytes - data_offset) / slot_size);
  }

  std::uint32_t data_offset;
  std::uint32_t slot_size;
  std::uint32_t capacity = 0;
  std::size_t bytes = 0;
};

}  // namespace velmora
