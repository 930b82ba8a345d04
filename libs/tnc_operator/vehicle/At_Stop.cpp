// Pickups and drop-offs.
#include <algorithm>

#include "core/Clock.h"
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

// Whole links count, the first and the last too.
float miles_of(const std::vector<Trajectory_Unit>& path) {
  float meters = 0;
  for (const Trajectory_Unit& unit : path) meters += unit.link->length;
  return meters_to_miles(meters);
}

// Hands the rider over with the fare, so the bill must come first. The walk is filled in only if
// the car got to the designated stop; a ride cut short has none. The person answers with the
// duration of the walk, which has to be on the request before its record is written.
void let_off(TNC_Request& request, const std::vector<Trajectory_Unit>& path, Ride_End end) {
  Drop_Off drop_off = {.end = end, .fare = request._fare, .path = &path};
  if (request._egress_walk && end != Ride_End::cut_short) {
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

// Another car may find the way to a pickup. For a rider on board, the destination itself takes the place of a
// designated stop; if no road leads there either, the ride is over.
void TNC_Vehicle::give_up_route() {
  // The leg that failed is still the last of the tour. It is logged before one of the three ways
  // out drops or closes it.
  const Movement_Plan& plan = *tour_.last().plan;
  const bool is_pickup = stops_.next().is_pickup;
  const auto id_of = [](const Activity_Location* location) { return location ? location->_uuid : -1; };
  Log::errorStream() << (is_pickup ? "Could" : "could") << " not find a route from location uuid "
                     << id_of(plan.origin_location) << " origin_link uuid " << plan.origin_link->uuid
                     << " destination location : " << id_of(plan.destination_location)
                     << " destination link: " << plan.destination_link->uuid;
  TNC_Request& request = *stops_.next_entry()._request;
  if (is_pickup)
    cancel_pickup(request);
  else if (request._egress_walk)
    go_to_the_door(request);
  else
    end_ride_here(request);
}

// The request leaves the stops and goes back to the operator with its ownership. The leg that was
// not driven is dropped, and the trip is completed without finish_stop(), so nothing counts as a
// pickup.
void TNC_Vehicle::cancel_pickup(const TNC_Request& request) {
  _operator.match_again(stops_.remove(request));
  _tnc_status = Status::CANCELLED;
  _replan_shared_route = true;
  tour_.drop_last();
  progress_ = Progress::ended;
  _tnc_complete_trip();
}

void TNC_Vehicle::go_to_the_door(TNC_Request& request) {
  request._to_the_door = true;
  // With this off, a second failure leads to end_ride_here() instead of back here, and let_off()
  // adds no walk.
  request._egress_walk = false;
  request._adjusted_destination_location = request._destination_location;
  request._adjusted_destination_link = request._destination_link;
  tour_.drop_last();
  progress_ = Progress::ended;
  _decide_pickup_or_dropoff_next();
}

// The present place becomes the destination, so an e-scooter on board is put down here. The stop
// is finished at once, without time at the curb.
void TNC_Vehicle::end_ride_here(TNC_Request& request) {
  request._adjusted_destination_location = current_.location;
  request._adjusted_destination_link = current_.link;
  tour_.last().end_undriven_at(current_);
  artificial_trip = velmora::Artificial_Trip::not_simulated;
  finish_stop();
  _tnc_complete_trip();
}

void TNC_Vehicle::dwell() {
  progress_ = Progress::dwelling_at_stop;
  const TNC_Request& request = *stops_.next()._request;
  if (!stops_.next().is_pickup) return go_on_after(request._added_time_for_dropoff, sub_iteration::tnc_dropoff);

  // The car waits for whichever takes longer, the time at the curb or the party's arrival. With a
  // reserve time of 1000, a walk of 120 and 30 seconds at the curb, a car that comes at 1060 stays
  // 60 seconds, and one that comes at 1200 stays 30.
  const float until_ready = request._accumulate_distance
                                ? request._request_time + request._prep_duration - now()
                                : request._reserve_time + request._access_walk_duration - now();
  const float at_curb = request._accumulate_distance ? TNC_Request::usual_time_at_curb : request._added_time_for_pickup;
  go_on_after(std::max(at_curb, until_ready), sub_iteration::tnc_pickup);
}

void TNC_Vehicle::finish_stop() {
  // The request is read first, since a drop-off removes it from the stops.
  tour_.last().record.person = stops_.next()._request->_person_record;
  close_leg();
  stops_.next().is_pickup ? _finish_pickup() : _finish_dropoff();
}

void TNC_Vehicle::_finish_pickup() {
  TNC_Request& request = *stops_.next_entry()._request;
  // The same time that dwell() used, so that the wait below leaves out what was really spent at
  // the curb.
  if (request._accumulate_distance) request._added_time_for_pickup = TNC_Request::usual_time_at_curb;
  // The difference is negative in the last seconds of a run, when the time at the curb is skipped.
  const float wait = std::max(now() - request._reserve_time - request._added_time_for_pickup, 0.0f);
  const int zone = _operator._fleet_map.zone_of(_fleet_index);
  // By the zone of the car, once for all operators together and once for its own.
  statistics().waits.add(zone, __thread_id, wait);
  _operator._zone_waits.add(zone, __thread_id, wait);

  request._pickup_time = now();
  ++counts_._num_pickups;
  // The leg to the pickup is in the tour already, so its size is the index of the first leg with
  // the rider on board.
  stops_.board(tour_.size());
  if (request._person) request._person->boarded(Place_On_Board::hailed_car);
}

// The entry's first leg is read before the entry goes. From then on this method owns the request,
// which ends with it. Distance and drop-off time are set before the bill, the bill comes before
// the rider gets off, and the record is written last, when all of these are known.
void TNC_Vehicle::_finish_dropoff() {
  const std::size_t first_leg = stops_.next_entry()._plan_index_at_pickup;
  const Owned<TNC_Request> request = stops_.remove(*stops_.next()._request);
  // For a request without a person the path is that of the whole tour.
  const std::vector<Trajectory_Unit> path = tour_._stitch_movement_plans(request->_person ? first_leg : 0);
  if (request->_person || request->_accumulate_distance) request->_distance = miles_of(path);
  request->_dropoff_time = now();
  ++counts_._num_dropoffs;
  const Ride_End end = tour_.end_of_ride(first_leg);
  // A rider who is stranded without having moved pays nothing.
  const bool has_never_left = end == Ride_End::stranded && path.empty();
  if (!has_never_left) _store_revenue_earned(*request);

  if (request->_person) let_off(*request, path, end);
  if (request->_escooter) put_down(*request->_escooter, request->_adjusted_destination_location);
  request->_create_tnc_request_record();
}

void TNC_Vehicle::_store_revenue_earned(TNC_Request& request) {
  request._fare = _operator.bill(request);
  tour_.last().record.fare = request._fare;
  // Only a car with driver settings keeps its own takings by zone. They decide when its shift ends
  // and where it moves to.
  if (_driver_settings) add_fare(_revenue_by_zone, request._origin_zone, request._fare);
  the_network()._zones_by_index[request._origin_zone]->_update_TNC_fare(request._fare);
}

}  // namespace Vehicle_Components::Implementations
