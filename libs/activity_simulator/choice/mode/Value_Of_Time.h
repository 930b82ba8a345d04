// What time is worth to a traveller, in money and against the time of others.
#pragma once

#include <optional>

#include "activity_simulator/activities/Activity_Types.h"
#include "activity_simulator/choice/mode/Mode_Coefficients.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// A ride with a member of the household. It is an option of the choice only: who chooses it travels by HOV.
inline constexpr auto household_ride = static_cast<Vehicle_Type_Keys>(1);

// The utility of a dollar on a trip to such an activity, for a household with this yearly income.
float cost_coefficient(ACTIVITY_TYPES type, float income, const Mode_Coefficients& coefficients);

// The dollars, from 5 to 150, that an hour by the mode is worth; nothing for a mode without a time coefficient.
// A cost coefficient of 0, or one whose sign differs from that of time, is fatal.
std::optional<float> value_of_time(Vehicle_Type_Keys mode, float cost_coefficient, const Drawn_Mode_Parameters& drawn);

// The minutes that a trip's transfers are worth: each twice as many as the one before.
double transfer_minutes(float transfers);

enum class Automation { none, partial, full };

// What decides how much an automated car makes up for the time spent in it.
struct Automated_Trip {
  Automation automation = Automation::none;
  bool mandatory = false;
  bool flexible = false;       // the person is free to start the activity at another time
  bool cautious = false;       // "cav_vott_adjustment" is 0
  float highway_share = 0;     // where the free-flow speed lies between those of arterials (0) and highways (1)
  float congestion_index = 1;  // the travel time against that of free flow
};

// The factor on the time of such a trip.
float automation_factor(const Automated_Trip& trip);

// The factor on the time coefficients of a person's trip: "non_car_propensity" for the modes without a car, and with
// "do_cav_vott_adjustment" less than 1 in a household with automated cars.
float _Value_of_Travel_Time_Adjustment(Vehicle_Type_Keys mode, float time, const Activity_Plan& plan,
                                       const Activity_Location& origin, const Activity_Location& destination);

// Whether one of the household's cars drives itself.
bool has_self_driving_car(const Household& household);

}  // namespace velmora
