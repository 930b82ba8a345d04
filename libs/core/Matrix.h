#pragma once

#include <cmath>
#include <cstddef>
#include <source_location>
#include <string_view>
#include <utility>
#include <vector>

namespace velmora::matrix_errors {

// These write an error block to standard error and throw it as a std::runtime_error. They don't use the log.
[[noreturn, gnu::cold]] void fail(std::string_view message,
                                  std::source_location where = std::source_location::current());
[[noreturn, gnu::cold]] void fail_index(std::size_t row, std::size_t col, std::size_t rows, std::size_t cols,
                                        std::source_location where = std::source_location::current());

}  // namespace velmora::matrix_errors

// A dense table, stored row by row, whose every access is checked.
template <class T>
class matrix {
 public:
  matrix() = default;

  // A matrix of zeros.
  matrix(std::size_t rows, std::size_t cols) { resize({rows, cols}, T{}); }

  std::size_t rows() const { return rows_; }
  std::size_t cols() const { return cols_; }
  std::size_t size() const { return data_.size(); }
  T* data() { return data_.data(); }
  const T* data() const { return data_.data(); }

  // The position of an element in `data()`.
  std::size_t get_index(std::size_t row, std::size_t col) const {
    if (row >= rows_ || col >= cols_) velmora::matrix_errors::fail_index(row, col, rows_, cols_);
    return row * cols_ + col;
  }

  T& operator()(std::size_t row, std::size_t col) { return data_[get_index(row, col)]; }
  const T& operator()(std::size_t row, std::size_t col) const { return data_[get_index(row, col)]; }

  // Takes the shape {rows, columns} and sets every element to `value`.
  void resize(std::pair<std::size_t, std::size_t> shape, const T& value) {
    std::size_t count;
    if (__builtin_mul_overflow(shape.first, shape.second, &count))
      velmora::matrix_errors::fail("ERROR: matrix is too large.");
    data_.assign(count, value);
    rows_ = shape.first;
    cols_ = shape.second;
  }

  // Becomes a deep copy of `other`.
  void _copy(const matrix& other) { *this = other; }

  // Releases the elements and becomes 0 x 0.
  void _cleanup() { *this = matrix(); }

  // The matrix product.
  matrix operator*(const matrix& other) const {
    if (cols_ != other.rows_) velmora::matrix_errors::fail("ERROR: matrix rows != matrix columns in multiplication.");
    matrix product(rows_, other.cols_);
    for (std::size_t i = 0; i < rows_; ++i)
      for (std::size_t j = 0; j < other.cols_; ++j)
        for (std::size_t k = 0; k < cols_; ++k) product(i, j) += (*this)(i, k) * other(k, j);
    return product;
  }

  // Writes the lower Cholesky factor of this square matrix into `lower`, which must not be larger and keeps what it
  // held above the diagonal.
  void cholesky(matrix& lower) const {
    constexpr std::string_view not_definite =
        "ERROR: matrix must be positive semi-definite to use cholesky decomposition.";
    lower.grow(rows_, cols_);
    const auto remainder = [&](std::size_t i, std::size_t j) {
      T known{};
      for (std::size_t k = 0; k < j; ++k) known += lower(i, k) * lower(j, k);
      return (*this)(i, j) - known;
    };
    for (std::size_t j = 0; j < rows_; ++j) {
      const T square = remainder(j, j);
      if (square < 0) velmora::matrix_errors::fail(not_definite);
      lower(j, j) = std::sqrt(square);
      for (std::size_t i = j + 1; i < rows_; ++i) {
        if (lower(j, j) == 0) velmora::matrix_errors::fail(not_definite);
        lower(i, j) = remainder(i, j) / lower(j, j);
      }
    }
  }

 private:
  void grow(std::size_t rows, std::size_t cols) {
    matrix grown(rows, cols);
    for (std::size_t i = 0; i < rows_; ++i)
      for (std::size_t j = 0; j < cols_; ++j) grown(i, j) = (*this)(i, j);
    *this = std::move(grown);
  }

  std::size_t rows_ = 0;
  std::size_t cols_ = 0;
  std::vector<T> data_;
};
