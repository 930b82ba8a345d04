// What this folder's sources know about the chunks of a data set.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "repository/hdf5/Data_Set.h"

namespace velmora::h5 {

struct Chunking {
  Shape shape;  // of the data set
  Shape chunk;
  std::size_t cell_bytes;
  bool filtered;
};

// How an open data set is chunked, if it is.
std::optional<Chunking> chunking_of(std::int64_t data_set);

// The chunk, halved until it is safely below the library's limit.
Shape capped_chunk(Shape chunk);

// Access properties with a cache for all chunks that one row passes through, so that going row by row unpacks or
// packs every chunk once and not once for each of its rows.
Handle access_by_rows(const std::optional<Chunking>& chunking);

// An error if the index of a data set's chunks contradicts itself. The index has no checksum, and the library trusts
// it: it would hand out zeros for a chunk that it can't find, or read past the end of one that it takes for unpacked.
void verify_chunk_index(std::int64_t data_set);

}  // namespace velmora::h5
