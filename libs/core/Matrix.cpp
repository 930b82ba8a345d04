/*
 * Formats, prints and throws the errors of matrix operations. `fail_index` only words its message
 * and passes it to `fail` with the location it was given, so the block names that place and not
 * this file.
 */
#include "core/Matrix.h"

#include <iostream>
#include <sstream>
#include <stdexcept>

namespace velmora::matrix_errors {

void fail(std::string_view message, std::source_location where) {
  std::ostringstream block;
  block << "\nRUNTIME_ERROR: " << where.file_name() << " at " << where.line() << "\n\t" << message << '\n';
  std::cerr << block.str();
  throw std::runtime_error(block.str());
}

void fail_index(std::size_t row, std::size_t col, std::size_t rows, std::size_t cols, std::source_location where) {
  std::ostringstream message;
  message << "Error, index (" << row << ',' << col << ") was outside of matrix bounds {" << rows << ',' << cols
          << "}\n";
  fail(message.str(), where);
}

}  // namespace velmora::matrix_errors
