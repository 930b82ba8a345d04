/*
 * Creates chunked tables and fills whole rows of them in parallel. One piece width, fixed at
 * construction, is both the chunk width of the tables and the step in which columns are shared
 * out, so a task fills one chunk per row. Computing and packing run side by side, while a mutex
 * admits one thread at a time to the file.
 */
#include "repository/Row_Tables.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <string_view>
#include <utility>
#include <vector>

#include "core/Side_By_Side.h"

namespace velmora {
namespace {

// Enough pieces to keep many cores busy, each large enough to compress well, and so small that a thread can hold one
// for every minute of two days.
std::size_t piece_of_row(std::size_t columns) {
  constexpr std::size_t pieces = 32, fewest_columns = 2'000, most_columns = 12'000;
  // 100,000 columns give pieces of 3,125; 10,000 give five of 2,000, the lower bound; 500 stay in
  // one piece.
  return std::min(columns, std::clamp(columns / pieces, fewest_columns, most_columns));
}

}  // namespace

Row_Tables::Row_Tables(h5::File& file, std::string group, std::size_t columns, int deflate_level)
    : file_(file),
      group_(std::move(group)),
      columns_(columns),
      piece_(piece_of_row(columns)),
      deflate_level_(deflate_level) {}

void Row_Tables::create(const char* table, std::size_t rows) {
  const h5::Layout layout = {.type = h5::Type::float32,
                             .shape = {rows, columns_},
                             .max_shape = {h5::unlimited, h5::unlimited},
                             .chunk = {1, piece_},
                             .deflate_level = deflate_level_};
  file_.create_data_set(group_ + '/' + table, layout).close();
}

void Row_Tables::write(std::span<const Row> rows, const Column_Source& source) {
  std::map<std::string_view, h5::Data_Set> tables;
  // Opened once and before the threads start, which then only look tables up.
  for (const Row& row : rows)
    if (!tables.contains(row.table)) tables.emplace(row.table, file_.data_set(group_ + '/' + row.table));

  std::mutex file_mutex;
  run_side_by_side(columns_, piece_, [&](std::size_t first, std::size_t end) {
    // Always a full piece wide, since a chunk is stored whole: with 10,500 columns the last piece
    // has 500 values and 1,500 zeros.
    std::vector<float> cells(rows.size() * piece_);
    std::vector<float> values(rows.size());
    for (std::size_t column = first; column < end; ++column) {
      source(column, values);
      for (std::size_t i = 0; i < rows.size(); ++i) cells[i * piece_ + column - first] = values[i];
    }
    for (std::size_t i = 0; i < rows.size(); ++i) {
      const std::span<const float> piece(&cells[i * piece_], piece_);
      // Skipping would leave older values standing, hence only rows not yet written.
      if (std::ranges::all_of(piece, [](float cell) { return cell == 0; })) continue;  // an unwritten cell reads as 0
      const std::vector<unsigned char> packed = h5::pack_chunk(piece, deflate_level_);
      const std::scoped_lock lock(file_mutex);
      file_.require_room(packed.size());
      tables.at(rows[i].table).write_packed_chunk({rows[i].index, first}, packed);
    }
  });
  for (auto& [name, table] : tables) table.close();
}

}  // namespace velmora
