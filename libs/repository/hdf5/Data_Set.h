#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "repository/hdf5/Object.h"

namespace velmora::h5 {

// One number for each dimension, the slowest first.
using Shape = std::vector<std::uint64_t>;

// The product of the extents; an error if it overflows.
std::uint64_t element_count(const Shape& shape);

// A chunk as a compressed data set stores it. Unlike the rest of the library, any number of threads may call this.
std::vector<unsigned char> pack_chunk(std::span<const float> cells, int deflate_level);

// An open data set. Blocks are given by their first cell and their extents, and are stored row by row in memory.
class Data_Set : public Object {
 public:
  explicit Data_Set(Handle handle);

  const Shape& shape() const { return shape_; }
  void resize(const Shape& shape);

  // Whether the block lies within the data set.
  bool contains(const Shape& start, const Shape& extents) const;

  // Transfer one block; an error unless the data set contains it and it has as many cells as there are values.
  template <Number T>
  void read(const Shape& start, const Shape& extents, std::span<T> values);
  template <Number T>
  void write(const Shape& start, const Shape& extents, std::span<const T> values);

  // Stores what `pack_chunk` made of all cells of the chunk that begins at `start`.
  void write_packed_chunk(const Shape& start, std::span<const unsigned char> packed);

 private:
  void read_shape();
  void select(const Shape& start, const Shape& extents, std::size_t values);

  Shape shape_;
  Handle file_space_;
  Shape memory_shape_;
  Handle memory_space_;
  bool trusted_ = false;  // whether the index of the chunks needs no more checking
};

}  // namespace velmora::h5
