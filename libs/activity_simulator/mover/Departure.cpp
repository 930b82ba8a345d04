// How a trip sets out, and what becomes of one that can't.
#include <algorithm>
#include <utility>

#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Visits_Home.h"
#include "core/Clock.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {
namespace {

using Mode = Vehicle_Type_Keys;

// What is left to choose from when routing has failed in one way.
constexpr std::pair<Mode, Allowed_Modes> second_choices[] = {
    {Mode::FAIL_ROUTE_ACTIVE, {}},
    {Mode::FAIL_ROUTE_WALK_AND_TRANSIT, {.transit = false, .tnc_and_ride = false}},
    {Mode::FAIL_ROUTE_DRIVE_TO_TRANSIT, {.park_and_ride = false}},
    {Mode::FAIL_ROUTE_TNC_AND_TRANSIT, {.transit = false, .park_and_ride = false, .tnc_and_ride = false}},
    {Mode::FAIL_ROUTE_TNC, {.taxi = false, .tnc_and_ride = false}},
};

// Each choice leaves out only the mode that failed last, so two without a route could take turns all day.
constexpr int most_replannings = 5;

}  // namespace

void Journey::depart() {
  Person_Mover& mover = person_._mover;
  const Mode mode = plan_->mode();
  stage_ = Stage::under_way;
  mover._is_moving = true;
  // Whoever fetches the car from a station goes on as if it had been along since home.
  const bool fetches_car = mode == Mode::SOV && is_drive_to_transit(mover.leave_home_mode());
  const bool leaves_home = origin_ == person_.home() || fetches_car;
  mover._leave_home_mode = leaves_home ? mode : mode_of_tour(mover.leave_home_mode(), mode);

  if (plan_->trip_type == Trip_Types::UNSIMULATED || goes_nowhere())
    _Schedule_Artificial_Arrival_Event();
  else if (the_scenario().multimodal_routing && (is_multimodal(mode) || is_fail(mode)))
    _Do_Multimodal_Movement();
  else
    _Do_Movement();
}

void Journey::_Do_Movement() {
  const Movement_Plan& plan = *plan_;
  if (plan.mode() == Mode::TAXI && plan.origin_link != plan.destination_link && the_scenario().use_tnc_system)
    return hailed_ride_._schedule_person_movements_using_TNC();
  if (plan.mode() != Mode::SOV) return _Schedule_Artificial_Arrival_Event();
  if (!plan.valid_trajectory) {
    Log::warnStream()
        << "invalid movement trajectory specified.  Trip advanced to end-point without simulation. Person "
        << person_._id << " finds no road from location " << origin_->_uuid << " to " << activity_.destination()->_uuid
        << '.';
    return _Schedule_Artificial_Arrival_Event();
  }
  drive().set_out();
}

void Journey::_Do_Multimodal_Movement() {
  const Movement_Plan& plan = *plan_;
  const Mode mode = plan.mode();
  const bool stays_on_its_link = plan.origin_link == plan.destination_link && !is_drive_from_transit(mode);
  if (stays_on_its_link || is_active(mode)) return _Schedule_Artificial_Arrival_Event();
  if (mode == Mode::MICROM_NODOCK)
    return way_.emplace<Escooter_Ride>(*this)._schedule_person_movements_using_micromobility();
  if (!plan.valid_trajectory) return recover_from_failed_route();
  plan._validate_multimodal_trajectory();
  way_.emplace<Multimodal_Movement>(*this)._schedule_person_movements_in_multimodal_network();
}

void Journey::recover_from_failed_route() {
  const auto* const choice = std::ranges::find(second_choices, plan_->mode(), &std::pair<Mode, Allowed_Modes>::first);
  if (choice != std::end(second_choices) && times_replanned_++ < most_replannings)
    _Replan_Movement(choice->second);
  else
    _Schedule_Artificial_Arrival_Event();
}

void Journey::_Replan_Movement(Allowed_Modes allowed) {
  Own_Car& car = person_._mover._car;
  const bool one_is_free = Own_Car::is_one_free(person_._household);
  allowed.sov = car.is_near(*origin_) || (one_is_free && origin_ == person_.home());
  allowed.park_and_ride = allowed.park_and_ride && allowed.sov;
  allowed.bike = person_._mover._bicycle.is_at_hand(person_, *origin_);

  const Mode mode =
      car._current_parking && allowed.sov ? Mode::SOV : Mode_Chooser(person_)._Choose_Mode(activity_, allowed);
  const bool drives = mode == Mode::SOV || mode == Mode::PARK_AND_RIDE || mode == Mode::PARK_AND_RAIL;
  // A person who has a car already, while another of the household stands free, rides along instead.
  start_over(drives && car.vehicle() && one_is_free ? Mode::HOV : mode);
}

void Journey::start_over(Mode mode) {
  stage_ = Stage::preparing;
  person_._mover._is_moving = false;
  activity_.mode(mode);
  go_on_at(now() + 1, sub_iteration::pretrip_routing);
}

}  // namespace velmora
