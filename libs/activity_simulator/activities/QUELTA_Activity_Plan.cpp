/*
 * Decides the attributes of a plan stage by stage. The order keys are drawn first, and
 * _Set_Attribute_Planning_Times turns them into successive sub-iterations of one iteration. As
 * each stage comes due, the base class calls choose(), which writes the result into the plan or
 * ends the plan through refuse(). The start stage also fits a given start into the planning day
 * and, if the scenario asks for it, moves the route stage that was scheduled before.
 */
#include "activity_simulator/activities/QUELTA_Activity_Plan.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "activity_simulator/choice/Destination_Chooser.h"
#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/choice/Timing_Chooser.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Clock.h"
#include "core/Sub_Iterations.h"
#include "scenario_manager/Scenario.h"

namespace Activity_Components::Implementations {
namespace {

using Types::end_of_initial_planning;
using Types::end_of_planning_day;

// A trip is routed at least so many seconds before its activity starts.
constexpr float shortest_routing_lead = 3600;

}  // namespace

void QUELTA_Activity_Plan::_Set_Meta_Attributes() {
  const Drawn_Attributes drawn = draw_attributes(_person._static_properties, _activity_type, _person._random_engine);
  _meta_attributes = drawn.meta_attributes;
  _horizons = drawn.horizons;
}

void QUELTA_Activity_Plan::_Set_Attribute_Planning_Times(std::uint32_t step) {
  using Keyed_Stage = std::pair<Stage, int>;
  std::array<Keyed_Stage, 5> order = {{{Stage::start_time, -1},
                                       {Stage::duration, _horizons._duration_order_key},
                                       {Stage::location, _horizons._location_order_key},
                                       {Stage::mode, _horizons._mode_order_key},
                                       {Stage::involved_persons, _horizons._involved_persons_order_key}}};
  // The -1 puts the start ahead of every key, and equal keys keep the order listed above. Keys of
  // 2 for duration, 1 for location, 1 for mode and 0 for involved persons give start, involved
  // persons, location, mode, duration.
  std::ranges::stable_sort(order, {}, &Keyed_Stage::second);

  // At the earliest the next iteration, even if `step` is already over.
  const std::uint32_t iteration = std::max(step, iteration_after(1));
  std::uint32_t sub_iteration = sub_iteration::first_activity_attribute;
  for (const auto& [stage, key] : order) _planning_times.schedule(stage, Revision::raw(iteration, sub_iteration++));
  _planning_times.schedule(Stage::route, Revision::raw(iteration, sub_iteration::activity_route));
  _planning_times.mark_done(Stage::duration);  // it is chosen with the start
}

// The stage is marked done before this call, so it doesn't run again if the plan is refused here.
void QUELTA_Activity_Plan::choose(Stage stage) {
  if (stage == Stage::location) choose_location();
  if (stage == Stage::mode) choose_mode();
  if (stage == Stage::start_time) _Start_Time_Planning_Event_Handler();
}

void QUELTA_Activity_Plan::choose_location() {
  location(Destination_Chooser(_person).Choose_Destination(*this));
  if (!location()) refuse(PLANNING_STATUS::NO_DESTINATION);
}

void QUELTA_Activity_Plan::choose_mode() {
  const Vehicle_Type_Keys chosen = Mode_Chooser(_person)._Choose_Mode(*this);
  if (chosen == Vehicle_Type_Keys::FAIL_MODE)
    refuse(PLANNING_STATUS::NO_MODE);
  else
    mode(chosen);
}

void QUELTA_Activity_Plan::_Start_Time_Planning_Event_Handler() {
  if (!_start_is_given || !_duration_is_given) {
    const auto [start, duration] = Timing_Chooser(_person).Timing_Choice(*this);
    const float earliest = now() + _person._planner._planning_lead;
    // Only what isn't given is taken from the choice. A start of 900 with an earliest of 1000.6
    // becomes 1000.
    if (!_start_is_given) _Start_Time(std::trunc(std::max(start, earliest)));
    if (!_duration_is_given) _Duration(std::max(shortest_duration(), duration));
  }
  if (_start_is_given) {
    const PLANNING_STATUS status = fit_into_planning_day();
    if (status != PLANNING_STATUS::SCHEDULED) return refuse(status);
  }
  if (the_scenario().do_planner_routing) plan_route_shortly_before_departure();
}

// A start below 0 is moved to the earliest arrival. A plan from -600 to 1200 with a least duration
// of 600 and an arrival at 1000 gets max(200, 600) = 600 seconds; with an end below 600 it would
// be refused. The end is checked after that, so a moved plan is cut to the day as well.
PLANNING_STATUS QUELTA_Activity_Plan::fit_into_planning_day() {
  const Timing meant = timing();
  if (meant.start >= end_of_planning_day) return PLANNING_STATUS::AFTER_PLANNING_DAY;
  if (meant.start < 0) {
    const float least = least_duration();
    if (meant.end() < least) return PLANNING_STATUS::OVER_AT_START;
    const float start = earliest_arrival();
    become_part({.start = start, .duration = std::max(meant.end() - start, least)});
  }
  if (end_time() > end_of_planning_day) become_part({start_time(), end_of_planning_day - start_time()});
  return PLANNING_STATUS::SCHEDULED;
}

// Of somebody who leaves home as soon as the first plans are made. Where no way leads, the route stage says so.
float QUELTA_Activity_Plan::earliest_arrival() const {
  const float trip = time_leaving_at(_person.home(), destination(), mode(), end_of_initial_planning);
  return end_of_initial_planning + (trip < end_of_planning_day ? trip : 0);
}

// The lead is twice the drive from home, but at least an hour. A start at 36000 with a drive of
// 2410 gives 36000 - 4820 = 31180, which aggregate routing rounds down to the full minute, 31140.
void QUELTA_Activity_Plan::plan_route_shortly_before_departure() {
  const float drive = time_arriving_at(_person.home(), destination(), Vehicle_Type_Keys::SOV, start_time());
  // If no road leads there, the drive takes endlessly long, and the route stage comes at once.
  float time = std::max(start_time() - std::max(shortest_routing_lead, 2 * drive), 0.0f);
  if (the_scenario().aggregate_routing) time = 60 * std::floor(time / 60);

  // Only the iteration changes. The route stage must be due already, as its sub-iteration is taken
  // over from there.
  Revision revision = _planning_times.revision(Stage::route);
  revision.iteration = earliest_iteration_at(time);
  _planning_times.schedule(Stage::route, revision);
}

}  // namespace Activity_Components::Implementations
