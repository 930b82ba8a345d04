#include "activity_simulator/choice/timing/Start_Times.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>

#include "activity_simulator/choice/Choice_Units.h"
#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Nearly_Equal.h"
#include "repository/File_Reader.h"

namespace velmora {
namespace {

using Row = Start_Time_Table::Row;

// Without the blanks, and the quotes that many tools put around texts or all fields.
std::string_view trimmed(std::string_view text) {
  constexpr std::string_view around = " \"";
  const std::size_t first = text.find_first_not_of(around);
  return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(around) - first + 1);
}

template <class Number>
std::optional<Number> number_in(std::string_view text) {
  Number number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

ACTIVITY_TYPES type_in(std::string_view field, int line) {
  if (const auto number = number_in<int>(trimmed(field))) return static_cast<ACTIVITY_TYPES>(*number);
  if (const auto type = Activity_Components::Types::activity_type_named(trimmed(field))) return *type;
  THROW_FATAL_ERROR("Line " << line << ": \"" << field << "\" is no activity type.");
}

float amount_in(std::string_view field, const char* what, int line) {
  const std::optional<float> number = number_in<float>(trimmed(field));
  if (!number || !std::isfinite(*number) || *number < 0)
    THROW_FATAL_ERROR("Line " << line << ": the " << what << " \"" << field << "\" isn't a number of 0 or more.");
  return *number;
}

// Orders rows whose `share` is still a weight, and sums those up.
void accumulate_shares(std::vector<Row>& rows) {
  std::ranges::stable_sort(rows, {}, &Row::start);
  double total = 0;
  for (const Row& row : rows) total += row.share;
  double sum = 0;
  for (Row& row : rows) {
    sum += row.share;
    row.share = static_cast<float>(sum / total);
  }
}

// The share of the rows that start before a time's minute, or `otherwise` if none starts from then on.
float share_before(std::span<const Row> rows, float seconds, float otherwise) {
  const auto first = std::ranges::lower_bound(rows, std::trunc(seconds / seconds_per_minute), {}, &Row::start);
  if (first == rows.end()) return otherwise;
  return first == rows.begin() ? 0 : first[-1].share;
}

}  // namespace

Start_Time_Table::Start_Time_Table(const std::filesystem::path& file) {
  File_IO::File_Reader reader(file, ",\t");
  if (reader.Read() && reader.fields().size() == 4 && number_in<float>(trimmed(reader.fields()[1])))
    Log::warnStream() << "The first line of " << file << " has numbers, but is taken for the header. Put one above it.";
  float latest = 0;
  for (int line = 2; reader.Read(); ++line) {
    const std::vector<std::string>& fields = reader.fields();
    if (fields.size() == 1 && trimmed(fields.front()).empty()) continue;
    if (fields.size() != 4)
      THROW_FATAL_ERROR("Line " << line << " doesn't have the four fields activity type, start, duration and weight, "
                                << "with commas or tabs between them.");
    const ACTIVITY_TYPES type = type_in(fields[0], line);
    const Row row = {amount_in(fields[1], "start", line), amount_in(fields[2], "duration", line),
                     amount_in(fields[3], "weight", line)};
    latest = std::max(latest, row.start);
    if (row.share > 0) _start_time_duration_container[type].push_back(row);
  }
  for (auto& [type, rows] : _start_time_duration_container) accumulate_shares(rows);
  constexpr float last_hour = 24, two_days = 2 * 24 * 60;
  if (latest > two_days || (latest > 0 && latest <= last_hour))
    Log::warnStream() << "Activities of " << file << " start up to minute " << latest
                      << " of the day: starts and durations have to be minutes, not seconds or hours.";
}

const Row& Start_Time_Table::draw(ACTIVITY_TYPES type, float window_start, float window_end, float r) const {
  std::span<const Row> rows;
  if (const auto found = _start_time_duration_container.find(type); found != _start_time_duration_container.end())
    rows = found->second;
  float p_start = share_before(rows, window_start, 0);
  float p_end = share_before(rows, window_end, 1);
  if (p_start == p_end) {
    p_start = 0;
    p_end = 1;
  }
  const float share = p_start + (p_end - p_start) * r;
  if (rows.empty()) {
    const Error_Context context("scenario key 'activity_start_time_model_file_name'");
    THROW_FATAL_ERROR("no valid start-time / duration pair found for activity type '"
                      << static_cast<int>(type) << "' and rand=" << r << " rand2=" << share << " start=" << window_start
                      << " s end=" << window_end << " s p_start=" << p_start << " p_end=" << p_end
                      << ". The file has no row of " << activityTypeToString(type) << '.');
  }
  // The last row takes whatever lies beyond the others, rounding included.
  return *std::ranges::lower_bound(rows.begin(), rows.end() - 1, share, {}, &Row::share);
}

std::optional<float> start_within_gaps(const Row& drawn, std::span<const std::pair<float, float>> gaps,
                                       float window_start, float window_end) {
  std::optional<float> start;
  for (const auto& [opens, closes] : gaps) {
    if (closes - opens < drawn.duration || drawn.start < opens || drawn.start > closes) continue;
    const bool at_window_start = nearly_equal(opens, window_start);
    const bool at_window_end = nearly_equal(closes, window_end);
    if (at_window_start && at_window_end && gaps.size() == 1) break;
    const bool nearer_its_end = std::abs(closes - (drawn.start + drawn.duration)) < std::abs(drawn.start - opens);
    start = at_window_start || (!at_window_end && nearer_its_end) ? closes - drawn.duration : opens;
  }
  return start;
}

}  // namespace velmora
