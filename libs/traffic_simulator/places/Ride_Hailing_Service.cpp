/*
 * Answers which operator serves a zone or a pair of zones, and counts ride requests that connect
 * with transit. Lookups go through the network's operator lists, whose order decides when several
 * operators serve the same zones. With the ride-hailing system switched off, these lists count as
 * empty.
 */
#include "traffic_simulator/places/Ride_Hailing_Service.h"

#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

// Passing the zone as both origin and destination reduces the test for a pair to a test for one
// zone.
const Ride_Hailing_Service* first_service_at(const Intersection& node) {
  const Zone* const zone = the_network()._zones_container.find(node.zone);
  return first_service_between(zone, zone);
}

}  // namespace

// A negative id turns into a huge index, so it counts as not served, as does a zone beyond the end
// of the list.
bool Ride_Hailing_Service::serves(const Zone& zone) const {
  const auto index = static_cast<std::size_t>(zone._internal_id);
  return index < _service_area.size() && _service_area[index];
}

// Requests are counted even without a route, so the difference between the two pairs of counts is
// the number of requests that had none. The limit is 59940 s.
void Zone_Statistics::_log_access_egress_TNC_AND_RIDE(int origin_zone, int destination_zone, float time_s,
                                                      int thread_index) {
  constexpr float no_route = 999 * 60;
  ++access_requests(origin_zone, thread_index);
  ++egress_requests(destination_zone, thread_index);
  if (time_s >= no_route) return;
  ++access_legs_with_route(origin_zone, thread_index);
  ++egress_legs_with_route(destination_zone, thread_index);
}

const std::vector<Ride_Hailing_Service*>& services_of(TNC_Operator_Delivery_Types type) {
  // Static, because the function returns a reference that must outlive the call.
  static const std::vector<Ride_Hailing_Service*> none;
  if (!the_scenario().use_tnc_system) return none;
  const Network& network = the_network();
  if (type == TNC_Operator_Delivery_Types::person) return network._person_tnc_operators;
  if (type == TNC_Operator_Delivery_Types::meals_and_grocery) return network._meals_and_grocery_tnc_operators;
  if (type == TNC_Operator_Delivery_Types::relocator) return network._relocator_tnc_operators;
  return network._tnc_operators_container;
}

const Ride_Hailing_Service* first_service_between(const Zone* origin, const Zone* destination) {
  if (origin && destination)
    for (const Ride_Hailing_Service* service : services_of(TNC_Operator_Delivery_Types::person))
      if (service->serves(*origin) && service->serves(*destination)) return service;
  return nullptr;
}

bool _Evaluate_FMLM_Availability(const Link& link) {
  if (!the_scenario().use_tnc_system) return false;
  const Ride_Hailing_Service* const first = first_service_at(*link.upstream_intersection);
  // Only the first operator at each end counts. If it doesn't offer such rides, the answer is
  // false even when a later one in the list does.
  return first && first->_log_tnc_and_ride && first == first_service_at(*link.downstream_intersection);
}

}  // namespace velmora
