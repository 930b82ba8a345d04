#pragma once

#include "activity_simulator/activities/Activity_Types.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// The groups of modes that a caller can take out of a choice.
struct Allowed_Modes {
  bool sov = true;
  bool taxi = true;
  bool bike = true;
  bool transit = true;
  bool park_and_ride = true;
  bool tnc_and_ride = true;
};

}  // namespace velmora

namespace Person_Components::Implementations {

// Chooses how a person travels. Like all choosers it keeps nothing: it is made where it is needed, in the person's turn
// and without the household's lock, once `read_choice_parameters` has run.
class QUELTA_Mode_Chooser_Implementation {
 public:
  explicit QUELTA_Mode_Chooser_Implementation(Person& person) : person_(person) {}

  // The mode of the trip to the plan's activity, or FAIL_MODE if none is possible. Children get theirs from fixed
  // shares. An adult's choice for a trip from home to work or school becomes the person's `journey_to_work_mode`.
  Vehicle_Type_Keys _Choose_Mode(const Activity_Plan& plan, Allowed_Modes allowed = {});

  // The dollars that an hour is worth to the person on such a trip; for a mode that nobody chooses, what the routing
  // model says. Coefficients that give no positive value are fatal. Any thread may ask.
  float _Value_of_Travel_Time(Vehicle_Type_Keys mode, ACTIVITY_TYPES type) const;

 private:
  Person& person_;
};

}  // namespace Person_Components::Implementations

using Mode_Chooser = Person_Components::Implementations::QUELTA_Mode_Chooser_Implementation;
