// The tables of the memory accounting, and their two CSV files. A host may call the writers, from one thread; they
// report no failure. The tables stay empty as long as the hooks of Memory_Allocation.h are.
#pragma once

#include <filesystem>
#include <vector>

#include "core/Matrix.h"

namespace velmora {

struct Block_Allocation {
  unsigned type_id;
  unsigned iteration;
  unsigned block_size;
  unsigned num_cells;
  unsigned cell_size;
};

// Bytes in use: the sum of row r is that of the type with id r.
extern matrix<long long> _type_counter;
extern std::vector<Block_Allocation> _block_history;

// Starts "object_allocations.csv" and "block_allocations.csv" in `dir`. The other writers do nothing before.
[[gnu::visibility("default")]] void WriteMemoryFileHeaders(const std::filesystem::path& dir);
// Replaces all of the block file, its header too, by a line for each record of the history.
[[gnu::visibility("default")]] void WriteBlockAllocationHistory();
// Appends each type's kilobytes to the object file.
[[gnu::visibility("default")]] void WriteMemoryFootprint(unsigned iteration);

}  // namespace velmora
