// What a person experiences on the links of a multimodal trajectory: the `exp` measures of its units.
#pragma once

#include <cstdint>

#include "core/Model.h"
#include "traveler_simulator/Multimodal_Trajectory_Unit.h"

namespace velmora {

// The person enters a unit at `time`. That closes the one before, on which the person had `status`: its time is
// measured, and weighted into its cost, and its toll is charged.
void enter_unit(Movement_Plan& plan, std::int64_t index, Person_Components::Types::Movement_Status_Keys status,
                float time);

// A hailed car has taken the person from the unit `first` to the plan's current one. The roads before that get their
// time in the car, the stops at both ends included.
void note_hailed_ride(Movement_Plan& plan, std::int64_t first);

// The wait on a transit link ends now, by boarding.
void note_boarding(Trajectory_Unit& unit);

// Adds dollars, rounded to cents, to a unit and to its plan.
void charge(Movement_Plan& plan, Trajectory_Unit& unit, float dollars);

}  // namespace velmora
