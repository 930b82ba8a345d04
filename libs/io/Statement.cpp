/*
 * Runs single SQL statements directly on SQLite, over a connection of the mapper. The constructor
 * prepares and binds, `step` moves from row to row, and the column readers need a `step` that has
 * just returned true. Failed status codes go through `check`, refused values through
 * `checked_number`, and both end in an exception.
 */
#include "io/Statement.h"

#include <odb/database.hxx>
#include <odb/sqlite/error.hxx>
#include <odb/transaction.hxx>

#include "database_schema/Row_Errors.h"

namespace velmora::io {

Statement::Statement(odb::connection& connection, const std::string& sql,
                     std::initializer_list<std::string_view> parameters)
    : connection_(static_cast<odb::sqlite::connection&>(connection)) {
  sqlite3_stmt* handle = nullptr;
  check(sqlite3_prepare_v2(connection_.handle(), sql.c_str(), -1, &handle, nullptr));
  // Owned before anything is bound, so that the statement is finalized even if a binding throws.
  handle_.reset(handle);
  int position = 0;
  // SQLite counts parameters from 1, hence the increment first. It copies each text, which
  // therefore needn't outlive the constructor.
  for (const std::string_view text : parameters)
    check(sqlite3_bind_text64(handle, ++position, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
}

bool Statement::step() {
  const int status = sqlite3_step(handle_.get());
  // `check` takes nothing but SQLITE_OK for success, so the two good outcomes of a step must not
  // reach it.
  if (status != SQLITE_ROW && status != SQLITE_DONE) check(status);
  return status == SQLITE_ROW;
}

int Statement::column_count() const { return sqlite3_column_count(handle_.get()); }

std::string Statement::column_name(int column) const { return sqlite3_column_name(handle_.get(), column); }

std::int64_t Statement::integer(int column) const { return checked_number<long long>(column); }

float Statement::number(int column) const { return static_cast<float>(checked_number<double>(column)); }

std::optional<float> Statement::number_if_any(int column) const {
  const Value_Read<double> value = read_value<double>(handle_.get(), column);
  return value.is_refused ? std::nullopt : std::optional(static_cast<float>(value.number));
}

template <class Number>
Number Statement::checked_number(int column) const {
  const Value_Read<Number> value = read_value<Number>(handle_.get(), column);
  if (value.is_refused) throw_row_error(fault_of(handle_.get(), column), handle_.get());
  return value.number;
}

std::string Statement::text(int column) const {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(handle_.get(), column));
  // The length is asked for after the conversion to text, and keeps zero bytes inside it.
  return text ? std::string(text, sqlite3_column_bytes(handle_.get(), column)) : std::string();
}

void Statement::check(int status) const {
  if (status != SQLITE_OK) odb::sqlite::translate_error(status, connection_);
}

odb::connection_ptr connection_of(odb::database& database) {
  if (odb::transaction::has_current() && &odb::transaction::current().database() == &database)
    return odb::connection_ptr(odb::details::inc_ref(&odb::transaction::current().connection()));
  return database.connection();
}

std::string quoted_identifier(std::string_view name) {
  std::string quoted = "\"";
  // Doubling the inner quotes keeps them from ending the identifier: a"b becomes "a""b".
  for (const char character : name) quoted.append(character == '"' ? 2 : 1, character);
  return quoted + '"';
}

}  // namespace velmora::io
