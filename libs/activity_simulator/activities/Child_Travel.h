// How children travel who are too young to go alone.
#pragma once

#include "core/Model.h"

namespace velmora {

// The functions are for the turn of the plan's person.

// Gives a child's planned stay at home the mode by which the child left, or rode on after a walk, if that leads back.
// Whether an escort is needed depends on it.
void plan_way_back(Activity_Plan& plan);
// Whether the person is too young to make the trip alone by the plan's mode.
bool needs_escort(const Activity_Plan& plan);
// The member of the household who is free to bring the person when the activity is going to take place, or null.
Person* find_escort(Activity_Plan& plan);
// Gives the plan a mode that the child can use without an escort. False if there is none.
bool choose_mode_without_escort(Activity_Plan& plan);
// Plans a pick-up and a drop-off for the escort, by the times that the plan has in the schedule.
void send_escort(Person& escort, const Activity_Plan& plan);
// To be called when the plan's trip has got another origin: that is where its escort, if there is one, fetches the
// person.
void move_pick_up(const Activity_Plan& plan, const Activity_Location* old_origin);

// Whether the plan's trip leads to school, or home from there.
bool is_trip_to_or_from_school(const Activity_Plan& plan);

// When, in seconds, the next pick-up of this generator's person is planned. It is always still to come.
float _Set_Pickup_Plan_Time(const Activity_Generator& generator);

}  // namespace velmora
