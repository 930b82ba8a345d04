// What a person does before leaving: hears of events, takes a car, and has the trip routed.
#include <algorithm>

#include "activity_simulator/choice/Destination_Chooser.h"
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Clock.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/link/Link_Conditions.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/events/Event_Kinds.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {
namespace {

using Mode = Vehicle_Type_Keys;

// What an informed person knows of the road at the door; null for all others, and where nothing has happened.
const Link_Conditions* news_for(const Person& person) {
  const std::span<Link* const> roads = person._current_location->_origin_links();
  return person._pretrip_information && !roads.empty() ? roads.front()->traffic->conditions_if_any() : nullptr;
}

// A child is expected where it was to be brought, and a car at the station that was chosen for it.
bool is_tied_to_its_place(ACTIVITY_TYPES type) {
  using enum ACTIVITY_TYPES;
  return is_at_home(type) || is_work_or_school(type) || type == PICKUP_DROPOFF || type == EV_CHARGING;
}

// Moves an activity that may take place anywhere out of the bad weather.
void _Evaluate_Network_Event_sfinae(const Weather_Network_Event& weather, Activity_Plan& activity,
                                    Activity_Location* origin) {
  if (is_tied_to_its_place(activity._activity_type)) return;
  if (std::ranges::count(weather._affected_zones, activity.destination()->_zone) == 0) return;

  Activity_Location* const elsewhere =
      Destination_Chooser(activity._person).Choose_Destination(activity, weather._unaffected_locations(the_network()));
  if (!elsewhere || !Movement_Plan::end_links(*origin, *elsewhere, activity.mode())) return;
  const float travel_time = time_leaving_at(origin, elsewhere, activity.mode(), now());
  if (travel_time > end_of_plans()) return;
  activity.location(elsewhere);
  activity._Start_Time(now() + travel_time);
}

void warn_of(const Accident_Network_Event& accident, const Movement_Plan& plan) {
  const auto is_affected = [&](const Trajectory_Unit& unit) {
    return std::ranges::count(accident._affected_links, unit.link) > 0;
  };
  if (std::ranges::any_of(plan.trajectory_container, is_affected))
    Log::print("\nACCIDENT_ADVISORY: there is an accident along your route.");
}

bool stays_outside_the_region(const Movement_Plan& plan) {
  return plan.origin_location->_zone->is_external() && plan.destination_location->_zone->is_external() &&
         plan.mode() != Mode::PARK_AND_RIDE && plan.mode() != Mode::PARK_AND_RAIL;
}

}  // namespace

void Journey::_Do_Pretrip_Information_Acquisition() {
  if (const Link_Conditions* const news = news_for(person_))
    for (const Weather_Network_Event* weather : news->weathers())
      _Evaluate_Network_Event_sfinae(*weather, activity_, origin_);
  go_on_at(now(), sub_iteration::pretrip_routing);
}

// The day may have gone otherwise than planned: the person may be somewhere else, and the cars may be gone.
void Journey::settle_mode() {
  Own_Car& car = person_._mover._car;
  Own_Bicycle& bicycle = person_._mover._bicycle;
  const bool is_home = origin_ == person_.home();
  if (activity_.mode() == Mode::NO_MOVE && origin_ != activity_.destination())
    activity_.mode(Mode_Chooser(person_)._Choose_Mode(
        activity_, {.sov = car.is_near(*origin_) || is_home, .bike = bicycle.is_at_hand(person_, *origin_)}));
  if (activity_.mode() == Mode::BIKE && !bicycle.take(person_, *origin_)) activity_.mode(Mode::HOV);
  if (is_drive_to_transit(activity_.mode()) && !is_home) activity_.mode(Mode::BUS);
  if (is_home) hand_back_unused_car();
  if (!takes_own_car(activity_.mode())) return;
  if (!car.vehicle() && is_home) car.take(person_);
  if (!car.is_near(*origin_)) activity_.mode(Mode::HOV);
}

// At home only those keep a car who drive it now, or who wait there to take it to a charging station. One that was left
// elsewhere counts as brought home.
void Journey::hand_back_unused_car() {
  Own_Car& car = person_._mover._car;
  if (!car.vehicle()) return;
  const bool waits_to_charge = origin_ == activity_.destination() && car.is_to_charge();
  if (car.stands_at(*origin_) && (takes_own_car(activity_.mode()) || waits_to_charge)) return;
  car.unpark();
  car.hand_back(person_);
}

void Journey::_Do_Pretrip_Routing() {
  settle_mode();
  const Own_Car& car = person_._mover._car;
  activity_._trip = {.origin = origin_, .departure = std::max(activity_._trip.departure, now() + 1)};
  way_.emplace<std::monostate>();
  plan_ = activity_.make_movement_plan();
  Movement_Plan& plan = *plan_;
  plan.traveller = &person_._mover;
  if (!the_scenario().convergence_mode) plan.routing_weight_factor = person_._route_weight;
  if (takes_own_car(plan.mode()) || is_drive_from_transit(plan.mode())) plan.vehicle = car.vehicle();
  if (is_drive_from_transit(plan.mode())) {
    plan.parking_link = car._parking_link;
    plan.parking_walk_link = car._parking_walk_link;
  }
  if (stays_outside_the_region(plan)) plan.trip_type = Trip_Types::UNSIMULATED;

  if (!wants_route()) return go_on_at(plan.departed_time, sub_iteration::departure);
  plan.mode() == Mode::SOV ? way_.emplace<Drive>(*this).prepare() : wait_for_route();
}

// With "aggregate_routing", those who leave in the same minute are routed side by side, however few leave in a second.
void Journey::wait_for_route() {
  go_on_at(the_scenario().aggregate_routing ? now() + 1 : plan_->departed_time, sub_iteration::location_route);
}

bool Journey::wants_route() const {
  const Mode mode = plan_->mode();
  if (plan_->trip_type == Trip_Types::UNSIMULATED || !plan_->origin_link || !plan_->destination_link) return false;
  return !goes_nowhere() && !is_fail(mode) && !is_active(mode) && mode != Mode::HOV;
}

// A car is driven to a charging station, and fetched from a stop, also from the same place.
bool Journey::goes_nowhere() const {
  if (origin_ != activity_.destination() || is_drive_from_transit(plan_->mode())) return false;
  return plan_->mode() != Mode::SOV || activity_._activity_type != ACTIVITY_TYPES::EV_CHARGING;
}

void Journey::route() {
  Person_Planner::_Schedule_New_Routing(plan_->departed_time, *plan_);
  if (const Link_Conditions* const news = news_for(person_))
    for (const Accident_Network_Event* accident : news->accidents()) warn_of(*accident, *plan_);
  go_on_at(plan_->departed_time, sub_iteration::departure);
}

}  // namespace velmora
