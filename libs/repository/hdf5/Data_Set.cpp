/*
 * Moves blocks of numbers between memory and an open HDF5 data set. `read` and `write` both go
 * through `select`, which checks the block and sets up the two dataspaces that the transfer then
 * uses. The shape and the file's dataspace are copies, which `read_shape` renews after a resize.
 * Chunks that `pack_chunk` compressed bypass all this through `write_packed_chunk`.
 */
#include "repository/hdf5/Data_Set.h"

#include <zlib.h>

#include <utility>

#include "repository/hdf5/C_Library.h"
#include "repository/hdf5/Chunks.h"

namespace velmora::h5 {

std::uint64_t element_count(const Shape& shape) {
  std::uint64_t count = 1;
  for (const std::uint64_t extent : shape)
    if (__builtin_mul_overflow(count, extent, &count)) throw Error("the number of cells overflows");
  return count;
}

std::vector<unsigned char> pack_chunk(std::span<const float> cells, int deflate_level) {
  uLongf size = compressBound(cells.size_bytes());
  std::vector<unsigned char> packed(size);
  const int result =
      compress2(packed.data(), &size, reinterpret_cast<const Bytef*>(cells.data()), cells.size_bytes(), deflate_level);
  if (result != Z_OK) throw Error(std::string("a chunk can't be compressed: ") + zError(result));
  packed.resize(size);
  return packed;
}

Data_Set::Data_Set(Handle handle) : Object(std::move(handle)) {
  require_numbers(acquire(H5Dget_type, id()));
  read_shape();
}

void Data_Set::read_shape() {
  file_space_ = acquire(H5Dget_space, id());
  shape_ = shape_of(file_space_);
}

void Data_Set::resize(const Shape& shape) {
  // The library reads as many extents as the data set has dimensions, so it would run past the end
  // of a shorter shape.
  if (shape.size() != shape_.size()) throw Error("the data set has another number of dimensions");
  call(H5Dset_extent, id(), extents_of(shape).data());
  read_shape();
}

bool Data_Set::contains(const Shape& start, const Shape& extents) const {
  if (start.size() != shape_.size() || extents.size() != shape_.size()) return false;
  // Once `start` is known to be within the shape, the subtraction can't wrap around, while `start
  // + extents` could. Of 10 cells, a block of 2 at 8 fits, one of 3 doesn't, and an empty one at
  // 10 does.
  for (std::size_t i = 0; i < shape_.size(); ++i)
    if (start[i] > shape_[i] || extents[i] > shape_[i] - start[i]) return false;
  return true;
}

void Data_Set::select(const Shape& start, const Shape& extents, std::size_t values) {
  if (!contains(start, extents)) throw Error("the selection lies outside the data set");
  if (element_count(extents) != values)
    throw Error("the selection has " + std::to_string(element_count(extents)) + " cells, the buffer " +
                std::to_string(values));
  call(H5Sselect_hyperslab, file_space_.id(), H5S_SELECT_SET, extents_of(start).data(), nullptr,
       extents_of(extents).data(), nullptr);
  // Successive blocks of the same extents share one memory dataspace. The shape is noted last, so
  // that it doesn't describe a space that couldn't be made.
  if (extents != memory_shape_) {
    memory_space_ = make_space(extents);
    memory_shape_ = extents;
  }
}

template <Number T>
void Data_Set::read(const Shape& start, const Shape& extents, std::span<T> values) {
  select(start, extents, values.size());
  if (values.empty()) return;
  // Done once, before the first read that transfers anything. A failed check throws before the
  // flag is set, so the next read checks again.
  if (!trusted_) verify_chunk_index(id());
  trusted_ = true;
  call(H5Dread, id(), native_type(type_of<T>), memory_space_.id(), file_space_.id(), H5P_DEFAULT, values.data());
}

template <Number T>
void Data_Set::write(const Shape& start, const Shape& extents, std::span<const T> values) {
  select(start, extents, values.size());
  if (values.empty()) return;
  trusted_ = true;  // the index lags behind what is still in the cache
  call(H5Dwrite, id(), native_type(type_of<T>), memory_space_.id(), file_space_.id(), H5P_DEFAULT, values.data());
}

void Data_Set::write_packed_chunk(const Shape& start, std::span<const unsigned char> packed) {
  // Only the first cell has to lie inside, because a chunk at the edge may reach beyond it: with 5
  // rows in chunks of 2, the last chunk begins at row 4.
  const Shape one_cell(shape_.size(), 1);
  if (!contains(start, one_cell)) throw Error("the chunk lies outside the data set");
  // The filter mask of 0 says that no filter was skipped; the library stores the bytes as they
  // are.
  call(H5Dwrite_chunk, id(), H5P_DEFAULT, 0u, extents_of(start).data(), packed.size(), packed.data());
}

template void Data_Set::read(const Shape&, const Shape&, std::span<float>);
template void Data_Set::read(const Shape&, const Shape&, std::span<int>);
template void Data_Set::write(const Shape&, const Shape&, std::span<const float>);
template void Data_Set::write(const Shape&, const Shape&, std::span<const int>);

}  // namespace velmora::h5
