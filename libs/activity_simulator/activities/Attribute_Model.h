// The QUELTA model of how free a person is in an activity, and how far ahead each of its attributes is decided.
#pragma once

#include <array>
#include <cstdint>

#include "activity_simulator/activities/Activity_Types.h"
#include "activity_simulator/persons/Person_Properties.h"
#include "repository/Random_Engine.h"

namespace velmora {

// The level (for a host to read) is 5, 4, 2 or 1, a key may also be 0. Attributes are planned by ascending key.
struct Planning_Horizons {
  std::uint8_t _meta_level = 0;
  std::uint8_t _location_order_key = 0;
  std::uint8_t _mode_order_key = 0;
  std::uint8_t _start_order_key = 0;  // drawn for a host to read: the start comes first in any case
  std::uint8_t _duration_order_key = 0;
  std::uint8_t _involved_persons_order_key = 0;

  bool operator==(const Planning_Horizons&) const = default;
};

struct Drawn_Attributes {
  std::array<std::uint8_t, 5> meta_attributes = {};  // each 0 or 1
  Planning_Horizons horizons;
};

// Always draws eleven numbers: five normal ones, a uniform one and five more normal ones.
Drawn_Attributes draw_attributes(const Person_Static_Properties& person, ACTIVITY_TYPES type,
                                 RNG_Components::Implementations::RandomEngine& engine);

}  // namespace velmora
