#pragma once

#include "activity_simulator/choice/timing/Start_Times.h"
#include "core/Model.h"

namespace Person_Components::Implementations {

// Chooses when an activity takes place. For the person's turn.
class Activity_Timing_Chooser_Implementation {
 public:
  explicit Activity_Timing_Chooser_Implementation(Person& person) : person_(person) {}

  // Chooses a period of the day, and draws a start and a duration in it.
  Activity_Timing Timing_Choice(const Activity_Plan& plan);

  // Draws from the start-time table within a window, given by the clock in seconds, and moves a start that falls into a
  // gap of the schedule to the edge of that gap. Fatal if the table has no row of the plan's type.
  Activity_Timing Get_Start_Time_and_Duration(const Activity_Plan& plan, float window_start, float window_end);

 private:
  Person& person_;
};

}  // namespace Person_Components::Implementations

using Timing_Chooser = Person_Components::Implementations::Activity_Timing_Chooser_Implementation;
