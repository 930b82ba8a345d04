/*
 * Decides what counts as a number in a SQLite column, and words the fault if a value is none.
 * `read_value` branches on the stored type: integers are cast, reals go straight to `value_of`,
 * and texts have to parse as a whole first. For `long long`, `value_of` also checks the range and
 * drops fractions, with a warning the first time that a column has one.
 */
#include "database_schema/Values.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iomanip>
#include <mutex>
#include <set>
#include <type_traits>

#include "core/Logging.h"

namespace velmora::io {
namespace {

constexpr std::string_view blanks = " \t\r\n";

std::string_view trimmed(std::string_view text) {
  text = without_padding(text);
  return text.substr(std::min(text.find_first_not_of(blanks), text.size()));
}

// The view points into SQLite's own memory, and lasts only until the statement moves on or the
// column is converted again.
std::string_view text_at(sqlite3_stmt* statement, int column) {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
  return text ? std::string_view(text, sqlite3_column_bytes(statement, column)) : std::string_view();
}

template <class Number>
std::optional<Number> parsed(std::string_view text) {
  text = trimmed(text);
  if (text.starts_with('+')) text.remove_prefix(1);
  Number number;
  const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
  return error == std::errc() && end == text.end() ? std::optional(number) : std::nullopt;
}

// Once a column: tools that forecast households or jobs write many fractions.
void warn_of_fraction(sqlite3_stmt* statement, int column, double number) {
  static std::mutex lock;
  static std::set<std::string> known;
  const std::string name = table_of(sqlite3_sql(statement)) + ", column \"" + sqlite3_column_name(statement, column);
  const std::scoped_lock guard(lock);
  if (known.insert(name).second)
    Log::warnStream() << name << "\": whole numbers are needed, so that " << std::setprecision(15) << number
                      << " is read as " << std::trunc(number) << ", and all others likewise.";
}

Value_Read<double> value_of(double number, sqlite3_stmt*, int, double) { return {number}; }

Value_Read<long long> value_of(double number, sqlite3_stmt* statement, int column, long long) {
  constexpr double limit = 0x1p63;
  // The upper end is excluded because 2^63 itself doesn't fit, while -2^63 does. Written as a
  // negation, the test also refuses NaN. Casting any of these would be undefined.
  if (!(number >= -limit && number < limit)) return {.is_refused = true};
  if (number != std::trunc(number)) warn_of_fraction(statement, column, number);
  return {static_cast<long long>(number)};
}

}  // namespace

template <class Number>
Value_Read<Number> read_value(sqlite3_stmt* statement, int column) {
  // The type is read first, since fetching the value as text may convert it, after which its type
  // is undefined.
  const int type = sqlite3_column_type(statement, column);
  if (type == SQLITE_NULL) return {.is_null = true};
  if (type == SQLITE_BLOB) return {.is_refused = true};
  if (type == SQLITE_INTEGER) return {static_cast<Number>(sqlite3_column_int64(statement, column))};
  if (type != SQLITE_TEXT) return value_of(sqlite3_column_double(statement, column), statement, column, Number());

  const std::string_view text = text_at(statement, column);
  if (trimmed(text).empty()) return {.is_null = true};
  // Tried before `double`, which can't hold every whole number above 2^53: 9007199254740993 would
  // come out as 9007199254740992. A text like '1e3' fails here and is read as 1000 below.
  if constexpr (std::is_same_v<Number, long long>)
    if (const auto whole = parsed<long long>(text)) return {*whole};
  if (const auto number = number_in(text)) return value_of(*number, statement, column, Number());
  return {.is_refused = true};
}

// The template's body is visible only here, so another `Number` needs a line of its own.
template Value_Read<long long> read_value(sqlite3_stmt*, int);
template Value_Read<double> read_value(sqlite3_stmt*, int);

Value_Fault fault_of(sqlite3_stmt* statement, int column) {
  const bool is_blob = sqlite3_column_type(statement, column) == SQLITE_BLOB;
  return {sqlite3_column_name(statement, column),
          is_blob ? "a blob is no number"
                  : '\'' + std::string(text_at(statement, column)) + "' is no number, or one too large"};
}

// For a text of blanks alone the search gives `npos`, and adding 1 wraps to 0, which leaves an
// empty view.
std::string_view without_padding(std::string_view text) { return text.substr(0, text.find_last_not_of(blanks) + 1); }

std::optional<double> number_in(std::string_view text) {
  const auto number = parsed<double>(text);
  // `from_chars` also reads 'inf' and 'nan', which don't count as numbers here.
  return number && std::isfinite(*number) ? number : std::nullopt;
}

std::string table_of(std::string_view select) {
  constexpr std::string_view before = "FROM ";
  std::size_t begin = select.find(before);
  // A statement without `FROM ` comes back whole, so that a message still has something to show.
  if (begin == select.npos) return std::string(select);
  select.remove_prefix(begin + before.size());
  if (select.starts_with('"')) select.remove_prefix(1);
  return std::string(select.substr(0, select.find_first_of("\" ")));
}

}  // namespace velmora::io
