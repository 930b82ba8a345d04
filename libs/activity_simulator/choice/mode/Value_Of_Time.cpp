/*
 * Prices travel time in two ways. One divides a mode's drawn time coefficient by a cost
 * coefficient, such as cost_coefficient() scales to an income, and gives dollars an hour. The
 * other finds how much less time weighs in a household with automated cars: it reads the level of
 * the cars, compares the skims at the trip's hour with those at one in the morning, and turns the
 * result into a factor. Nothing is kept between calls.
 */
#include "activity_simulator/choice/mode/Value_Of_Time.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/persons/Person.h"
#include "core/Fatal_Error.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/skims/Network_Skimmer.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;
using Drawn = Drawn_Mode_Parameters;

constexpr float lowest_income = 1000;
constexpr float lowest_value_of_time = 5;
constexpr float highest_value_of_time = 150;

// value_of_time() looks a mode up here; the label only names it in fatal messages. Modes may share
// a coefficient, as TAXI and TNC_AND_RIDE do.
constexpr struct Time_Coefficient {
  Vehicle_Type_Keys mode;
  const char* label;
  float Drawn::*member;
} time_coefficients[] = {
    {SOV, "SOV", &Drawn::_b_IVTT_Auto},
    {household_ride, "HH_HOV", &Drawn::_b_IVTT_GetRide},
    {HOV, "HOV", &Drawn::_b_IVTT_GetRide},
    {BIKE, "BICYCLE", &Drawn::_b_IVTT_Bike},
    {WALK, "WALK", &Drawn::_b_IVTT_Walk},
    {TAXI, "TAXI", &Drawn::_b_IVTT_Taxi},
    {TNC_AND_RIDE, "TNC_AND_RIDE", &Drawn::_b_IVTT_Taxi},
    {BUS, "BUS", &Drawn::_b_IVTT_PT},
    {PARK_AND_RIDE, "PARK_AND_RIDE", &Drawn::_b_IVTT_PT},
    {RIDE_AND_UNPARK, "PARK_AND_RIDE", &Drawn::_b_IVTT_PT},
    {RAIL, "RAIL", &Drawn::_b_IVTT_Rail},
    {KISS_AND_RIDE, "KISS_AND_RIDE", &Drawn::_b_IVTT_Rail},
    {RIDE_AND_REKISS, "KISS_AND_RIDE", &Drawn::_b_IVTT_Rail},
    {PARK_AND_RAIL, "PARK_AND_RAIL", &Drawn::_b_IVTT_Rail},
    {KISS_AND_RAIL, "PARK_AND_RAIL", &Drawn::_b_IVTT_Rail},
    {RAIL_AND_UNPARK, "PARK_AND_RAIL", &Drawn::_b_IVTT_Rail},
    {RAIL_AND_REKISS, "PARK_AND_RAIL", &Drawn::_b_IVTT_Rail},
};

constexpr int partly_automated = 1;
constexpr int fully_automated = 2;
constexpr float free_flow_time_of_day = 1 * seconds_per_hour;
constexpr float highest_uncongested_index = 1.5;

// What partial automation takes off the time of a trip that is all highway.
constexpr float relief_if_mandatory = 0.55f;
constexpr float relief_otherwise = 0.1f;

// By whether the trip is cautious, congested and flexible.
constexpr float full_automation_factors[2][2][2] = {{{0.7f, 0.5f}, {0.5f, 0.35f}}, {{0.9f, 0.7f}, {0.7f, 0.5f}}};

// Partial automation counts where the list of cars has it before the first car that drives itself.
Automation automation_of(const Household& household) {
  bool partial = household._static_properties.partial_automation_indicator;
  bool full = household._static_properties.full_automation_indicator;
  for (const Vehicle* car : household._vehicles) {
    const int level = car->characteristics().automation_level;
    partial = partial || level == partly_automated;
    full = full || level == fully_automated;
    // The order of the cars matters: levels 1, 2 give partial, but 2, 1 give full, unless the
    // household's own indicator says partial.
    if (level == fully_automated) break;
  }
  if (partial) return Automation::partial;
  return full ? Automation::full : Automation::none;
}

void describe_roads(const Activity_Location& origin, const Activity_Location& destination, float time,
                    Automated_Trip& trip) {
  const Network& network = the_network();
  const LOS_Value now = network._skimming_faculty->_Get_LOS(&origin, &destination, time);
  const float night = first_time_at(the_scenario(), free_flow_time_of_day);
  const float free_flow = network._skimming_faculty->_Get_LOS(&origin, &destination, night)._auto_ttime;
  // Without a free-flow time there is nothing to divide by. The trip then keeps its defaults, a
  // highway share of 0 and a congestion index of 1.
  if (free_flow <= 0) return;

  trip.congestion_index = now._auto_ttime / free_flow;
  // The free-flow speed in miles an hour: 10 miles in 12 minutes are 50. With arterials at 35 and
  // highways at 65 that gives a highway share of 15 / 30 = 0.5, for which partial automation on a
  // mandatory trip yields 1 - 0.55 * 0.5 = 0.725.
  const float speed = now._auto_distance / (free_flow / seconds_per_hour);
  const float arterial = network._average_arterial_free_flow_speed_mph;
  const float range = network._average_highway_free_flow_speed_mph - arterial;
  if (speed > arterial && range > 0) trip.highway_share = std::min(1.0f, (speed - arterial) / range);
}

}  // namespace

float cost_coefficient(ACTIVITY_TYPES type, float income, const Mode_Coefficients& coefficients) {
  const float cost = is_mandatory(type) ? coefficients._b_Monetary_Cost_Mandatory : coefficients._b_Monetary_Cost;
  // The higher the income, the less a dollar weighs: a coefficient of -1 becomes -0.145 at 1000
  // and -0.092 at 50000. Lower incomes, and NaN, count as 1000, which keeps the logarithm well
  // away from 0.
  return cost / std::log(income > lowest_income ? income : lowest_income);
}

// How to mend a value of time that isn't one.
constexpr const char* needed_signs =
    ". In \"mode_choice_model_file\", b_Monetary_Cost and b_Monetary_Cost_Mandatory have to be below 0, and no "
    "b_IVTT_... above.";

std::optional<float> value_of_time(Vehicle_Type_Keys mode, float cost, const Drawn_Mode_Parameters& drawn) {
  const auto* const row = std::ranges::find(time_coefficients, mode, &Time_Coefficient::mode);
  if (row == std::end(time_coefficients)) return std::nullopt;

  const double time = drawn.*row->member;
  const auto division = [&] { return std::to_string(time) + '/' + std::to_string(cost); };
  if ((time < 0 && cost > 0) || (cost < 0 && time > 0))
    THROW_FATAL_ERROR("For " << row->label << " a negative VOT was detected from the division of " << division()
                             << needed_signs);
  if (cost == 0)
    THROW_FATAL_ERROR("For " << row->label << " a division by zero was detected in the VOT calculation"
                             << needed_signs);
  // Time is by the minute and cost by the dollar: -0.03 * 60 / -0.15 is 12 dollars an hour. A time
  // coefficient of 0 ends at the floor of 5.
  const auto value = static_cast<float>(time * minutes_per_hour / cost);
  // Has to come before the clamp, which would let NaN through.
  if (std::isnan(value))
    THROW_FATAL_ERROR("For " << row->label << " the VOT was NaN - from the division of " << division());
  return std::clamp(value, lowest_value_of_time, highest_value_of_time);
}

double transfer_minutes(float transfers) {
  // With a penalty of 300 seconds, one, two and three transfers are worth 5, 15 and 35 minutes,
  // and none is worth 0.
  return (std::exp2(double{transfers}) - 1) * the_routing_parameters().transferPenalty / seconds_per_minute;
}

float automation_factor(const Automated_Trip& trip) {
  if (trip.automation == Automation::none) return 1;
  if (trip.automation == Automation::partial)
    return 1 - (trip.mandatory ? relief_if_mandatory : relief_otherwise) * trip.highway_share;
  // The conditions serve as indices. At a congestion index of 1.6, a trip neither cautious nor
  // flexible reads [0][1][0], 0.5; a cautious one reads 0.7. Exactly 1.5 isn't congested yet.
  return full_automation_factors[trip.cautious][trip.congestion_index > highest_uncongested_index][trip.flexible];
}

float _Value_of_Travel_Time_Adjustment(Vehicle_Type_Keys mode, float time, const Activity_Plan& plan,
                                       const Activity_Location& origin, const Activity_Location& destination) {
  const Scenario& scenario = the_scenario();
  // Stands first, so that these modes get their factor whether or not the adjustment for
  // automation is switched on.
  if (is_multimodal(mode)) return scenario.non_car_propensity;
  if (mode == TAXI || !scenario.do_cav_vott_adjustment) return 1;

  Automated_Trip trip = {.automation = automation_of(plan._person._household),
                         .mandatory = is_mandatory(plan._activity_type),
                         .flexible = plan._meta_attributes[2] != 0,
                         .cautious = scenario.cav_vott_adjustment == 0};
  // Without automation the factor is 1 whatever the roads, so the two looks at the skims are
  // spared.
  if (trip.automation != Automation::none) describe_roads(origin, destination, time, trip);
  return automation_factor(trip);
}

// Goes by the cars alone: unlike automation_of(), it ignores the household's indicators.
bool has_self_driving_car(const Household& household) {
  return std::ranges::any_of(household._vehicles, [](const Vehicle* car) {
    return car->characteristics().automation_level == fully_automated;
  });
}

}  // namespace velmora
