/*
 * Runs queries and inserts through the mapper, for the record type that each instantiation names.
 */
#pragma once

// Included by generated code only.

#include <odb/database.hxx>
#include <odb/sqlite/query.hxx>

#include "database_schema/Rows.h"

namespace velmora::io {

template <class Record>
void read_rows(odb::database& database, const std::string& clause, const std::function<void(const Record&)>& visit) {
  using Query = odb::query<Record>;
  odb::result<Record> rows = database.query<Record>(clause.empty() ? Query() : Query(clause));
  // One record is filled again for every row, so `visit` has to copy what it wants to keep.
  Record record;
  for (auto row = rows.begin(); row != rows.end(); ++row) {
    row.load(record);
    visit(record);
  }
}

template <class Record>
void insert_row(odb::database& database, Record& record) {
  database.persist(record);
}

}  // namespace velmora::io
