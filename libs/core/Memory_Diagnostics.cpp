/*
 * Writes the memory accounting tables to two CSV files. `WriteMemoryFileHeaders` comes first,
 * because it sets the paths that the other writers open; with empty paths their streams don't open
 * and the output is dropped. Footprint rows pile up from call to call, while the block history is
 * rewritten in full.
 */
#include "core/Memory_Diagnostics.h"

#include <cstdint>
#include <fstream>
#include <string>

#include "core/Registry.h"

namespace velmora {
namespace {

std::filesystem::path _object_output_file;
std::filesystem::path _block_output_file;

std::string quoted_name(std::uint64_t type_id) {
  // The name table may be null or lack the id; either way the field becomes an empty pair of
  // quotes and the columns stay in place.
  const bool known = __component_names && __component_names->contains(type_id);
  return '"' + (known ? __component_names->at(type_id) : "") + '"';
}

}  // namespace

matrix<long long> _type_counter;
std::vector<Block_Allocation> _block_history;

void WriteMemoryFileHeaders(const std::filesystem::path& dir) {
  _object_output_file = dir / "object_allocations.csv";
  _block_output_file = dir / "block_allocations.csv";
  std::ofstream(_object_output_file) << "Typeid,Typename,Iteration,KBytes\n";
  std::ofstream(_block_output_file) << "Typename,iteration,blk_size,num_cells,cell_size\n";
}

void WriteBlockAllocationHistory() {
  std::ofstream file(_block_output_file);
  for (const Block_Allocation& block : _block_history)
    file << quoted_name(block.type_id) << ',' << block.iteration << ',' << block.block_size << ',' << block.num_cells
         << ',' << block.cell_size << '\n';
}

void WriteMemoryFootprint(unsigned iteration) {
  std::ofstream file(_object_output_file, std::ios::app);
  for (std::size_t type_id = 0; type_id < _type_counter.rows(); ++type_id) {
    float kilobytes = 0;
    // Columns of 1536 and 512 bytes add up to 1.5 + 0.5 = 2 kilobytes.
    for (std::size_t column = 0; column < _type_counter.cols(); ++column)
      kilobytes += static_cast<float>(static_cast<double>(_type_counter(type_id, column)) / 1024);
    file << type_id << ',' << quoted_name(type_id) << ',' << iteration << ',' << kilobytes << '\n';
  }
}

}  // namespace velmora
