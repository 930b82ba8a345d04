// The periods into which skims divide the day, each given by its end in minutes from the start of the run.
#pragma once

#include <cmath>
#include <string_view>
#include <vector>

#include "core/Model.h"

namespace velmora {

// The attributes of a skim file that list its periods.
inline constexpr const char* _count_attribute = "interval_count";
inline constexpr const char* _intervals_attribute = "update_intervals";

// The minute at which a period ends in the schedule and in the names of its matrices.
inline int whole_minutes(float period_end) { return static_cast<int>(std::lround(period_end)); }

// The periods that the scenario lists, or those of its interval length; the last ends after a day or later.
// Empty when the scenario takes them from a skim file.
std::vector<float> period_ends_of(const Scenario& scenario);

// Fatal, naming `source`, unless the ends are times that increase in whole minutes.
void check_period_ends(const std::vector<float>& ends, std::string_view source);

}  // namespace velmora
