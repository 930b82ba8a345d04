/*
 * Works out at which minutes the skim periods end, from the scenario's list or by repeating one
 * interval length, and adds the end of the day where the last one falls short of it.
 */
#include "traffic_simulator/skims/Skim_Periods.h"

#include <cstddef>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"

namespace velmora {
namespace {

constexpr int minutes_per_day = 1440;
constexpr float latest_end = 365 * minutes_per_day;

}  // namespace

std::vector<float> period_ends_of(const Scenario& scenario) {
  std::vector<float> ends;
  if (scenario.use_skim_intervals_from_previous) return ends;

  if (scenario.use_skim_intervals) {
    for (const Minutes end : scenario.skim_interval_endpoint_minutes) ends.push_back(end.value());
    check_period_ends(ends, "\"skim_interval_endpoint_minutes\"");
  } else {
    const int length = scenario.skim_interval_length_minutes;
    if (length <= 0) THROW_FATAL_ERROR("\"skim_interval_length_minutes\" has to be above 0, not " << length << '.');
    for (int end = length; end < minutes_per_day; end += length) ends.push_back(static_cast<float>(end));
  }
  // A length of 420 gives 420, 840 and 1,260, so 1,440 is added. A listed end of 1,439.7 rounds to
  // 1,440 and needs no more.
  if (ends.empty() || whole_minutes(ends.back()) < minutes_per_day) ends.push_back(minutes_per_day);
  return ends;
}

void check_period_ends(const std::vector<float>& ends, std::string_view source) {
  for (std::size_t i = 0; i < ends.size(); ++i) {
    // The negation catches NaN as well, for which both comparisons are false.
    if (!(ends[i] >= 0 && ends[i] <= latest_end))
      THROW_FATAL_ERROR(source << ": a skim period can't end at minute " << ends[i] << '.');
    // Ends at 60.2 and 60.4 both round to 60, and so are refused.
    if (i > 0 && whole_minutes(ends[i]) <= whole_minutes(ends[i - 1]))
      THROW_FATAL_ERROR(source << ": the ends of the skim periods have to increase, but " << ends[i] << " follows "
                               << ends[i - 1] << ". They count in whole minutes.");
  }
}

}  // namespace velmora
