#include "activity_simulator/mover/Own_Bicycle.h"

#include <algorithm>

#include "activity_simulator/persons/Person.h"

namespace velmora {

bool Own_Bicycle::is_at_hand(const Person& person, const Activity_Location& place) const {
  if (is_out() || &place != person.home()) return stands_at(place);
  const Household& household = person._household;
  const auto is_out = [](const Owned<Person>& member) { return member->_mover._bicycle.is_out(); };
  return std::ranges::count_if(household._persons, is_out) < household._static_properties.bikes;
}

bool Own_Bicycle::take(const Person& person, const Activity_Location& place) {
  const ScopedLock lock(person._household._lock);  // two members may want the last one at once
  if (!is_at_hand(person, place)) return false;
  place_ = &place;
  return true;
}

void Own_Bicycle::trip_ended(const Person& person, Vehicle_Type_Keys mode, const Activity_Location& destination) {
  if (mode == Vehicle_Type_Keys::BIKE) place_ = &destination;
  if (stands_at(*person.home())) place_ = nullptr;
}

}  // namespace velmora
