#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <mutex>
#include <vector>

#include "core/Model.h"
#include "traffic_simulator/places/charging/Battery.h"

namespace velmora {

// The keys of the generator's file. Money is dollars.
struct Generator_Settings {
  // Reads them all; a key that is missing or unusable is fatal, and so is any "strategy" but "default".
  static Generator_Settings read(const std::filesystem::path& file);

  float wait_threshold_minutes = 0;  // after which a waiting vehicle gets a new plug
  std::int32_t max_plugs_per_type = 0;
  std::int32_t plugs_per_new_station = 0;  // of each fast type
  std::int32_t max_queue_excess = 0;       // the most vehicles without a plug at a station that may still be used
  float new_station_unit_price = 0;        // of a kWh
  float plug_capital_cost = 0;             // of a plug of a new station
  std::int32_t lifetime_years = 0;
  float added_plug_cost = 0;
  std::vector<float> land_cost_by_area_type;  // a year, from area type 1 on
};

}  // namespace velmora

namespace EV_Charging_Station_Components::Implementations {

// Builds stations and adds plugs where vehicles need them.
class EV_Charging_Station_Generator_Implementation {
 public:
  // What it costs the asking vehicle to charge at the nearest station, if that had `extra_plugs` more.
  using Station_Cost = std::function<float(std::int32_t extra_plugs)>;

  EV_Charging_Station_Generator_Implementation(Charging_Network& stations, Generator_Settings generator_settings);

  // Whether fleets, and whether the public, have any station.
  bool private_evcs_available() const;
  bool public_evcs_available() const;

  // Does what is cheapest by the day for a vehicle with this battery: nothing, adding a plug to `nearest`, or building
  // a station at `location`, as it always does without `nearest`. Returns the new station, or null.
  EV_Charging_Station* _generate_evcs(Activity_Location& location, EV_Charging_Station* nearest, const Battery& battery,
                                      const Station_Cost& cost);

  // Whether a vehicle has waited long enough for its station to grow.
  bool _update_plugs(float minutes_waited) const { return minutes_waited >= settings.wait_threshold_minutes; }

  const Generator_Settings settings;
  // Held from a vehicle's first look at the stations until `_generate_evcs` has answered, so that what is built for one
  // vehicle is there for the next, on whichever thread. It is taken before any lock of the stations.
  std::mutex generator_lock;

 private:
  float per_day(float capital_cost) const;
  float cost_of_new_station(const Zone& zone, const Battery& battery) const;
  EV_Charging_Station& _Create_EVCS_and_add_to_RTree(Activity_Location& location);

  Charging_Network& stations_;
};

}  // namespace EV_Charging_Station_Components::Implementations

using Station_Generator = EV_Charging_Station_Components::Implementations::EV_Charging_Station_Generator_Implementation;
