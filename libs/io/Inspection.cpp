#include "io/Inspection.h"

#include <optional>
#include <stdexcept>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "io/Statement.h"

namespace velmora::io {
namespace {

template <class Visit>
void for_each_result(const Database& database, const std::string& table, const std::string& sql,
                     std::initializer_list<std::string_view> parameters, Visit visit) {
  const odb::connection_ptr connection = connection_of(*database);
  try {
    Statement statement(*connection, sql, parameters);
    while (statement.step()) visit(statement);
  } catch (const odb::exception& error) {
    THROW_FATAL_ERROR("Encountered an error while reading '" << table << "' table.\nDB error: " << error.what());
  }
}

// A column of a data frame while its rows are read.
class Frame_Column {
 public:
  Frame_Column(std::vector<float>& values, std::int64_t row_count) : values_(values) { values.reserve(row_count); }

  void add(const Statement& row, int column, const std::string& table) {
    const std::optional<float> number = row.number_if_any(column);
    if (!number && !std::exchange(has_warned_, true))
      Log::warnStream() << table << ", column \"" << row.column_name(column) << "\": '" << row.text(column)
                        << "' is no number and counts as 0, and so do all others that are none.";
    values_.push_back(number.value_or(0));
  }

 private:
  std::vector<float>& values_;
  bool has_warned_ = false;
};

}  // namespace

bool table_exists(const Database& database, const std::string& name) {
  bool exists = false;
  for_each_result(database, name, "SELECT name FROM sqlite_master WHERE type='table' AND name LIKE ?", {name},
                  [&](const Statement&) { exists = true; });
  return exists;
}

std::int64_t count_table(const Database& database, const std::string& table) {
  if (get_column_info(database, table).empty()) return 0;
  std::int64_t count = 0;
  for_each_result(database, table, "SELECT COUNT(*) FROM " + quoted_identifier(table), {},
                  [&](const Statement& row) { count = row.integer(0); });
  return count;
}

std::map<std::string, ColumnInfo> get_column_info(const Database& database, const std::string& table) {
  std::map<std::string, ColumnInfo> columns;
  for_each_result(database, table, "PRAGMA table_info(" + quoted_identifier(table) + ")", {},
                  [&](const Statement& row) {
                    columns[row.text(1)] = {.cid = static_cast<std::int32_t>(row.integer(0)),
                                            .name = row.text(1),
                                            .type = row.text(2),
                                            .notnull = row.integer(3) != 0,
                                            .dflt_value = row.text(4),
                                            .pk = row.integer(5) != 0};
                  });
  return columns;
}

std::map<std::string, std::vector<float>> read_table_as_df(const Database& database, const std::string& table,
                                                           const std::string& order_column) {
  const std::int64_t row_count = count_table(database, table);
  if (row_count == 0) return {};
  // SQLite would take a quoted name that is no column for a text, and sort by nothing.
  if (!get_column_info(database, table).contains(order_column))
    throw std::runtime_error("Failed to prepare statement for table: " + table);

  std::map<std::string, std::vector<float>> frame;
  std::vector<Frame_Column> columns;
  // Ids that came as texts are sorted as numbers too.
  const std::string order = quoted_identifier(order_column);
  const std::string sql = "SELECT * FROM " + quoted_identifier(table) + " ORDER BY " + order + " + 0, " + order;
  for_each_result(database, table, sql, {}, [&](const Statement& row) {
    for (int column = 0; column < row.column_count(); ++column) {
      if (std::ssize(columns) == column) columns.emplace_back(frame[row.column_name(column)], row_count);
      columns[column].add(row, column, table);
    }
  });
  return frame;
}

}  // namespace velmora::io
