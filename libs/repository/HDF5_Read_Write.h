#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "repository/hdf5/File.h"

namespace velmora {

// The two-dimensional tables and scalar attributes of result files. Tables hold float or int and lie at
// group + "/" + name; missing groups are created with them. An attribute lies on the group if `data_set` is empty.
// `Open_*`, `Read_*`, `Write_*` and `Create_Group` fail with a fatal error, the others with an `h5::Error`.
class HDF5_Read_Write {
 public:
  HDF5_Read_Write() = delete;

  // Hours between two writes of trajectories; only quoted in the warning about very large writes.
  static inline float write_interval = 0;

  // Opens a file that is only read.
  static h5::File Open_For_Reading(const std::filesystem::path& path);

  // Creates a group that doesn't exist yet.
  static void Create_Group(h5::File& file, const std::string& group);

  // Creates a table of one row that starts with the values and is at least `total` long.
  template <class T>
  static void Create_Array(h5::File& file, const std::string& group, const std::string& name,
                           const std::vector<T>& values, std::size_t total, int deflate_level);

  // Writes into a table of one row from column `offset` on, and lengthens it if need be.
  template <class T>
  static void Append_Array(h5::File& file, const std::string& group, const std::string& name,
                           const std::vector<T>& values, std::size_t offset);

  // `Append_Array`, on a new table of at least `total` columns if there is none.
  template <class T>
  static void Write_Array(h5::File& file, const std::string& group, const std::string& name,
                          const std::vector<T>& values, std::size_t offset, std::size_t total);

  // Creates a table that is filled row by row, and writes its first row.
  static void Create_Matrix(h5::File& file, const std::string& group, const std::string& name,
                            const std::vector<float>& row, std::size_t rows, std::size_t cols, int deflate_level);

  // Creates a table of fixed size from rows x cols values.
  static void Create_Matrix(h5::File& file, const std::string& group, const std::string& name, const int* values,
                            std::size_t rows, std::size_t cols, int deflate_level);

  // The same from rows that are handed over piece by piece: each call of `next` gives some more.
  static void Create_Matrix(h5::File& file, const std::string& group, const std::string& name,
                            const std::function<std::span<const int>()>& next, std::size_t rows, std::size_t cols,
                            int deflate_level);

  // Writes one row of an existing table, which never grows by it.
  static void Append_Matrix(h5::File& file, const std::string& group, const std::string& name,
                            const std::vector<float>& row, std::size_t row_index);

  // `Append_Matrix`, on a new table of rows x cols if there is none.
  static void Write_Matrix(h5::File& file, const std::string& group, const std::string& name,
                           const std::vector<float>& row, std::size_t row_index, std::size_t rows, std::size_t cols,
                           int deflate_level);

  struct Matrix_Shape {
    std::size_t rows;
    std::size_t cols;
  };

  // The size of a table. A small file can claim any size, so check it before reading a table from outside.
  static Matrix_Shape Read_Matrix_Shape(const h5::File& file, const std::string& group, const std::string& name);

  // A whole table, row by row.
  template <class T>
  static std::vector<T> Read_Matrix_Into_Array(const h5::File& file, const std::string& group, const std::string& name);

  // Hands over a table of floats row by row. The values are valid during the call.
  static void Read_Rows(const h5::File& file, const std::string& group, const std::string& name,
                        const std::function<void(std::size_t row, std::span<const float> values)>& take);

  // Adds an attribute that doesn't exist yet.
  template <h5::Number T>
  static void Write_Attribute(h5::File& file, const std::string& group, const std::string& attribute, T value,
                              const std::string& data_set = "");

  // Reads an attribute that holds exactly one number.
  template <h5::Number T>
  static void Read_Attribute(const h5::File& file, const std::string& group, const std::string& attribute, T& value,
                             const std::string& data_set = "");
};

}  // namespace velmora
