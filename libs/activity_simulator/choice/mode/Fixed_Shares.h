// The parts of mode choice that are fixed shares and codes rather than utilities.
#pragma once

#include <cstdint>
#include <optional>

#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

constexpr bool is_suburban(int area_type) { return area_type > 3; }

// What decides the mode of a person under 16.
struct Child_Trip {
  int age = 0;
  bool suburban_home = false;
  bool to_or_from_school = false;  // or work
  float kilometres = 0;
  // Metres: to and from transit, and the most that an adult would walk for it.
  float walk_access_distance = 0;
  float longest_walk = 0;
};

// The mode on whose share `r` (0 to below 1) falls. None if it falls beyond them all: on trips to and from school the
// shares leave a rest for the school bus.
std::optional<Vehicle_Type_Keys> mode_of_child(const Child_Trip& trip, float r);

// The share of trips by a mode that people of a use level (1 to 3; 0 for others) make by e-scooter instead.
float escooter_share(Vehicle_Type_Keys mode, int use_level);
inline constexpr int highest_escooter_use_level = 3;

// The census code of a commute by the mode.
std::int16_t commute_code(Vehicle_Type_Keys mode);

}  // namespace velmora
