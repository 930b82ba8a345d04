/*
 * Decides from the skimmed road distance whether a trip is short enough to walk or to ride by
 * e-scooter. `is_in_reach` combines the other checks for a pair of zones, and callers that already
 * have the road's `Auto_LOS` can use these directly.
 */
#include "activity_simulator/choice/mode/Reach.h"

#include <algorithm>

#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace velmora {

// A road distance of 1.414 miles gives 1 mile, or about 1609 metres.
float distance_without_car(const Auto_LOS& road) {
  constexpr double detour_of_roads = 1.414;
  return miles_to_meters(static_cast<float>(road._auto_distance / detour_of_roads));
}

bool are_there_escooters(const Zone& from, const Zone& to) {
  const std::vector<bool>& served = the_network()._escooter_service_zones;
  // An empty list means that no zone is served, and it must be ruled out before the list is
  // indexed.
  return the_scenario().use_micromobility && !served.empty() && served[from._internal_id] && served[to._internal_id];
}

bool is_too_far_to_ride(const Auto_LOS& road) {
  return miles_to_meters(road._auto_distance) > the_routing_parameters().bikeThreshold;
}

bool is_in_reach(Vehicle_Type_Keys mode, const Zone& from, const Zone& to, float time) {
  // Other modes return before the skims are looked up.
  if (mode != Vehicle_Type_Keys::WALK && mode != Vehicle_Type_Keys::MICROM_NODOCK) return true;
  const Auto_LOS road =
      the_network()._skimming_faculty->_GetSkimTableForTime(time).by_car(from._internal_id, to._internal_id);
  if (mode == Vehicle_Type_Keys::MICROM_NODOCK) return are_there_escooters(from, to) && !is_too_far_to_ride(road);
  return distance_without_car(road) < the_routing_parameters().walkThreshold;
}

float longest_walk_to_transit() {
  return std::max(the_routing_parameters().rail_walkThreshold, the_routing_parameters().walkThreshold);
}

}  // namespace velmora
