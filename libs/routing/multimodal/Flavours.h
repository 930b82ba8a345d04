// What sets the search for one traveller's route apart from the tree that fills a skim.
#pragma once

#include <algorithm>
#include <cstddef>
#include <span>

#include "routing/multimodal/Mode_Rules.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {

// One traveller on one day, who doesn't choose by fares.
struct Route_Flavour {
  static constexpr bool prices_fares = false;
  static constexpr bool prices_distance = true;
  static constexpr bool limits_times = true;  // of waits, and of the rides of a trip with ride-hailing

  static Mode_Rules rules(Vehicle_Type_Keys mode) { return Mode_Rules::for_routes(mode); }
  static bool runs(const Transit_Vehicle_Trip& trip, int departure) { return trip.serves_at(departure); }
  static float places(const Transit_Vehicle_Trip& trip) {
    return static_cast<float>(trip._seated_capacity) + static_cast<float>(trip._standing_capacity);
  }
  static float first_wait(std::span<const int> /*departures*/, std::size_t /*trip*/, float wait) { return wait; }
};

// Any traveller of a period, on the timetable as it is printed.
struct Skim_Flavour {
  static constexpr bool prices_fares = true;
  static constexpr bool prices_distance = false;
  static constexpr bool limits_times = false;

  static Mode_Rules rules(Vehicle_Type_Keys mode) { return Mode_Rules::for_skims(mode); }
  static bool runs(const Transit_Vehicle_Trip&, int /*departure*/) { return true; }
  static float places(const Transit_Vehicle_Trip& trip) { return 2 * static_cast<float>(trip._seated_capacity); }

  // Half the headway around the trip; where trips overtake each other, at least nothing.
  static float first_wait(std::span<const int> departures, std::size_t trip, float wait) {
    if (trip == 0 || wait == 0) return 0.5f * wait;
    const bool last = trip + 1 == departures.size();
    const auto around = static_cast<float>(departures[last ? trip : trip + 1] - departures[trip - 1]);
    return std::max(0.0f, (last ? 0.5f : 0.25f) * around);
  }
};

}  // namespace velmora
