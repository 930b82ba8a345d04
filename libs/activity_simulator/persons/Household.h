#pragma once

#include <cstdint>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"

namespace velmora {

struct Household_Static_Properties {
  float income = 0;  // dollars a year
  std::int16_t workers = 0;
  std::int16_t vehicles = 0;
  std::int16_t bikes = 0;
  bool partial_automation_indicator = false;
  bool full_automation_indicator = false;
};

}  // namespace velmora

namespace Household_Components::Implementations {

// People who share a home and its cars. Members and cars don't change once the world turns.
class Household_Implementation {
 public:
  Household_Implementation(Activity_Location& home, const Household_Static_Properties& properties);
  ~Household_Implementation();

  // A new member, who is at home and has no plans. `id` is the key of the person's row.
  Person& add_member(std::int64_t id);

  // The first member, be it the one who asks, who is old enough to escort another, hasn't done so too often, and is
  // free at `location` from `start` to `end`; or null. It takes the lock.
  Person* Get_Free_Escort_impl(float start, float end, const Activity_Location* location) const;

  // Plugs one of its cars in at home, and opens the record of that stay.
  void _create_charging_record(EV_Powertrain& powertrain) const;

  Activity_Location* const _home;
  std::vector<Owned<Person>> _persons;
  std::vector<Vehicle*> _vehicles;
  Household_Static_Properties _static_properties;

  // Held to read another member's schedule, or to look for a car; never across a choice or a route. It comes after a
  // person's turn, and before the lock of a vehicle, a facility, an operator or a link.
  mutable Spin_Lock _lock = 0;
};

}  // namespace Household_Components::Implementations
