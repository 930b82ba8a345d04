// Pickups and drop-offs.
#include <algorithm>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/World.h"
#include "micromobility_operations/Micromobility_Vehicle.h"
#include "tnc_operator/TNC_Operator_Chooser.h"
#include "tnc_operator/TNC_Request.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traveler_simulator/Movement_Plan.h"

namespace Vehicle_Components::Implementations {
namespace {

auto& statistics() { return MasterType_IntegratedModel::tnc_operators->_zone_statistics; }

float miles_of(const std::vector<Trajectory_Unit>& path) {
  float meters = 0;
  for (const Trajectory_Unit& unit : path) meters += unit.link->length;
  return meters_to_miles(meters);
}

void let_off(TNC_Request& request, const std::vector<Trajectory_Unit>& path, bool was_cut_short) {
  Drop_Off drop_off = {.fare = request._fare, .path = &path, .was_cut_short = was_cut_short};
  if (request._egress_walk) {
    drop_off.walk_from = request._adjusted_destination_link;
    drop_off.walk_to = request._destination_link;
  }
  request._egress_walk_duration = request._person->alighted(drop_off);
  if (drop_off.walk_from != drop_off.walk_to)
    statistics().egress_walks.add(request._destination_zone, __thread_id, request._egress_walk_duration);
}

// If the car has stopped on a link without a location, the e-scooter goes back to where it was fetched.
void put_down(Micromobility_Vehicle& escooter, Activity_Location* location) {
  if (location) escooter._location = location;
  escooter.put_back();
}

}  // namespace

// The event of a stop comes twice: to set out for it, and when the time at the curb is over.
void TNC_Vehicle::serve_stop() {
  if (progress_ == Progress::needs_no_drive) {
    tnc_unload_callback();
  } else if (progress_ == Progress::dwelling_at_stop) {
    finish_stop();
    _tnc_complete_trip();
  } else if (!drive_off()) {
    give_up_route();
  }
}

void TNC_Vehicle::give_up_route() {
  const Movement_Plan& plan = *tour_.last().plan;
  const bool is_pickup = stops_.next().is_pickup;
  const auto id_of = [](const Activity_Location* location) { return location ? location->_uuid : -1; };
  Log::errorStream() << (is_pickup ? "Could" : "could") << " not find a route from location uuid "
                     << id_of(plan.origin_location) << " origin_link uuid " << plan.origin_link->uuid
                     << " destination location : " << id_of(plan.destination_location)
                     << " destination link: " << plan.destination_link->uuid;
  if (!is_pickup) THROW_FATAL_ERROR("Something is wrong");
  cancel_pickup(*stops_.next()._request);
}

void TNC_Vehicle::dwell() {
  progress_ = Progress::dwelling_at_stop;
  const TNC_Request& request = *stops_.next()._request;
  if (!stops_.next().is_pickup) return go_on_after(request._added_time_for_dropoff, sub_iteration::tnc_dropoff);

  const float until_ready = request._accumulate_distance
                                ? request._request_time + request._prep_duration - now()
                                : request._reserve_time + request._access_walk_duration - now();
  const float at_curb = request._accumulate_distance ? TNC_Request::usual_time_at_curb : request._added_time_for_pickup;
  go_on_after(std::max(at_curb, until_ready), sub_iteration::tnc_pickup);
}

void TNC_Vehicle::finish_stop() {
  tour_.last().record.person = stops_.next()._request->_person_record;
  close_leg();
  stops_.next().is_pickup ? _finish_pickup() : _finish_dropoff();
}

void TNC_Vehicle::_finish_pickup() {
  TNC_Request& request = *stops_.next_entry()._request;
  if (request._accumulate_distance) request._added_time_for_pickup = TNC_Request::usual_time_at_curb;
  // The difference is negative in the last seconds of a run, when the time at the curb is skipped.
  const float wait = std::max(now() - request._reserve_time - request._added_time_for_pickup, 0.0f);
  const int zone = _operator._fleet_map.zone_of(_fleet_index);
  statistics().waits.add(zone, __thread_id, wait);
  _operator._zone_waits.add(zone, __thread_id, wait);

  request._pickup_time = now();
  ++counts_._num_pickups;
  stops_.board(tour_.size());
  if (request._person) request._person->boarded(Place_On_Board::hailed_car);
}

void TNC_Vehicle::_finish_dropoff() {
  const std::size_t first_leg = stops_.next_entry()._plan_index_at_pickup;
  const Owned<TNC_Request> request = stops_.remove(*stops_.next()._request);
  const bool is_passenger = request->_passenger_id >= 0;
  const std::vector<Trajectory_Unit> path = tour_._stitch_movement_plans(is_passenger ? first_leg : 0);
  if (is_passenger || request->_accumulate_distance) request->_distance = miles_of(path);
  request->_dropoff_time = now();
  ++counts_._num_dropoffs;
  _store_revenue_earned(*request);

  const bool was_cut_short = artificial_trip == velmora::Artificial_Trip::stuck_on_link ||
                             artificial_trip == velmora::Artificial_Trip::stuck_at_origin;
  if (request->_person) let_off(*request, path, was_cut_short);
  if (request->_escooter) put_down(*request->_escooter, request->_adjusted_destination_location);
  request->_create_tnc_request_record();
}

void TNC_Vehicle::_store_revenue_earned(TNC_Request& request) {
  request._fare = _operator._strategies.fare->_get_fare(
      request, request._service_type, request._dropoff_time - request._pickup_time, request._distance);
  tour_.last().record.fare = request._fare;
  if (_driver_settings) add_fare(_revenue_by_zone, request._origin_zone, request._fare);
  the_network()._zones_by_index[request._origin_zone]->_update_TNC_fare(request._fare);
}

}  // namespace Vehicle_Components::Implementations
