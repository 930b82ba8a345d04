#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "repository/hdf5/File.h"

// One file of zone-to-zone matrices in the Open Matrix format 0.2, for one thread at a time.
// Rows, columns and tables are counted from 1. Every failure is a fatal error that names the file.
class OMXMatrix {
 public:
  // In place of a table name: the file itself, as the bearer of attributes.
  static inline const std::string ROOT = "/";

  OMXMatrix() = default;
  OMXMatrix(const OMXMatrix&) = delete;
  OMXMatrix& operator=(const OMXMatrix&) = delete;
  virtual ~OMXMatrix() = default;

  // Creates or replaces a file whose tables hold `fill_value`, and whose lookup zeros.
  void createFile(int tables, int rows, int cols, const std::vector<std::string>& table_names,
                  const std::string& file_name, const std::string& lookup_name, int deflate_level,
                  float fill_value = 0);

  // Opens a file and learns its shape and tables. Write access is only asked for when something is written.
  void openFile(const std::filesystem::path& path);

  // Opens the file last created or opened.
  void openFile();

  // Closes the file, if any. Unlike the destructor it reports when buffered data could not be written.
  void closeFile();

  std::int64_t getRows() const { return rows_; }
  std::int64_t getCols() const { return cols_; }
  int getTables() const { return table_count_; }

  // The name of a table of a file that was opened; empty if there is none.
  std::string getTableName(int index) const;

  // Transfer one row of `getCols()` values or one column of `getRows()` values. Going table by table is fastest.
  void writeRow(const std::string& table, int row, std::span<const float> values);
  void getRow(const std::string& table, int row, std::span<float> values);
  void getCol(const std::string& table, int col, std::span<float> values);

  // Writes all rows of a table, none of which has been written yet, in a file that `createFile` made. `fill(row,
  // values)` gives a row's `getCols()` values. It runs on as many threads as the world has workers, which have to sit
  // it out.
  void writeTable(const std::string& table, int deflate_level,
                  const std::function<void(int row, std::span<float> values)>& fill);

  // A disk that is full by the time the values reach it spoils the whole file. This fails beforehand, with the file
  // sound, unless there is room for so many more tables.
  void requireRoom(int tables);

  // Fills the lookup of a file just created with one value for each row.
  void writeMapping(const std::string& lookup_name, const std::vector<int>& values);

  // The lookup's value for each row; empty if the file has no such lookup.
  std::optional<std::vector<int>> getMapping(const std::string& lookup_name);
  // Every lookup that has a whole number for each row, by its name.
  std::map<std::string, std::vector<int>> getMappings();

  // Add or replace an attribute of a table or of `ROOT`.
  void writeAttributeString(const std::string& name, const std::string& value, const std::string& table);
  void writeAttributeInt(const std::string& name, std::span<const int> values, const std::string& table);
  void writeAttributeFloat(const std::string& name, std::span<const float> values, const std::string& table);

  // The values of an attribute of a table or of `ROOT`, which must hold exactly `count` of them.
  std::vector<int> getAttributeInt(const std::string& name, std::size_t count, const std::string& table);
  std::vector<float> getAttributeFloat(const std::string& name, std::size_t count, const std::string& table);

  // Records on `ROOT` which build wrote the file, when, where and with which averaging factor.
  void pushMetadata(float skim_averaging_factor);

 private:
  static std::string _tName(const std::string& table);

  void init_tables(const std::vector<std::string>& table_names, const std::string& lookup_name, int deflate_level,
                   float fill_value);
  void readShape();
  void readTableNames();
  void openAs(velmora::h5::File::Mode mode);
  velmora::h5::File& file();
  velmora::h5::File& writableFile();
  velmora::h5::Data_Set& openDataset(const std::string& table);
  void closeDataset();
  void readBlock(const std::string& table, const char* kind, int index, const velmora::h5::Shape& start,
                 const velmora::h5::Shape& extents, std::span<float> values);
  template <class Value>
  void writeAttribute(const std::string& name, const Value& value, const std::string& table);
  template <class T>
  std::vector<T> getAttribute(const std::string& name, std::size_t count, const std::string& table);

  std::string file_name_;
  std::optional<velmora::h5::File> file_;
  bool writable_ = false;
  std::int64_t rows_ = 0;
  std::int64_t cols_ = 0;
  int table_count_ = 0;
  std::vector<std::string> table_names_;
  std::map<std::string, int> table_index_;
  std::optional<std::string> created_lookup_;

  // Only the table last used stays open: each has a cache of its own, and a transit file has hundreds of tables.
  std::string open_table_name_;
  std::optional<velmora::h5::Data_Set> open_table_;
};

// Whether the file is an OMX file; fatal if it is another kind of HDF5 file.
bool isOMX(const std::filesystem::path& path);
