#include "activity_simulator/mover/Hailed_Ride.h"

#include <algorithm>
#include <span>
#include <utility>

#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/mover/Parking_Legs.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "tnc_operator/TNC_Operator_Chooser.h"
#include "tnc_operator/TNC_Request.h"
#include "traffic_simulator/Link.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {
namespace {

// The roads that follow the plan's current link.
std::span<const Trajectory_Unit> roads_ahead(const Movement_Plan& plan) {
  const auto rest = std::span(plan.trajectory_container).subspan(plan.current_trajectory_index + 1);
  return {rest.begin(), std::ranges::find_if(rest, [](const auto& unit) { return !unit.link->is_road(); })};
}

Owned<TNC_Request> request_for_trip(Journey& journey) {
  const Movement_Plan& plan = journey.plan();
  auto request =
      Make_Owned<TNC_Request>(Place::at(*plan.origin_location), Place::at(*plan.destination_location), &journey);
  request->_request_time = plan.planning_time;
  request->_estimated_od_travel_time = plan.routed_travel_time;
  return request;
}

Owned<TNC_Request> request_for_leg(Journey& journey) {
  const Movement_Plan& plan = journey.plan();
  const auto roads = roads_ahead(plan);
  auto request = Make_Owned<TNC_Request>(Place::on(*roads.front().link), Place::on(*roads.back().link), &journey);
  request->_service_mode = plan.mode();
  request->_origin_zone = roads.front().link->zone_index;
  request->_destination_zone = roads.back().link->zone_index;

  const Trajectory_Unit* const after = plan.get_nth_unit(std::ssize(roads) + 1);
  const float planned_end = after ? after->multimodal->est.start_time
                                  : roads.back().multimodal->est.start_time + roads.back().link->link_fftt;
  request->_estimated_od_travel_time = std::max(planned_end - now(), 0.0f);
  return request;
}

void choose_operator(TNC_Request& request) {
  if (TNC_Operator_Chooser* const chooser = MasterType_IntegratedModel::tnc_operators)
    chooser->_Choose_Operator(request, TNC_Operator_Delivery_Types::person);
}

void log_leg_without_operator(const Movement_Plan& plan) {
  Log::info("==== Start Issue ====");
  Log::infoStream() << "Current Pos in Traj: " << plan.current_trajectory_index;
  for (std::int64_t i = 0; i < std::ssize(plan.trajectory_container); ++i) {
    const Link& link = *plan.trajectory_container[i].link;
    if (i == plan.current_trajectory_index + 1) Log::info("\t == Following traj not traversed ==");
    Log::infoStream() << "Pos: " << i << "\t Link DBID: " << link.dbid
                      << "\t link type: " << static_cast<int>(link.link_type);
  }
  Log::info("==== End Issue ====");
}

Artificial_Trip artificial_trip(Ride_End end) {
  if (end == Ride_End::removed_by_congestion) return Artificial_Trip::removed_by_congestion;
  return end == Ride_End::cut_short ? Artificial_Trip::stuck_on_link : Artificial_Trip::no;
}

// Puts the links that were driven in place of the roads that were planned. A taxi's passenger stands on the last then.
void take_over_path(Movement_Plan& plan, const std::vector<Trajectory_Unit>& path, bool is_leg) {
  Movement_Plan ride;
  ride.mode(Vehicle_Type_Keys::TAXI);
  ride.trajectory_container = path;
  if (is_leg) ride._upgrade_trajectory_to_mm();
  std::span<const Trajectory_Unit> units = ride.trajectory_container;
  if (!units.empty() && units.front().link == plan._current_link()) units = units.subspan(1);

  const int first = static_cast<int>(plan.current_trajectory_index) + 1;
  plan._clear_trajectory(first, first + static_cast<int>(roads_ahead(plan).size()));
  plan._copy_trajectory(first, static_cast<int>(units.size()), units);
  plan.join_units();
  if (!is_leg) plan.current_trajectory_index += std::ssize(units);
}

}  // namespace

void Hailed_Ride::_schedule_person_movements_using_TNC() {
  Owned<TNC_Request> request = request_for_trip(journey_);
  choose_operator(*request);
  if (!request->_operator) {
    Log::error("An operator should be chosen, or it won't get this into scheduling a TNC trip");
    THROW_FATAL_ERROR("TNC Operator Chooser error likely.");
  }
  journey_.person()._mover._is_moving = false;
  wait_for_ride(std::move(request));
}

bool Hailed_Ride::hail_for_leg() {
  Owned<TNC_Request> request = request_for_leg(journey_);
  choose_operator(*request);
  if (!request->_operator) {
    log_leg_without_operator(journey_.plan());
    return false;
  }
  request->_operator->_bypass_tnc_and_ride ? journey_.multimodal()->bypass_hailed_car()
                                           : wait_for_ride(std::move(request));
  return true;
}

void Hailed_Ride::wait_for_ride(Owned<TNC_Request> request) {
  if (_tnc_request) THROW_FATAL_ERROR("Already have a TAXI request, why am I creating another one?");
  TNC_Operator& chosen = *request->_operator;
  _tnc_request = &chosen._assign_TNC(std::move(request));
}

void Hailed_Ride::be_refused() {
  _tnc_request = nullptr;
  journey_.plan().vehicle = nullptr;
  journey_.person()._mover._is_moving = true;
  Multimodal_Movement* const trip = journey_.multimodal();
  trip ? trip->miss_hailed_car() : journey_._Schedule_Artificial_Arrival_Event();
}

void Hailed_Ride::_person_boarded_tnc() {
  journey_.person()._mover._is_moving = true;
  if (Multimodal_Movement* const trip = journey_.multimodal())
    trip->board_hailed_car();
  else
    journey_.plan().departed_time = now();
}

float Hailed_Ride::_person_deboarded_tnc(const Drop_Off& drop_off) {
  _tnc_request = nullptr;
  if (const Artificial_Trip why = artificial_trip(drop_off.end); why != Artificial_Trip::no)
    journey_.mark_artificial(why);
  Movement_Plan& plan = journey_.plan();
  const bool is_leg = journey_.multimodal();
  if (is_leg) plan.trajectory_container[plan.current_trajectory_index].multimodal->exp.monetary_cost += drop_off.fare;
  take_over_path(plan, *drop_off.path, is_leg);
  plan.total_money += drop_off.fare;
  if (drop_off.end == Ride_End::stranded) {
    if (!is_leg) plan.valid_trajectory = false;  // what was driven doesn't lead to the destination
    journey_._Schedule_Artificial_Arrival_Event();
    return 0;
  }
  const float walk = drop_off.walk_from == drop_off.walk_to
                         ? 0
                         : _Get_Walking_Trajectory_and_TTime(plan, *drop_off.walk_from, *drop_off.walk_to,
                                                             {.side = Walking_Leg::egress});
  journey_.go_on_at(now() + walk, sub_iteration::end_of_hailed_ride);
  return walk;
}

void Hailed_Ride::_person_arrived_after_tnc() {
  Multimodal_Movement* const trip = journey_.multimodal();
  trip ? trip->leave_hailed_car() : journey_.end();
}

}  // namespace velmora
