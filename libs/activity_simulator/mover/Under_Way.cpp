#include "activity_simulator/mover/Under_Way.h"

#include <algorithm>
#include <unordered_set>

#include "activity_simulator/persons/Person.h"
#include "core/Spin_Lock.h"

namespace Person_Components::Implementations {
namespace {

struct Roll {
  velmora::Spin_Lock lock = 0;
  std::unordered_set<Person*> persons;
};

// Never destroyed: a host may keep its region until the process exits.
Roll& roll() {
  static Roll* const roll = new Roll;
  return *roll;
}

}  // namespace

Under_Way::Under_Way(Person& person) : person_(person) {
  const velmora::ScopedLock guard(roll().lock);
  roll().persons.insert(&person_);
}

Under_Way::~Under_Way() {
  const velmora::ScopedLock guard(roll().lock);
  roll().persons.erase(&person_);
}

std::vector<Person*> Under_Way::everybody() {
  const velmora::ScopedLock guard(roll().lock);
  std::vector<Person*> persons(roll().persons.begin(), roll().persons.end());
  std::ranges::sort(persons, {}, &Person::_id);
  return persons;
}

}  // namespace Person_Components::Implementations
