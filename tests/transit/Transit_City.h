#pragma once

#include <gmock/gmock.h>

#include <string>
#include <utility>
#include <vector>

#include "city/Transit.h"
#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace city {

inline constexpr Grid grid;

// The small city with its default lines, changed by statements of SQL.
inline City transit_city(std::vector<std::string> sql = {}) {
  City city(grid);
  add_transit(city);
  city.sql = std::move(sql);
  return city;
}

// A loaded city whose objects are found by their ids.
struct Loaded_Transit : Loaded_City {
  using Loaded_City::Loaded_City;

  const Network_Components::Types::Network_IO_Maps& maps() const { return network()._network_io_maps; }
  Transit_Agency& agency(int id) const { return *maps().transit_agency_id_to_ptr_map.find(id); }
  Transit_Pattern& pattern(long long id) const { return *maps().transit_pattern_id_to_ptr_map.find(id); }
  Transit_Vehicle_Trip& trip(long long id) const { return *maps().transit_trip_id_to_ptr_map.find(id); }
  Link& link(int id, int direction = 0) const { return *network().get_link_ptr({id, direction}); }
};

}  // namespace city
