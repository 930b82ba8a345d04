/*
 * Sets up ride-hailing operators with their cars, depots and stops, and carries each request from
 * its fare quote to matching or refusal. Ownership of a request moves along: `_assign_TNC` passes
 * it to the worker, and `match_again` passes it on to the worker or to `refuse`, which ends it.
 * Cars, depots and stops are added without a lock, so that belongs before the run. During the run
 * `_lock` covers the count of requests by zone alone. At the end, `end_ride_hailing` has each
 * operator close what is still open.
 */
#include "tnc_operator/TNC_Operator.h"

#include <cmath>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/World.h"
#include "micromobility_operations/Micromobility_Vehicle.h"
#include "scenario_manager/Scenario.h"
#include "tnc_operator/TNC_Operator_Chooser.h"
#include "tnc_operator/TNC_Request.h"
#include "tnc_operator/dispatch/TNC_Strategy_Worker.h"
#include "tnc_operator/strategies/Plain_Strategies.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/charging/Charging_Network.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"

namespace velmora {
namespace {

using Model = MasterType_IntegratedModel;

void enlist(TNC_Operator& added, TNC_Operator_Delivery_Types type) {
  Network& network = the_network();
  network._tnc_operators_container.push_back(&added);
  // A mixed operator passes all three tests below and so ends up on four lists; one for persons is
  // on two, the general list and its own.
  const auto carries = [type](auto goods) { return type == goods || type == TNC_Operator_Delivery_Types::mixed; };
  if (carries(TNC_Operator_Delivery_Types::person)) network._person_tnc_operators.push_back(&added);
  if (carries(TNC_Operator_Delivery_Types::meals_and_grocery))
    network._meals_and_grocery_tnc_operators.push_back(&added);
  if (carries(TNC_Operator_Delivery_Types::relocator)) network._relocator_tnc_operators.push_back(&added);
}

}  // namespace
}  // namespace velmora

namespace TNC_Operator_Components::Implementations {

// The check comes first, so a world that can't run is left without a new chooser or operator. The
// constructor sizes its tables by the zones and threads, so the region must be loaded by now.
TNC_Operator& TNC_Operator::add(std::string name, TNC_Operator_Delivery_Types delivery_type,
                                Idle_Structure idle_structure) {
  if (!world_can_run()) THROW_FATAL_ERROR("The ride-hailing operator " << name << " needs a world with workers.");
  // The chooser's constructor sets this pointer, so the second operator finds it set and makes no
  // other.
  if (!Model::tnc_operators) the_network().make<TNC_Operator_Chooser>();
  TNC_Operator& added = *the_network().make<TNC_Operator>(std::move(name), idle_structure);
  enlist(added, delivery_type);
  return added;
}

// Members are built in the order of their declaration. The worker gets `*this` before `_stops`,
// `_service_stations` and `_lock` exist, so its constructor must not use them.
TNC_Operator::TNC_Operator_Implementation(std::string name, Idle_Structure idle_structure)
    : Ride_Hailing_Service{std::move(name), std::vector<bool>(the_network()._zones_by_index.size(), true)},
      _strategies(plain_strategies()),
      _fleet_map(idle_structure, the_network()._zones_by_index),
      _zone_waits(_service_area.size(), World::Instance().num_threads() + 1),
      _zone_request_count(_service_area.size()),
      worker_(Make_Owned<TNC_Strategy_Worker>(*this)) {}

// The worker is declared after the cars and is therefore destroyed before them.
TNC_Operator::~TNC_Operator_Implementation() = default;

TNC_Vehicle& TNC_Operator::add_vehicle(const Car_Description& description) {
  if (!description.characteristics || !description.location || description.seats < 1)
    THROW_FATAL_ERROR("Car " << description.id << " of " << _name << " needs characteristics, a location and a seat.");
  // Taken before the car is added, so it equals the car's position in `_vehicles`: the first gets
  // 0, the third 2.
  const auto index = static_cast<std::int32_t>(_vehicles.size());
  return *_vehicles.emplace_back(Make_Owned<TNC_Vehicle>(*this, index, description));
}

void TNC_Operator::add_service_station(const EV_Charging_Station& station) {
  if (!station.has_service_bays())
    THROW_FATAL_ERROR("Station " << station._uuid << " has no service bay, and so is no depot for " << _name << '.');
  // The station must have a location, and `Place::at` is fatal if that lies on no road. The id
  // stored here is what `_find_nearest_service_station` looks up in the charging network.
  _service_stations.insert({Place::at(*station.location).point(), station._internal_id});
}

void TNC_Operator::add_stop(Activity_Location& location) {
  // The id serves `_find_nearest_stop` as an index into the network's locations.
  _stops.insert({Place::at(location).point(), location._internal_id});
}

// The caller gives up ownership, so the returned reference is good only until the request is
// refused or over.
TNC_Request& TNC_Operator::_assign_TNC(Owned<TNC_Request> owned) {
  TNC_Request& request = *owned;
  if (request._party_size < 1) THROW_FATAL_ERROR("A ride of " << _name << " is requested for nobody.");
  request._operator = this;
  request._estimated_fare = quote(request, request._service_type);
  if (the_scenario().use_TNC_pooling_model)
    request._pooled = Model::tnc_operators->_pooling._Calculate_TNC_Pooling_Choice(request);
  {
    // Workers may assign at the same time. The lock is let go before the request is queued.
    const ScopedLock guard(_lock);
    // `at` throws for zone -1. The chooser offers no operator for such an origin.
    ++_zone_request_count.at(request._origin_zone);
  }
  worker_->_assign_request(std::move(owned));
  return request;
}

void TNC_Operator::match_again(Owned<TNC_Request> request) {
  constexpr std::size_t enough = 3;
  // The car is remembered and unset in one step, so a request that is refused next names no car in
  // its row.
  request->_cars_without_a_way.push_back(std::exchange(request->_assigned_vehicle, nullptr));
  request->_assignment_time = 0;
  // The first and second car without a way lead to another matching, the third to refusal.
  if (request->_cars_without_a_way.size() == enough) return refuse(std::move(request));
  worker_->_assign_request(std::move(request));
}

// The request must have its operator, whose name goes into the row, and is freed once that is
// written.
void TNC_Operator::refuse(Owned<TNC_Request> request) {
  if (request->_person) request->_person->refused();
  if (request->_escooter) request->_escooter->put_back();
  request->_create_tnc_request_record();
}

// The service is a parameter because the chooser prices services that the request doesn't have
// yet.
float TNC_Operator::quote(TNC_Request& request, TNC_Service_Types service) const {
  const float seconds = request._estimated_od_travel_time;
  const float miles = request._od_distance;
  const float fare = _strategies.fare->_get_fare(request, service, seconds, miles);
  // The fare is returned all the same; the chooser passes over one that is not a number.
  if (!std::isfinite(fare))
    Log::errorStream() << _name << " quotes a fare of " << fare << " for " << seconds << " s and " << miles
                       << " miles.";
  return fare;
}

// Pickup time, dropoff time and distance must be final: a ride from second 600 to second 1500 is
// billed for 900 s.
float TNC_Operator::bill(TNC_Request& request) const {
  const float seconds = request._dropoff_time - request._pickup_time;
  const float miles = request._distance;
  const float fare = _strategies.fare->_get_fare(request, request._service_type, seconds, miles);
  if (!std::isfinite(fare))
    THROW_FATAL_ERROR(_name << " bills a fare of " << fare << " for " << seconds << " s and " << miles << " miles.");
  return fare;
}

EV_Charging_Station& TNC_Operator::_find_nearest_service_station(Point point) const {
  const auto nearest = _service_stations.nearest(point, 1);
  if (nearest.empty()) THROW_FATAL_ERROR("No service stations.");
  return the_network()._charging->at(nearest.front());
}

Activity_Location& TNC_Operator::_find_nearest_stop(Activity_Location& location) const {
  const Point point = location.position();
  const auto nearest = _stops.nearest(point, 1);
  if (nearest.empty()) return location;
  Activity_Location& stop = *the_network()._activity_locations_container[nearest.front()];
  // The limit is in miles, the distance in meters: 0.25 miles allow about 402 m. A limit of 0
  // leaves just a stop at the very same point.
  const bool is_too_far = distance(point, stop.position()) > miles_to_meters(_max_distance_to_stop);
  return _limit_stop_distance && is_too_far ? location : stop;
}

void TNC_Operator::end_day() {
  worker_->refuse_all();
  for (const auto& car : _vehicles) car->_dump_planned_trips_at_end();
}

}  // namespace TNC_Operator_Components::Implementations

namespace velmora {

// Goes through the general list, on which `enlist` puts an operator once; a mixed one would come
// up three times in the lists by delivery type. The cast relies on that list holding nothing but a
// `TNC_Operator`.
void end_ride_hailing() {
  if (!Model::tnc_operators) return;
  for (Ride_Hailing_Service* service : the_network()._tnc_operators_container)
    static_cast<TNC_Operator*>(service)->end_day();
}

}  // namespace velmora
