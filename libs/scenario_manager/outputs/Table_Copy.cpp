#include "scenario_manager/outputs/Table_Copy.h"

#include <odb/exceptions.hxx>
#include <odb/sqlite/exceptions.hxx>

#include "core/Fatal_Error.h"
#include "database_schema/Row_Errors.h"

namespace velmora {
namespace {

// The mapper works in the thread's one current transaction, so reading and writing take turns at being that.
class Current_Transaction {
 public:
  explicit Current_Transaction(odb::transaction& transaction) { odb::transaction::current(transaction); }
  ~Current_Transaction() { odb::transaction::current(before_); }
  Current_Transaction(const Current_Transaction&) = delete;
  Current_Transaction& operator=(const Current_Transaction&) = delete;

 private:
  odb::transaction& before_ = odb::transaction::current();
};

}  // namespace

void Table_Copy::run(odb::database& input, odb::database& output, const std::function<void(Table_Copy&)>& tables) {
  io::run_in_transaction(output, [&] {
    Table_Copy copy(input, odb::transaction::current());
    tables(copy);
    copy.reading_.commit();
  });
}

Table_Copy::Table_Copy(odb::database& input, odb::transaction& writing)
    : reading_(input.begin(), /*make_current=*/false), writing_(writing) {}

void Table_Copy::read_table(const std::type_info& record, const std::string& table, const std::function<void()>& read) {
  const Current_Transaction turn(reading_);
  try {
    read();
  } catch (const odb::sqlite::database_exception& error) {
    THROW_FATAL_ERROR("DB Error '" << error.what() << "' while trying to read database '" << record.name()
                                   << "', for the table \"" << table << "\".");
  }
}

void Table_Copy::write_row(const std::string& table, std::int64_t row, const std::function<void()>& write) {
  const Current_Transaction turn(writing_);
  try {
    write();
  } catch (const odb::object_already_persistent&) {
    io::throw_repeated_key(table, row + 1);
  } catch (const odb::sqlite::database_exception& error) {
    THROW_FATAL_ERROR("DB Error '" << error.what() << "' on row " << row << " while copying table: " << table);
  }
}

}  // namespace velmora
