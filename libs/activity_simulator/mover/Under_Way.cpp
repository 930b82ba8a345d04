#include "activity_simulator/mover/Under_Way.h"

#include <algorithm>

#include "activity_simulator/persons/Person.h"
#include "core/Spin_Lock.h"

namespace velmora {

struct alignas(64) Under_Way::Roll {
  Spin_Lock lock = 0;
  std::vector<Under_Way*> entries;
};

// Thousands set out and arrive at once, so each keeps to one of many rolls. They are never destroyed: a host may keep
// its region until the process exits.
std::vector<Under_Way::Roll>& Under_Way::rolls() {
  static auto* const rolls = new std::vector<Roll>(64);
  return *rolls;
}

Under_Way::Roll& Under_Way::roll_of(const Person& person) {
  return rolls()[static_cast<std::uint64_t>(person._id) % rolls().size()];
}

Under_Way::Under_Way(Person& person) : person_(person) {
  Roll& roll = roll_of(person_);
  const ScopedLock guard(roll.lock);
  position_ = roll.entries.size();
  roll.entries.push_back(this);
}

// The last entry takes the place that becomes free.
Under_Way::~Under_Way() {
  Roll& roll = roll_of(person_);
  const ScopedLock guard(roll.lock);
  Under_Way* const last = roll.entries.back();
  roll.entries[last->position_ = position_] = last;
  roll.entries.pop_back();
}

std::vector<Person*> Under_Way::everybody() {
  std::vector<Person*> persons;
  for (Roll& roll : rolls()) {
    const ScopedLock guard(roll.lock);
    for (const Under_Way* entry : roll.entries) persons.push_back(&entry->person_);
  }
  std::ranges::sort(persons, {}, &Person::_id);
  return persons;
}

}  // namespace velmora
