#pragma once

// How a row that a record can't take ends in one error that names it.

#include <concepts>
#include <cstdint>
#include <string>

#include <odb/nullable.hxx>

#include "database_schema/Values.h"

namespace velmora::io {

// Throws a mapper's error such as `Link 4711, column "length": '5 m' is no number.`: for a row that doesn't exist an
// `odb::object_not_persistent`. Without a `key` the row is known by its first values.
[[noreturn]] void throw_row_error(const Value_Fault& fault, sqlite3_stmt* statement, const std::string& key = {});

// Throws an `odb::object_already_persistent` that names the table and the row, which is counted from 1.
[[noreturn]] void throw_repeated_key(const std::string& table, std::int64_t row);

inline std::string text_of_key(const std::string& key) { return key; }
std::string text_of_key(std::integral auto key) { return std::to_string(key); }
template <class Key>
std::string text_of_key(const odb::nullable<Key>& key) {
  return key.null() ? "NULL" : text_of_key(*key);
}

// `step()`, which reads or converts the row of `statement` whose key is `key()`.
template <class Key, class Step>
auto naming_row(sqlite3_stmt* statement, Key key, Step step) {
  try {
    return step();
  } catch (const Value_Fault& fault) {
    std::string text;
    try {
      text = text_of_key(key());
    } catch (const Value_Fault&) {
      // The key itself is at fault.
    }
    throw_row_error(fault, statement, text);
  }
}

}  // namespace velmora::io
