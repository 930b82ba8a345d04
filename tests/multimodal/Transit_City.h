#pragma once

#include <vector>

#include "city/Transit.h"
#include "loaded_city/Planned_Trip.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace city {

using Mode = Vehicle_Type_Keys;

// Every line has a departure from its first stop at eight.
inline constexpr int eight = 8 * 3600;
inline constexpr int bus_at_eight = 12;  // its run

inline City city_with_transit(Grid grid = {}, const Transit_Plan& plan = {}) {
  City city(grid);
  add_transit(city, plan);
  return city;
}

inline Link& link_of(int id, int direction = 0) {
  return *MasterType_IntegratedModel::network->get_link_ptr({id, direction});
}

inline Transit_Vehicle_Trip& trip_of(int pattern, int run) {
  return *MasterType_IntegratedModel::network->_network_io_maps.transit_trip_id_to_ptr_map.find(trip(pattern, run));
}

// An operator that offers rides to and from transit in all zones, whose default wait becomes 10 s.
class Ride_Hailing {
 public:
  explicit Ride_Hailing(const Loaded_City& city)
      : operator_{"fleet", std::vector<bool>(city.network()._zones_by_index.size(), true), true} {
    city.network()._person_tnc_operators = {&operator_};
    city.scenario().use_tnc_system = true;
    for (Zone* zone : city.network()._zones_by_index) zone->_tnc_wait_time = 10;
  }

 private:
  Ride_Hailing_Service operator_;
};

}  // namespace city
