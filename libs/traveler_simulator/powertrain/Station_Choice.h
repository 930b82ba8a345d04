#pragma once

#include <cstdint>
#include <vector>

#include "core/Model.h"
#include "traffic_simulator/places/charging/Battery.h"

namespace velmora {

// One electric vehicle's look at the charging stations, from where it stands and at the current time.
class Station_Choice {
 public:
  Station_Choice(const Vehicle& vehicle, Activity_Location& origin);

  // Fatal if "EV_station_selection_strategy" is none.
  static void check_strategy();

  // The cheapest that it can reach of the stations near it and near `destination`, else the nearest.
  EV_Charging_Station& on_the_way_to(const Activity_Location& destination) const;
  // The cheapest of those near it, by the costs of a fleet.
  EV_Charging_Station& for_fleet() const;

  // In minutes, by "EV_station_selection_strategy". Each of the costs takes the wait with `extra_plugs` more plugs.
  float _get_evcs_cost(const EV_Charging_Station& station, const Activity_Location& destination,
                       std::int32_t extra_plugs) const;
  // In dollars, for the energy up to the battery's target.
  float _estimate_charge_price(const EV_Charging_Station& station) const;
  // Minutes and dollars added up; infinite at a station without fast charging.
  float _get_fleet_veh_cost_to_evcs(const EV_Charging_Station& station, std::int32_t extra_plugs) const;

 private:
  bool is_fleet_vehicle() const;
  // What the battery would hold on arriving there.
  float energy_at(const EV_Charging_Station& station) const;
  void _check_for_no_evcs() const;
  void _get_container_of_nearby_evcs(const Activity_Location& place, std::vector<EV_Charging_Station*>& out) const;
  // `chosen`, or the station that the generator builds in its place.
  EV_Charging_Station& or_generated(EV_Charging_Station& chosen) const;

  const Vehicle& vehicle_;
  const Battery& battery_;
  Activity_Location& origin_;
};

}  // namespace velmora
