#pragma once

#include <array>

#include "city/City.h"

namespace city {

// The watts of the city's three plug types.
inline constexpr std::array plug_powers = {3'600, 7'200, 72'000};

struct Station {
  enum Type { open_to_public, for_fleets, for_freight };

  int id;
  int location;
  Type type = open_to_public;
  std::array<int, 3> plugs = {0, 0, 1};  // of each type
  int service_bays = 0;
  double price = 0.25;  // of a kWh, all day
};

// Switches "EV_charging" on, and gives the city its plug types; once, before any station.
void add_plug_types(City& city);
void add_station(City& city, const Station& station);

// Both, for a city in which all can charge: each zone has a public station, under its own id, at its first location.
// Every fourth of these locations also has a depot for ride-hailing cars, with fast plugs and service bays.
void add_charging(City& city);

}  // namespace city
