/*
 * Reads how a stored data set is split into chunks, sizes new chunks and the chunk cache, and
 * checks a chunk index before data is read through it. `chunking_of` supplies the layout that
 * `access_by_rows` turns into a cache size and that `verify_chunk_index` walks chunk by chunk.
 * Nothing is kept between calls.
 */
#include "repository/hdf5/Chunks.h"

#include <algorithm>
#include <vector>

#include "repository/hdf5/C_Library.h"

namespace velmora::h5 {
namespace {

// The library refuses chunks of 4 GiB, and holds a whole chunk in memory twice while it compresses it.
constexpr std::uint64_t max_chunk_cells = 1 << 24;

constexpr double default_cache_bytes = 1 << 20;
constexpr double max_cache_bytes = 1 << 29;
constexpr std::size_t cache_hash_slots = 10007;

// Moves `origin` to the first cell of the next chunk; false after the last.
bool next_chunk(std::vector<hsize_t>& origin, const Chunking& chunking) {
  // The last dimension advances first; one that runs out returns to 0 and carries into the one
  // before. With shape {5, 4} and chunks {2, 3}, {0, 3} is followed by {2, 0}, and {4, 3} is the
  // last.
  for (std::size_t i = origin.size(); i-- > 0;) {
    origin[i] += chunking.chunk[i];
    if (origin[i] < chunking.shape[i]) return true;
    origin[i] = 0;
  }
  return false;
}

// 0 for a chunk that was never written, which some versions of the library report as a failure.
hsize_t stored_bytes(hid_t data_set, const std::vector<hsize_t>& origin) {
  const Silence silence;
  hsize_t bytes = 0;
  return H5Dget_chunk_storage_size(data_set, origin.data(), &bytes) < 0 ? 0 : bytes;
}

}  // namespace

std::optional<Chunking> chunking_of(hid_t data_set) {
  const Handle creation = acquire(H5Dget_create_plist, data_set);
  if (call(H5Pget_layout, creation.id()) != H5D_CHUNKED) return std::nullopt;
  const Shape shape = shape_of(acquire(H5Dget_space, data_set));
  std::vector<hsize_t> chunk(shape.size());
  const std::size_t rank = call(H5Pget_chunk, creation.id(), static_cast<int>(chunk.size()), chunk.data());
  // `next_chunk` would never end with a chunk extent of 0, and `access_by_rows` needs a first
  // dimension.
  if (rank == 0 || rank != shape.size() || std::ranges::count(chunk, 0) > 0)
    throw Error("the chunks don't fit the data set's dimensions");
  return Chunking{.shape = shape,
                  .chunk = Shape(chunk.begin(), chunk.end()),
                  .cell_bytes = H5Tget_size(acquire(H5Dget_type, data_set).id()),
                  .filtered = call(H5Pget_nfilters, creation.id()) > 0};
}

Shape capped_chunk(Shape chunk) {
  // The slowest dimension shrinks first. Halves are rounded up, so no extent reaches 0: {100,
  // 1000, 1000} goes through 50 and 25 to {13, 1000, 1000}, which is 13 million cells.
  for (std::uint64_t& extent : chunk)
    while (extent > 1 && element_count(chunk) > max_chunk_cells) extent -= extent / 2;
  return chunk;
}

Handle access_by_rows(const std::optional<Chunking>& chunking) {
  Handle access = acquire(H5Pcreate, H5P_DATASET_ACCESS);
  if (!chunking || chunking->chunk[0] == 1) return access;
  double bytes = static_cast<double>(chunking->cell_bytes) * chunking->chunk[0];
  // Adding a whole chunk to each extent makes up for a partial chunk at the edge. The product is a
  // double, so it can't wrap around before it is clamped.
  for (std::size_t i = 1; i < chunking->shape.size(); ++i)
    bytes *= static_cast<double>(chunking->shape[i]) + chunking->chunk[i];
  call(H5Pset_chunk_cache, access.id(), cache_hash_slots,
       static_cast<std::size_t>(std::clamp(bytes, default_cache_bytes, max_cache_bytes)), 1.0);
  return access;
}

void verify_chunk_index(hid_t data_set) {
  const std::optional<Chunking> chunking = chunking_of(data_set);
  if (!chunking) return;
  const hsize_t unpacked_bytes = element_count(chunking->chunk) * chunking->cell_bytes;
  hsize_t file_bytes = 0;
  call(H5Fget_filesize, acquire(H5Iget_file_id, data_set).id(), &file_bytes);
  hsize_t unseen = 0;
  call(H5Dget_num_chunks, data_set, acquire(H5Dget_space, data_set).id(), &unseen);

  std::vector<char> packed;
  const auto is_packed = [&](const std::vector<hsize_t>& origin, hsize_t bytes) {
    packed.resize(bytes);
    std::uint32_t skipped_filters = 0;
    call(H5Dread_chunk, data_set, H5P_DEFAULT, origin.data(), &skipped_filters, packed.data());
    return chunking->filtered && skipped_filters == 0;
  };
  std::vector<hsize_t> origin(chunking->shape.size());
  for (bool more = true; more && unseen > 0; more = next_chunk(origin, *chunking)) {
    const hsize_t bytes = stored_bytes(data_set, origin);
    if (bytes == 0) continue;
    // The file's size is compared first, so that a size beyond it never reaches the `resize` in
    // `is_packed`. A chunk may be smaller than its unpacked size only if the data set has filters
    // and none was skipped for this chunk.
    if (bytes > file_bytes || (bytes < unpacked_bytes && !is_packed(origin, bytes)))
      throw Error("a chunk of the data set has an impossible size");
    --unseen;
  }
  // The index counts more chunks than were met at the origins of the grid.
  if (unseen > 0) throw Error("some chunks of the data set can't be found");
}

}  // namespace velmora::h5
