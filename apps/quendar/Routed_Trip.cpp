/*
 * Answers a host's request for a multimodal route: it fills a temporary movement plan, has the
 * request that it owns compute on it at once, and copies the resulting trajectory into the
 * caller's vectors.
 */
#include "quendar/Routed_Trip.h"

#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"

namespace Quendar_Components::Implementations {
namespace {

// A location without links gives null, as `front` on an empty span is undefined.
Link* first_of(std::span<Link* const> links) { return links.empty() ? nullptr : links.front(); }

}  // namespace

Routed_Trip::Routed_Trip_Implementation() : request_(velmora::Make_Owned<Routing_Request>()) {
  request_->_use_first_routable_network = true;
  request_->_allow_no_route = true;
}

Routed_Trip::~Routed_Trip_Implementation() = default;

float Routed_Trip::_compute_unscheduled_multimodal_route(Vehicle_Type_Keys mode, Activity_Location& origin,
                                                         Activity_Location& destination, float departure,
                                                         std::vector<std::uint32_t>& links, std::vector<float>& times) {
  Movement_Plan plan;
  plan.trip_type = Trip_Types::ABM;
  plan.origin_location = &origin;
  plan.origin_link = first_of(origin._origin_links());
  plan.destination_location = &destination;
  plan.destination_link = first_of(destination._destination_links());
  plan.departed_time = departure;
  plan.mode(mode);

  // The plan is a local, so this pointer is good only until the method returns; each call sets it
  // anew.
  request_->_movement_plan = &plan;
  request_->_departure_time = departure;
  request_->_Compute_Route();
  // Leaves before anything is appended, so without a route the caller's vectors stay as they were.
  if (!plan.valid_trajectory) return no_route;

  for (const Trajectory_Unit& unit : plan.trajectory_container) {
    links.push_back(unit.link->uuid);
    times.push_back(unit.est_time);
  }
  return plan.routed_travel_time;
}

}  // namespace Quendar_Components::Implementations
