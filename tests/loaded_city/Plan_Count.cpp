/*
 * Counts activity plans in two ways that can be compared: by the slots that the engine's managers
 * report, and by what the members of households hold.
 */
#include "loaded_city/Plan_Count.h"

#include <iterator>
#include <sstream>
#include <string>

#include "activity_simulator/persons/Person.h"

namespace city {
namespace {

// After its heading, a manager's diagnostics have a line for each block, whose second field counts the objects.
template <class Plan>
std::size_t objects_of() {
  std::stringstream diagnostics;
  diagnostics << *velmora::execution_manager<Plan>();
  std::string line;
  // Drops the heading, which `stoul` couldn't read as a number.
  std::getline(diagnostics, line);
  std::size_t objects = 0;
  while (std::getline(diagnostics, line)) objects += std::stoul(line.substr(line.find(',') + 1));
  return objects;
}

}  // namespace

// There is one manager for each concrete type of plan, so a further type has to be added to this
// sum.
std::size_t plans_alive() {
  return objects_of<Basic_Activity_Plan>() + objects_of<QUELTA_Activity_Plan>() +
         objects_of<QUELTA_At_Home_Activity_Plan>() + objects_of<QUELTA_Charge_Vehicle_Activity_Plan>();
}

std::size_t plans_held(std::span<Household* const> households) {
  std::size_t plans = 0;
  // The current activity is counted on top of the scheduler's own range.
  for (const Household* household : households)
    for (const auto& person : household->_persons)
      plans += std::ranges::distance(person->_scheduler) + (person->_scheduler._Current_Activity() != nullptr);
  return plans;
}

}  // namespace city
