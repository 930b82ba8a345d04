#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <string>

#include "repository/hdf5/File.h"

namespace velmora {

// Tables of floats in one group of a file, all with the same columns: one for each link, say. They are written in whole
// rows. Wide rows are cut into pieces, which several threads compute and compress. Failures are `h5::Error`s.
class Row_Tables {
 public:
  struct Row {
    const char* table;
    std::size_t index;
  };

  // Gives the values of one column, one for each of the rows that are being written. It runs on several threads.
  using Column_Source = std::function<void(std::size_t column, std::span<float> values)>;

  // There has to be a column at least.
  Row_Tables(h5::File& file, std::string group, std::size_t columns, int deflate_level);

  // Creates a table of zeros, which can grow both ways.
  void create(const char* table, std::size_t rows);

  // Writes rows, each for the first time, of tables that `create` has made.
  void write(std::span<const Row> rows, const Column_Source& source);

 private:
  h5::File& file_;
  std::string group_;
  std::size_t columns_;
  std::size_t piece_;  // columns
  int deflate_level_;
};

}  // namespace velmora
