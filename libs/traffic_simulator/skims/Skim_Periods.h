// The periods into which skims divide the day, each given by its end in minutes after midnight.
#pragma once

#include <string_view>
#include <vector>

#include "core/Model.h"

namespace Network_Skimming_Components::Implementations {

inline constexpr float seconds_per_day = 86400;

// The periods that the scenario lists, or those of its interval length; the last lasts at least until midnight.
// Empty when the scenario takes them from a skim file.
std::vector<float> period_ends_of(const Scenario& scenario);

// Fatal, naming `source`, unless the ends are times that increase.
void check_period_ends(const std::vector<float>& ends, std::string_view source);

}  // namespace Network_Skimming_Components::Implementations
