/*
 * Compares indexing, resizing, multiplication and Cholesky factoring with small results worked out
 * by hand. Elements lie row by row, so the helpers fill and read a matrix through data().
 */
#include "core/Matrix.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "support/Log_Capture.h"

namespace {

using testing::ElementsAre;

// The copy checks no bound, so values may hold at most rows * cols elements.
matrix<double> matrix_of(std::size_t rows, std::size_t cols, std::initializer_list<double> values) {
  matrix<double> made(rows, cols);
  std::ranges::copy(values, made.data());
  return made;
}

template <class T>
std::vector<T> values_of(const matrix<T>& table) {
  return {table.data(), table.data() + table.size()};
}

TEST(Matrix, ChecksEveryIndex) {
  const matrix<int> table(2, 3);
  EXPECT_EQ(table.get_index(1, 2), 5u);
  EXPECT_FATAL(table.get_index(2, 0), "\n\tError, index (2,0) was outside of matrix bounds {2,3}\n\n");
  EXPECT_FATAL(table.get_index(0, 3), "libs/core/Matrix.h at ");
  // 2^32 * 2^32 is 2^64, which a 64-bit size would wrap to 0.
  EXPECT_FATAL(matrix<char>(1ul << 32, 1ul << 32), "too large");
}

TEST(Matrix, ResizingDiscardsTheElements) {
  matrix<int> table(1, 1);
  table.resize({2, 3}, 7);
  EXPECT_THAT(values_of(table), ElementsAre(7, 7, 7, 7, 7, 7));
  table._cleanup();
  EXPECT_EQ(table.rows() + table.cols() + table.size(), 0u);
}

TEST(Matrix, Multiplies) {
  const matrix<double> wide = matrix_of(2, 3, {1, 2, 3, 4, 5, 6});
  EXPECT_THAT(values_of(wide * matrix_of(3, 2, {1, 0, 0, 1, 2, 3})), ElementsAre(7, 11, 16, 23));
  EXPECT_FATAL(wide * wide, "\tERROR: matrix rows != matrix columns in multiplication.\n");
}

TEST(Matrix, FactorsWithoutReadingAboveTheDiagonal) {
  matrix<double> lower;
  // Below the first column: sqrt(37 - 36) = 1, (-43 + 48) / 1 = 5 and sqrt(98 - 64 - 25) = 3.
  matrix_of(3, 3, {4, 99, 99, 12, 37, 99, -16, -43, 98}).cholesky(lower);
  EXPECT_THAT(values_of(lower), ElementsAre(2, 0, 0, 6, 1, 0, -8, 5, 3));
  // lower is still 3 x 3 from the call above, which doesn't fit a 1 x 1 matrix.
  EXPECT_FATAL(matrix_of(1, 1, {1}).cholesky(lower), "outside of matrix bounds {1,1}");
}

TEST(Matrix, FactorsOnlyWhatIsPositiveSemiDefinite) {
  matrix<double> lower;
  EXPECT_NO_THROW(matrix_of(1, 1, {0}).cholesky(lower));
  EXPECT_FATAL(matrix_of(1, 1, {-1}).cholesky(lower), "must be positive semi-definite");
  // A zero pivot with a row below it is refused, while the lone zero above passes.
  EXPECT_FATAL(matrix_of(2, 2, {0, 0, 0, 1}).cholesky(lower), "must be positive semi-definite");
}

}  // namespace
