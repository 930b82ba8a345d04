#pragma once

#include <optional>
#include <string>
#include <string_view>

#include <sqlite3.h>

// How the numbers of a row are read, whoever asks for them. SQLite takes any text for a number, which is 8 for '08:00'
// and 0 for 'none'. Here a text has to be one, from its first character to its last. An empty one counts as NULL,
// which a text file can't tell from it.
namespace velmora::io {

// What is wrong with a value: thrown where that shows, for those who know the row to name it.
struct Value_Fault {
  std::string column;
  std::string reason;
  bool is_missing_row = false;  // whether the value refers to a row that doesn't exist
};

template <class Number>
struct Value_Read {
  Number number = 0;
  bool is_null = false;
  bool is_refused = false;  // it is no number, or none that fits
};

// Reads a column of the current row as a `long long`, which loses fractions with a warning, or as a `double`.
template <class Number>
Value_Read<Number> read_value(sqlite3_stmt* statement, int column);

// Why a value was refused.
Value_Fault fault_of(sqlite3_stmt* statement, int column);

// A text without the blanks and line ends behind it: columns of a fixed width and some text files leave them there.
std::string_view without_padding(std::string_view text);

// The number that a text is, if it is one.
std::optional<double> number_in(std::string_view text);

// The table of a statement, `SELECT ... FROM "Table" ...`.
std::string table_of(std::string_view select);

}  // namespace velmora::io
