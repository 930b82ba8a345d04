/*
 * Writes and reads arrays, matrices and attributes of HDF5 files through the h5 layer. Write_Array
 * and Write_Matrix ask the file whether the data set exists, then append to it or create it, and
 * both ways end in write_in_row. Reading a table goes through with_matrix, which opens it and
 * checks its two dimensions. These entry points turn an h5::Error into a fatal error that names
 * file, group and data set, whereas the separate Create and Append functions for tables let it
 * pass to their caller. An array is stored as a matrix with a single row.
 */
#include "repository/HDF5_Read_Write.h"

#include <algorithm>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Process_Measurements.h"

namespace velmora {
namespace {

using std::size_t;
using std::string;

constexpr int array_deflate_level = 4;

// What stands between a message and the object layer's own text.
constexpr char because[] = "\n HighFive error: ";

string path_of(const string& group, const string& name) { return group + "/" + name; }

// For messages only; the file is addressed with path_of.
string place_of(const h5::File& file, const string& group, const string& name) {
  return file.name() + ":" + group + ":" + name;
}

// Without the name of a data set the attribute belongs to the group itself.
h5::Object attribute_bearer(const h5::File& file, const string& group, const string& data_set) {
  return file.object(data_set.empty() ? group : path_of(group, data_set));
}

// Closes the table too: only then is it sure that the values have reached the file.
template <class T>
void write_in_row(h5::Data_Set table, size_t row, size_t first_col, const std::vector<T>& values) {
  table.write<T>({row, first_col}, {1, values.size()}, values);
  table.close();
}

template <class T>
void create_array(h5::File& file, const string& path, const std::vector<T>& values, size_t offset, size_t total,
                  int deflate_level) {
  // The width covers the expected total from the start, so that later appends needn't resize: 100
  // values at offset 0 with a total of 1000 give a table of 1 by 1000 in chunks of 100. The first
  // write sets the chunk size, so later writes of the same length fill whole chunks.
  const h5::Layout layout{.type = h5::type_of<T>,
                          .shape = {1, std::max(offset + values.size(), total)},
                          .max_shape = {1, h5::unlimited},
                          .chunk = {1, values.size()},
                          .deflate_level = deflate_level};
  write_in_row(file.create_data_set(path, layout), 0, offset, values);
}

void create_growing_matrix(h5::File& file, const string& path, const std::vector<float>& row, size_t row_index,
                           size_t rows, size_t cols, int deflate_level) {
  // The chunks are one row wide, so a write of exactly one full row fills one chunk and touches no
  // other.
  if (row.size() != cols) THROW_FATAL_ERROR("H5IO is only set up to handle row-by-row matrix writing");
  const h5::Layout layout{.type = h5::Type::float32,
                          .shape = {rows, cols},
                          .max_shape = {h5::unlimited, h5::unlimited},
                          .chunk = {1, cols},
                          .deflate_level = deflate_level};
  write_in_row(file.create_data_set(path, layout), row_index, 0, row);
}

template <class Append, class Create>
void append_or_create(h5::File& file, const string& group, const string& name, const char* kind, size_t bytes,
                      Append append, Create create) {
  // Only logs; the write is still tried. With values of 4 bytes the limit is passed above
  // 536870912 of them.
  if (bytes > size_t{1} << 31)
    Log::errorStream() << "Attempting to write HDF5 table with more than 2GB of data to " << place_of(file, group, name)
                       << ", consider changing trajectory_write_interval in the scenario (currently set to write once "
                       << "every " << HDF5_Read_Write::write_interval << " hr).";
  // Declared outside the try block because the handler needs it to say which of the two steps
  // failed. If the question itself fails, the message speaks of creating.
  bool exists = false;
  try {
    exists = file.exists(path_of(group, name));
    exists ? append() : create();
  } catch (const h5::Error& error) {
    THROW_FATAL_ERROR("Failed to " << (exists ? "append " : "create ") << kind << ' ' << place_of(file, group, name)
                                   << because << error.what());
  }
}

// The result of `use` on a two-dimensional table.
template <class Use>
auto with_matrix(const h5::File& file, const string& group, const string& name, Use use) {
  try {
    h5::Data_Set table = file.data_set(path_of(group, name));
    if (table.shape().size() != 2) THROW_FATAL_ERROR("H5IO::Read_Matrix should only be used on XxY H5 tables");
    return use(table);
  } catch (const h5::Error& error) {
    THROW_FATAL_ERROR("Failed to read matrix " << place_of(file, group, name) << because << error.what());
  }
}

}  // namespace

h5::File HDF5_Read_Write::Open_For_Reading(const std::filesystem::path& path) {
  try {
    return h5::File(path, h5::File::read_only);
  } catch (const h5::Error& error) {
    THROW_FATAL_ERROR("Failed to open " << path << because << error.what());
  }
}

void HDF5_Read_Write::Create_Group(h5::File& file, const string& group) {
  try {
    // An existing group is refused rather than reused, so its contents can't get mixed with new
    // ones.
    if (file.exists(group)) THROW_FATAL_ERROR("Group " << group << " already exists in " << file.name());
    file.create_group(group);
  } catch (const h5::Error& error) {
    THROW_FATAL_ERROR("Failed to create group " << file.name() << ":" << group << because << error.what());
  }
}

// Starts at offset 0 and leaves the compression to the caller, while Write_Array has a fixed
// level.
template <class T>
void HDF5_Read_Write::Create_Array(h5::File& file, const string& group, const string& name,
                                   const std::vector<T>& values, size_t total, int deflate_level) {
  create_array(file, path_of(group, name), values, 0, total, deflate_level);
}

template <class T>
void HDF5_Read_Write::Append_Array(h5::File& file, const string& group, const string& name,
                                   const std::vector<T>& values, size_t offset) {
  h5::Data_Set table = file.data_set(path_of(group, name));
  // A table with several rows is refused, because the resize below sets the number of rows to 1
  // and would cut off the others.
  if (table.shape().size() != 2 || table.shape()[0] != 1) throw h5::Error("the data set is not a single row");
  // The table only grows: 200 values at offset 900 widen 1000 columns to 1100, while 50 values at
  // offset 900 leave the width alone and replace what stands there.
  if (const size_t end = offset + values.size(); table.shape()[1] < end) table.resize({1, end});
  write_in_row(std::move(table), 0, offset, values);
}

template <class T>
void HDF5_Read_Write::Write_Array(h5::File& file, const string& group, const string& name, const std::vector<T>& values,
                                  size_t offset, size_t total) {
  // Both ways are wrapped in lambdas, so that only the one that fits the state of the file is
  // carried out, inside the error handling of append_or_create.
  const auto append = [&] { Append_Array(file, group, name, values, offset); };
  const auto create = [&] { create_array(file, path_of(group, name), values, offset, total, array_deflate_level); };
  append_or_create(file, group, name, "array", values.size() * sizeof(T), append, create);
}

void HDF5_Read_Write::Create_Matrix(h5::File& file, const string& group, const string& name,
                                    const std::vector<float>& row, size_t rows, size_t cols, int deflate_level) {
  create_growing_matrix(file, path_of(group, name), row, 0, rows, cols, deflate_level);
}

void HDF5_Read_Write::Create_Matrix(h5::File& file, const string& group, const string& name, const int* values,
                                    size_t rows, size_t cols, int deflate_level) {
  // Hands over the whole table at the first request, so that the loop of the overload below runs
  // once. `values` must point to rows * cols numbers.
  const auto all = [&] { return std::span(values, rows * cols); };
  Create_Matrix(file, group, name, all, rows, cols, deflate_level);
}

void HDF5_Read_Write::Create_Matrix(h5::File& file, const string& group, const string& name,
                                    const std::function<std::span<const int>()>& next, size_t rows, size_t cols,
                                    int deflate_level) {
  const h5::Shape shape = {rows, cols};
  // Asked before the data set is created, so that a refusal leaves no empty table behind.
  file.require_room(rows * cols * sizeof(int));
  // The whole table is one chunk, and its largest shape is its first, so it can't be extended
  // later.
  h5::Data_Set table = file.create_data_set(
      path_of(group, name),
      {.type = h5::Type::int32, .shape = shape, .max_shape = shape, .chunk = shape, .deflate_level = deflate_level});
  // Each piece from `next` must consist of whole rows and may hold several: with 3 columns, 12
  // cells are 4 rows. With no rows to write, `next` isn't called.
  for (size_t row = 0; row < rows;) {
    const std::span<const int> cells = next();
    const size_t count = cells.size() / cols;
    // Less than one row means that the source has run dry; without this test the loop would never
    // end.
    if (count == 0) throw h5::Error("the table has got too few rows");
    table.write({row, 0}, {count, cols}, cells);
    row += count;
  }
  table.close();
}

// Doesn't resize the table, so the number of rows given at its creation has to cover `row_index`.
void HDF5_Read_Write::Append_Matrix(h5::File& file, const string& group, const string& name,
                                    const std::vector<float>& row, size_t row_index) {
  write_in_row(file.data_set(path_of(group, name)), row_index, 0, row);
}

void HDF5_Read_Write::Write_Matrix(h5::File& file, const string& group, const string& name,
                                   const std::vector<float>& row, size_t row_index, size_t rows, size_t cols,
                                   int deflate_level) {
  const auto append = [&] { Append_Matrix(file, group, name, row, row_index); };
  // The first row to arrive needn't be row 0: the table is created with all its rows, and this one
  // is put in its place.
  const auto create = [&] {
    create_growing_matrix(file, path_of(group, name), row, row_index, rows, cols, deflate_level);
  };
  append_or_create(file, group, name, "matrix", row.size() * sizeof(float), append, create);
}

// Reads the dimensions without the values, so it is cheap even for a large table.
HDF5_Read_Write::Matrix_Shape HDF5_Read_Write::Read_Matrix_Shape(const h5::File& file, const string& group,
                                                                 const string& name) {
  return with_matrix(file, group, name, [](const h5::Data_Set& table) {
    return Matrix_Shape{table.shape()[0], table.shape()[1]};
  });
}

template <class T>
std::vector<T> HDF5_Read_Write::Read_Matrix_Into_Array(const h5::File& file, const string& group, const string& name) {
  return with_matrix(file, group, name, [](h5::Data_Set& table) {
    const size_t count = h5::element_count(table.shape());
    // Checked before the vector is allocated, so that an oversized table gets a clear message.
    // Dividing the memory, instead of multiplying the count, avoids an overflow.
    if (count > physical_memory() / sizeof(T))
      throw h5::Error("its " + std::to_string(count) + " values don't fit this machine's memory");
    std::vector<T> values(count);
    // The values come row by row: in a table with 5 columns, row 2, column 3 is element 13.
    table.read<T>({0, 0}, table.shape(), values);
    return values;
  });
}

void HDF5_Read_Write::Read_Rows(const h5::File& file, const string& group, const string& name,
                                const std::function<void(size_t, std::span<const float>)>& take) {
  with_matrix(file, group, name, [&](h5::Data_Set& table) {
    // One buffer serves all rows, so memory is needed for a single row only. The span that `take`
    // gets is overwritten by the next row, and a caller who wants to keep the values must copy
    // them.
    std::vector<float> values(table.shape()[1]);
    for (size_t row = 0; row < table.shape()[0]; ++row) {
      table.read<float>({row, 0}, {1, values.size()}, values);
      take(row, values);
    }
  });
}

template <h5::Number T>
void HDF5_Read_Write::Write_Attribute(h5::File& file, const string& group, const string& attribute, T value,
                                      const string& data_set) {
  try {
    // Creates the attribute and doesn't look for an earlier one of that name.
    attribute_bearer(file, group, data_set).create_attribute(attribute, value);
  } catch (const h5::Error& error) {
    THROW_FATAL_ERROR("Failed to write attribute '" << attribute << "', value '" << value << "', to "
                                                    << place_of(file, group, data_set) << because << error.what());
  }
}

template <h5::Number T>
void HDF5_Read_Write::Read_Attribute(const h5::File& file, const string& group, const string& attribute, T& value,
                                     const string& data_set) {
  try {
    // Read as a list, so that an attribute with no value or with several can be refused. `value`
    // is assigned last and keeps its old content if anything fails before.
    const std::vector<T> values = attribute_bearer(file, group, data_set).read_attribute<T>(attribute);
    if (values.size() != 1) throw h5::Error("it holds " + std::to_string(values.size()) + " values, not one");
    value = values.front();
  } catch (const h5::Error& error) {
    THROW_FATAL_ERROR("Failed to read attribute '" << attribute << "' from " << place_of(file, group, data_set)
                                                   << because << error.what());
  }
}

// The templates are defined in this source file, so other sources can link only to the types
// instantiated here. A further element type needs its own line below.
#define INSTANTIATE_TABLES(T)                                                                                          \
  template void HDF5_Read_Write::Create_Array(h5::File&, const string&, const string&, const std::vector<T>&, size_t,  \
                                              int);                                                                    \
  template void HDF5_Read_Write::Append_Array(h5::File&, const string&, const string&, const std::vector<T>&, size_t); \
  template void HDF5_Read_Write::Write_Array(h5::File&, const string&, const string&, const std::vector<T>&, size_t,   \
                                             size_t);                                                                  \
  template std::vector<T> HDF5_Read_Write::Read_Matrix_Into_Array(const h5::File&, const string&, const string&)
INSTANTIATE_TABLES(float);
INSTANTIATE_TABLES(int);

// Attributes are instantiated for more types than tables, as they also hold unsigned numbers.
#define INSTANTIATE_ATTRIBUTES(T)                                                                            \
  template void HDF5_Read_Write::Write_Attribute(h5::File&, const string&, const string&, T, const string&); \
  template void HDF5_Read_Write::Read_Attribute(const h5::File&, const string&, const string&, T&, const string&)
INSTANTIATE_ATTRIBUTES(float);
INSTANTIATE_ATTRIBUTES(int);
INSTANTIATE_ATTRIBUTES(unsigned);
INSTANTIATE_ATTRIBUTES(unsigned long);

}  // namespace velmora
