#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include <odb/exception.hxx>
#include <odb/query.hxx>
#include <odb/result.hxx>

#include "database_schema/Rows.h"
#include "io/Database.h"

// Whole tables as records. `label` names the table in the log and in errors; a database error is fatal.
namespace velmora::io {

namespace detail {
void log_reading(const std::string& label);
[[noreturn]] void fail_reading(const std::string& label, const odb::exception& error);
[[noreturn]] void fail_visiting(const odb::exception& error);
void write_in_transaction(odb::database& database, const std::string& label, const std::function<void()>& write);

template <class Record>
Record& record_of(Record& record) {
  return record;
}

template <class Record>
Record& record_of(std::shared_ptr<Record>& record) {
  return *record;
}
}  // namespace detail

// Calls `visit` for each row, in the caller's transaction, and needs only the record's own header:
//
//   for_each_row<io::Node>(database, "Node", [&](const io::Node& row) { ... });
//
// One record is filled again and again, and no session is asked, so rows whose keys repeat all arrive. A record with
// pointers or containers costs further queries a row: read its `..._Row` view. `clause` is fixed SQL such as
// "ORDER BY location, distance", never text from outside.
template <class Record>
void for_each_row(const Database& database, const std::string& label, const std::function<void(const Record&)>& visit,
                  const std::string& clause = {}) {
  detail::log_reading(label);
  // What goes wrong in `visit`, which may read other tables, isn't the fault of this one.
  const auto visit_row = [&](const Record& row) {
    try {
      visit(row);
    } catch (const odb::exception& error) {
      detail::fail_visiting(error);
    }
  };
  try {
    read_rows<Record>(*database, clause, visit_row);
  } catch (const odb::exception& error) {
    detail::fail_reading(label, error);
  }
}

// The rows that match `query`, fetched as the caller advances, within the caller's transaction. The caller includes
// the record's generated header, such as "database_schema/supply/Roads-odb.hxx".
template <class Master_Type, class Record>
odb::result<Record> query_table(const Database& database, const std::string& label, const odb::query<Record>& query) {
  detail::log_reading(label);
  try {
    return database->query<Record>(query);
  } catch (const odb::exception& error) {
    detail::fail_reading(label, error);
  }
}

// Stores records, or shared pointers to records, in order, in a transaction of its own, and empties the vector
// with its storage. On failure nothing is stored and the vector keeps its records. Needs only the record's own header.
template <class Element>
void persist_vector(const Database& database, std::vector<Element>& records, const std::string& label) {
  detail::write_in_transaction(*database, label, [&] {
    for (Element& element : records) insert_row(*database, detail::record_of(element));
  });
  records = std::vector<Element>();
}

}  // namespace velmora::io
