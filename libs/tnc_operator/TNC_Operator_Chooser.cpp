/*
 * Finds the operators that can serve both ends of a request and settles which one gets it, and
 * with what service. `_Choose_Operator` gathers the candidates by zone, or by the zones of the
 * adjoining roads if that yields none. A single candidate goes on to the service choice; otherwise
 * the offers are compared by cost. The outcome is written into the request, which the caller then
 * hands to the chosen operator. The constructor publishes the chooser and its zone statistics
 * through global pointers.
 */
#include "tnc_operator/TNC_Operator_Chooser.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/World.h"
#include "scenario_manager/Coefficient_File.h"
#include "scenario_manager/Scenario.h"
#include "tnc_operator/TNC_Request.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace TNC_Operator_Components::Implementations {
namespace {

using Operators = std::vector<TNC_Operator*>;

// Where the search for the least cost starts: an offer must cost less than this to be taken.
constexpr float unaffordable = 10'000'000;
// An income of 250,000 takes 2.50 dollars off the cost of a luxury ride.
constexpr float income_for_a_dollar_of_luxury = 100'000;

// A negative index becomes a null zone, which nobody serves, so the list comes back empty.
Operators operators_between(int origin_zone, int destination_zone, TNC_Operator_Delivery_Types type) {
  const auto zone_at = [](int index) { return index < 0 ? nullptr : the_network()._zones_by_index.at(index); };
  Operators operators;
  TNC_Operator_Chooser::_get_operators_in_service_area(zone_at(origin_zone), zone_at(destination_zone), type,
                                                       operators);
  return operators;
}

// A location just outside a service area may lie on a road inside it.
Operators _check_for_corner_case_issues_in_zones(const TNC_Request& request, TNC_Operator_Delivery_Types type) {
  // An end outside all zones rules out a ride at once, without a look at the roads.
  if (request._origin_zone < 0 || request._destination_zone < 0) return {};
  Operators operators = operators_between(request._origin_zone, request._destination_zone, type);
  // The roads are tried only if both ends have locations; a place that is just a road has none.
  if (!operators.empty() || !request._origin_location || !request._destination_location) return operators;
  for (const Link* from : request._origin_location->_origin_links())
    for (const Link* to : request._destination_location->_destination_links()) {
      // The first pair of roads that anybody serves decides. Operators that serve another pair are
      // not added.
      operators = operators_between(from->zone_index, to->zone_index, type);
      if (!operators.empty()) return operators;
    }
  return {};
}

// The default comes from the first operator for persons, even if the request has another. Without
// one for persons the request's own operator is used, which must be set by then.
bool pools_by_default(const TNC_Request& request) {
  const auto& for_persons = the_network()._person_tnc_operators;
  const auto* const first = for_persons.empty() ? request._operator : static_cast<TNC_Operator*>(for_persons.front());
  return first->_strategies.assignment->_default_pooling;
}

void read_pooling_model(Pooling_Models& models) {
  const std::filesystem::path& name = the_scenario().pooling_model_file;
  if (name.empty()) THROW_FATAL_ERROR("use_TNC_pooling_model is on, but pooling_model_file names no file.");
  Choice_Model_Files files;
  files.read_model("pooling_model_file", name, models);
  files.finish();
}

}  // namespace

TNC_Operator_Chooser::TNC_Operator_Chooser_Implementation()
    : _zone_statistics(the_network()._zones_by_index.size(), World::Instance().num_threads() + 1),
      road_parts(the_network()) {
  if (the_scenario().use_TNC_pooling_model) read_pooling_model(_pooling);
  // Set after the pooling model is read, so whoever finds the chooser here finds its model
  // complete.
  MasterType_IntegratedModel::tnc_operators = this;
  the_network()._tnc_zone_statistics = &_zone_statistics;
}

// With the pointer cleared, the next `TNC_Operator::add` makes a new chooser.
TNC_Operator_Chooser::~TNC_Operator_Chooser_Implementation() { MasterType_IntegratedModel::tnc_operators = nullptr; }

bool TNC_Operator_Chooser::_get_operators_in_service_area(const Zone* origin_zone, const Zone* destination_zone,
                                                          TNC_Operator_Delivery_Types delivery_type,
                                                          Operators& operators) {
  if (!the_scenario().use_tnc_system) return false;
  if (origin_zone && destination_zone)
    for (Ride_Hailing_Service* service : services_of(delivery_type))
      if (service->serves(*origin_zone) && service->serves(*destination_zone))
        operators.push_back(static_cast<TNC_Operator*>(service));
  // Looks at the whole list: an operator left in it from an earlier call gives true even if
  // nothing was appended.
  return !operators.empty();
}

void TNC_Operator_Chooser::_Choose_Operator(TNC_Request& request, TNC_Operator_Delivery_Types delivery_type) {
  Operators candidates = _check_for_corner_case_issues_in_zones(request, delivery_type);
  // No candidate at all goes this way too, which resets the request to no operator and no service.
  if (candidates.size() != 1) return choose_cheapest(request, std::move(candidates));
  request._operator = candidates.front();
  _Choose_Service(request);
}

void TNC_Operator_Chooser::_Choose_Service(TNC_Request& request) {
  Ride_Kind kind = {._drs = pools_by_default(request), ._service_type = TNC_Service_Types::STANDARD};
  // The choice needs a passenger's random draw, so goods and e-scooters keep the defaults.
  if (_service_choice && request._person) kind = _service_choice->choose(request, request._person->draw());
  request._pooled = kind._drs;
  request._service_type = kind._service_type;
  request._seating_type = kind._seating_type;
}

// Leaves `_pooled` as it was. If A asks 12 dollars plus 2 for the wait, and B asks 13 with no wait
// expected, B gets the request.
void TNC_Operator_Chooser::choose_cheapest(TNC_Request& request, Operators candidates) const {
  const auto profile = request._person ? request._person->profile() : Passenger_Profile();
  request._operator = nullptr;
  request._service_type = TNC_Service_Types::NO_SERVICE;
  request._seating_type = any_seating;
  if (const auto preferred = std::ranges::find(candidates, profile.preferred_operator); preferred != candidates.end()) {
    // Copied out first, because replacing the list invalidates the iterator.
    request._operator = *preferred;
    candidates = {request._operator};
  }

  float least = unaffordable;
  for (TNC_Operator* candidate : candidates)
    for (const TNC_Service_Types service : candidate->_services) {
      const float cost = _Get_Gen_Cost_of_Operator(request, service, *candidate, profile.household_income);
      // Written as a negation so that a cost that is not a number is skipped as well. On a tie the
      // earlier offer stays, so the order of operators and of their services matters.
      if (!(cost < least)) continue;
      least = cost;
      request._operator = candidate;
      request._service_type = service;
    }
}

float TNC_Operator_Chooser::_Get_Gen_Cost_of_Operator(TNC_Request& request, TNC_Service_Types service,
                                                      const TNC_Operator& candidate, float income) const {
  const float fare = candidate.quote(request, service);
  // The expected wait doesn't count for luxury; the passenger's income lowers the cost instead.
  if (service == TNC_Service_Types::LUX) return fare - income / income_for_a_dollar_of_luxury;
  const auto wait = candidate._zone_wait_minutes.find(request._origin_zone);
  // A fare of 10 dollars with 6 minutes of waiting at 0.25 dollars a minute costs 11.50. While
  // `_wait_time_cost` is 0, waits make no difference.
  return wait == candidate._zone_wait_minutes.end() ? fare : fare + wait->second * _wait_time_cost;
}

}  // namespace TNC_Operator_Components::Implementations
