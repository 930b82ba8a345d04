#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include <odb/sqlite/connection.hxx>

namespace velmora::io {

// One statement for which the mapper has no form. Errors are thrown as the mapper's own.
class Statement {
 public:
  // Prepares `sql` and binds the texts to its parameters. `connection` must outlive the statement.
  Statement(odb::connection& connection, const std::string& sql,
            std::initializer_list<std::string_view> parameters = {});

  // Runs the statement up to its next row; false when there is none.
  bool step();

  int column_count() const;
  std::string column_name(int column) const;

  // The values of the current row. NULL reads as 0 or as the empty text. What is no number is an error that names it,
  // but nothing for `number_if_any`.
  std::int64_t integer(int column) const;
  float number(int column) const;
  std::optional<float> number_if_any(int column) const;
  std::string text(int column) const;

 private:
  void check(int status) const;
  template <class Number>
  Number checked_number(int column) const;

  odb::sqlite::connection& connection_;
  std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> handle_{nullptr, sqlite3_finalize};
};

// The connection of the caller's transaction on `database`, which sees what that has written and never waits for its
// locks; without such a transaction, one from the pool.
odb::connection_ptr connection_of(odb::database& database);

// `name` as an SQL identifier, whatever characters it holds.
std::string quoted_identifier(std::string_view name);

}  // namespace velmora::io
