#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <typeinfo>

#include "database_schema/Rows.h"
#include "io/Database.h"

namespace velmora {

// Carries tables from one database into another, one row at a time.
//
// What SQLite refuses is a fatal error that names the table, and the row that was written. The mapper's other errors
// keep their type, and name the row too: a key that the output has already, a reference to a row that the input lacks.
class Table_Copy {
 public:
  // Runs `tables` in one transaction on each database. Whatever fails, no row reaches the output.
  static void run(odb::database& input, odb::database& output, const std::function<void(Table_Copy&)>& tables);

  // Reads every row of the record's table, and writes it unless `written` is false. `table` names it in errors.
  template <class Record>
  void copy(const std::string& table, bool written = true) {
    std::int64_t row = 0;
    read_table(typeid(Record), table, [&] {
      io::read_rows<Record>(reading_.database(), "", [&](const Record& read) {
        if (!written) return;
        Record record = read;
        write_row(table, row++, [&] { io::insert_row(writing_.database(), record); });
      });
    });
  }

 private:
  Table_Copy(odb::database& input, odb::transaction& writing);

  void read_table(const std::type_info& record, const std::string& table, const std::function<void()>& read);
  void write_row(const std::string& table, std::int64_t row, const std::function<void()>& write);

  odb::transaction reading_;
  odb::transaction& writing_;
};

}  // namespace velmora
