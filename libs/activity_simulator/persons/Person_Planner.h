#pragma once

#include "activity_simulator/persons/Activity_Generator.h"
#include "core/Model.h"

namespace Person_Components::Implementations {

// What a person plans with. Times are seconds, and don't change once the world turns.
struct General_Person_Planner_Implementation {
  explicit General_Person_Planner_Implementation(Person& person) : _activity_generator(person) {}

  // Routes a trip that is asked for at `time`, at once and on the calling thread, if trips of its mode are routed in
  // this scenario. Its `valid_trajectory` says whether there is a route.
  static void _Schedule_New_Routing(float time, Movement_Plan& trip);

  Activity_Generator _activity_generator;
  float _planning_lead = 0;            // a start that is chosen lies at least this far ahead
  float _earliest_departure_time = 0;  // no trip leaves before
};

}  // namespace Person_Components::Implementations
