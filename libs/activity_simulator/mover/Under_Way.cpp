#include "activity_simulator/mover/Under_Way.h"

#include <algorithm>
#include <array>
#include <unordered_set>

#include "activity_simulator/persons/Person.h"
#include "core/Spin_Lock.h"

namespace Person_Components::Implementations {
namespace {

// Thousands set out and arrive at once, so each keeps to one of many rolls.
struct alignas(64) Roll {
  velmora::Spin_Lock lock = 0;
  std::unordered_set<Person*> persons;
};

// Never destroyed: a host may keep its region until the process exits.
auto& rolls() {
  static auto* const rolls = new std::array<Roll, 64>;
  return *rolls;
}

Roll& roll_of(const Person& person) { return rolls()[static_cast<unsigned>(person._id) % rolls().size()]; }

}  // namespace

Under_Way::Under_Way(Person& person) : person_(person) {
  Roll& roll = roll_of(person_);
  const velmora::ScopedLock guard(roll.lock);
  roll.persons.insert(&person_);
}

Under_Way::~Under_Way() {
  Roll& roll = roll_of(person_);
  const velmora::ScopedLock guard(roll.lock);
  roll.persons.erase(&person_);
}

std::vector<Person*> Under_Way::everybody() {
  std::vector<Person*> persons;
  for (Roll& roll : rolls()) {
    const velmora::ScopedLock guard(roll.lock);
    persons.insert(persons.end(), roll.persons.begin(), roll.persons.end());
  }
  std::ranges::sort(persons, {}, &Person::_id);
  return persons;
}

}  // namespace Person_Components::Implementations
