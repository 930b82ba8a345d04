#pragma once

#include <string>
#include <utility>
#include <vector>

#include "city/City.h"

namespace city {

// The ids of the links that `add_on_ramp` adds. Both are one-way, from node a to node b.
struct On_Ramp {
  int ramp;
  int freeway;
};

// A two-lane ramp that carries the southernmost street on to the east, onto a freeway of 381 m. Switches metering on.
On_Ramp add_on_ramp(City& city);

// Adds an event with its links and variables, and switches events on.
void add_event(City& city, io::Event_Instance event, const std::vector<int>& links,
               const std::vector<std::pair<std::string, std::string>>& variables = {});

// Adds a speed sign, two message signs and three radios, and switches the traffic management centre on.
void add_advisory_devices(City& city);

}  // namespace city
