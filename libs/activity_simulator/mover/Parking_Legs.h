// The stretches on foot, or on a borrowed e-scooter, between a car and an activity.
#pragma once

#include "activity_simulator/activities/Activity_Types.h"
#include "core/Model.h"
#include "repository/Random_Engine.h"

namespace velmora {

struct Walking_Leg {
  enum Side { access, egress } side;  // before the plan's links, or after them
  bool by_escooter = false;
};

// The seconds of a leg that starts now, which are added to the plan's time out of the vehicle. It is a straight line of
// at least five minutes, unless "use_walk_router_for_parking" finds a route: then the plan gets its links too, and
// stands on the last of them.
float _Get_Walking_Trajectory_and_TTime(Movement_Plan& plan, Activity_Location& from, Activity_Location& to,
                                        Walking_Leg leg);
float _Get_Walking_Trajectory_and_TTime(Movement_Plan& plan, Link& from, Link& to, Walking_Leg leg);

// Draws whether the person would take an e-scooter between the car and an activity of this type.
bool _use_escooter_for_parking_access(const Person& person, ACTIVITY_TYPES type,
                                      RNG_Components::Implementations::RandomEngine& engine);

}  // namespace velmora
