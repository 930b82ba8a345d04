#pragma once

#include <functional>
#include <string>

#include <odb/forward.hxx>

// What most code needs of the mapping, without the cost of its headers: the build instantiates these templates for
// every record beside its generated code. Both run in the calling thread's transaction and throw the mapper's errors.
namespace velmora::io {

// Calls `visit` for each row of a table or view. `clause` is SQL that follows the table's name, or empty.
template <class Record>
void read_rows(odb::database& database, const std::string& clause, const std::function<void(const Record&)>& visit);

// Stores `record` as a new row. A key that the database assigns is written back into it.
template <class Record>
void insert_row(odb::database& database, Record& record);

}  // namespace velmora::io
