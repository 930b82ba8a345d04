/*
 * Turns a fault in a value, or a repeated key, into an exception derived from the mapper's own
 * types, with a message that says where it happened. Handlers for the mapper's errors therefore
 * catch these as well.
 */
#include "database_schema/Row_Errors.h"

#include <utility>

#include <odb/exceptions.hxx>

namespace velmora::io {
namespace {

// Owns its message, and `clone` copies the whole object, so that both the exact type and the text
// survive.
template <class Kind>
class Row_Error final : public Kind {
 public:
  explicit Row_Error(std::string message) : message_(std::move(message)) {}

  const char* what() const noexcept override { return message_.c_str(); }
  Row_Error* clone() const override { return new Row_Error(*this); }

 private:
  std::string message_;
};

// Leaves out the faulty column, which the message names anyway. With id 4, length '5 m', speed 50
// and lanes 2, a fault in length gives `id 4, speed 50, lanes 2`.
std::string first_values(sqlite3_stmt* statement, const std::string& except) {
  constexpr std::size_t enough = 3;
  std::string values;
  std::size_t count = 0;
  for (int column = 0; column < sqlite3_column_count(statement) && count < enough; ++column) {
    const char* const name = sqlite3_column_name(statement, column);
    if (name == except) continue;
    const auto* value = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
    values.append(count++ == 0 ? "" : ", ").append(name).append(" ").append(value ? value : "NULL");
  }
  return values;
}

}  // namespace

void throw_row_error(const Value_Fault& fault, sqlite3_stmt* statement, const std::string& key) {
  const std::string row = key.empty() ? '(' + first_values(statement, fault.column) + ')' : key;
  std::string message =
      table_of(sqlite3_sql(statement)) + ' ' + row + ", column \"" + fault.column + "\": " + fault.reason + '.';
  if (fault.is_missing_row) throw Row_Error<odb::object_not_persistent>(std::move(message));
  throw Row_Error<odb::exception>(std::move(message));
}

void throw_repeated_key(const std::string& table, std::int64_t row) {
  throw Row_Error<odb::object_already_persistent>(table + ", row " + std::to_string(row) +
                                                  " of the table: its key stands in an earlier row, too.");
}

}  // namespace velmora::io
