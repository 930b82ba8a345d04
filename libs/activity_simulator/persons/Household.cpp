/*
 * Sets up a household and its members, and finds one who can escort another. The search runs in
 * the order in which members were added, and holds the household's lock while it reads their
 * schedules.
 */
#include "activity_simulator/persons/Household.h"

#include "activity_simulator/persons/Person.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"

namespace Household_Components::Implementations {
namespace {

// The limit is inclusive: a member with 8 may still be picked, one with 9 may not.
constexpr int most_pickups_of_an_escort = 8;  // so far; a drop-off counts as one too

}  // namespace

Household::Household_Implementation(Activity_Location& home, const Household_Static_Properties& properties)
    : _home(&home), _static_properties(properties) {}

// Defined here because destroying the members needs the complete Person type.
Household::~Household_Implementation() = default;

// The person is built before the list grows, so its planning index starts from the number of
// earlier members: 0 for the first.
Person& Household::add_member(std::int64_t id) { return *_persons.emplace_back(Make_Owned<Person>(*this, id)); }

Person* Household::Get_Free_Escort_impl(float start, float end, const Activity_Location* location) const {
  const ScopedLock lock(_lock);
  for (const auto& member : _persons)
    if (!member->_static_properties.is_child() &&
        member->_planner._activity_generator._pickup_count() <= most_pickups_of_an_escort &&
        member->_Is_Free(start, end, location))
      return member.get();
  return nullptr;
}

void Household::_create_charging_record(EV_Powertrain& powertrain) const { powertrain.start_home_charging(*_home); }

}  // namespace Household_Components::Implementations
