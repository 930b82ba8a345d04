#pragma once

#include <optional>
#include <vector>

#include "activity_simulator/choice/parking/Parking_Utility.h"
#include "core/Model.h"

namespace velmora {

// Where a driver could park for an activity, among the "n_garage_choices" nearest facilities of each type. Prices are
// those of the activity and the longest walk both ways.
struct Parking_Offer {
  std::optional<Parking_Choice_Option> on_street;
  std::vector<Parking_Choice_Option> garages;  // the nearest first
  bool garage_choices_existed = false;         // a garage is in reach, even if it is full
};

// Drivers arrive this many seconds before the activity starts.
inline constexpr float parking_lead = 300;

// Fatal for an activity without a location.
Parking_Offer find_parking_for(const Activity_Plan& activity);

}  // namespace velmora
