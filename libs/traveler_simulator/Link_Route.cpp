// The route of a routing request between two links.
#include <span>
#include <string>
#include <vector>

#include "core/Between_Steps.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Text_Forms.h"
#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"
#include "traveler_simulator/Search_Agent.h"

namespace Routing_Components::Implementations {
namespace {

using Mode = Vehicle_Type_Keys;
using Links = std::vector<Link*>;

// mode_between_links takes a car or walk time below this as none, so a trace of either in a path
// doesn't decide the mode.
constexpr double no_time_to_speak_of = 0.1;  // seconds

// Null counts as no walkway, so origins_of can pass on what opposite_of returns without a check of
// its own.
bool is_walkway(const Link* link) { return link && link->link_type == Link_Components::Types::WALK; }

// Whether any road at its ends will do. Who has two locations, but asks for a route between links, wants these.
bool may_choose_roads(const Movement_Plan& plan) {
  // A road mode passes with one location or with none. With both, the links that were asked for
  // count, and the location's roads are not offered.
  return !is_multimodal(plan.mode()) && !(plan.origin_location && plan.destination_location);
}

// Copies the pointers into a list of its own, so that all branches of origins_of and
// destinations_of return the same type.
Links roads_of(const Activity_Location& location) {
  const std::span roads = location._origin_links();
  return {roads.begin(), roads.end()};
}

// A person who drives sets out on any road of the location, or from a car park without one in either direction.
Links origins_of(const Movement_Plan& plan) {
  // The caller has checked that the origin link is set. An empty result ends the request before
  // any search, with the plan's mode as it was, which is what happens here if ride-hailing doesn't
  // serve the origin link.
  Link& origin = *plan.origin_link;
  if (is_tnc_and_transit(plan.mode()) && !_Evaluate_FMLM_Availability(origin)) return {};
  if (plan.traveller && may_choose_roads(plan)) {
    // Since may_choose_roads has passed, an origin location here means that the destination has
    // none.
    if (plan.origin_location) return roads_of(*plan.origin_location);
    // Without a road in the other direction the choice falls through to the origin link alone.
    if (Link* const back = the_network().opposite_of(origin)) return {&origin, back};
  }
  if (plan.mode() != Mode::WALK) return {&origin};
  Links walkways;
  // A walker may start on any walkway that leaves the intersection where the origin link begins.
  // For an origin from A to B these are the walkways out of A, and the one from B back to A is
  // added below, since it leaves from the other end.
  for (Link* link : origin.upstream_intersection->outbound_links)
    if (is_walkway(link)) walkways.push_back(link);
  if (Link* const back = the_network().opposite_of(origin); is_walkway(back)) walkways.push_back(back);
  return walkways;
}

// Sorts the links that end at the destination's intersection: a car needs a road and a walker a
// walkway. Other modes may end on any link, except that with ride-hailing a road has to be one
// that is served.
bool may_end_on(const Link& link, Mode mode) {
  if (mode == Mode::SOV) return link.is_road();
  if (mode == Mode::WALK) return is_walkway(&link);
  return !is_tnc_and_transit(mode) || !link.is_road() || _Evaluate_FMLM_Availability(link);
}

Links destinations_of(const Movement_Plan& plan) {
  Link& destination = *plan.destination_link;
  // This setting comes before everything else: the trip has to end on the very link that was asked
  // for, even if a location would offer other roads.
  if (the_scenario().quendar_use_link_for_od) return {&destination};
  if (plan.destination_location && may_choose_roads(plan)) return roads_of(*plan.destination_location);
  Links links;
  // Reaching the intersection at the end of the destination link is enough. If that link runs from
  // A to B, each suitable link into B will do.
  for (Link* link : destination.downstream_intersection->inbound_links)
    if (may_end_on(*link, plan.mode())) links.push_back(link);
  if (Link* const back = the_network().opposite_of(destination)) links.push_back(back);
  return links;
}

// On foot and by bicycle a trip starts and ends half-way along its link.
std::vector<Candidate> candidates_of(std::span<Link* const> links) {
  // A walkway of 80 m enters the search with 40, while a road or a transit link enters with 0.
  std::vector<Candidate> candidates;
  for (Link* link : links) candidates.push_back({link, link->is_road() || link->is_transit() ? 0 : link->length / 2});
  return candidates;
}

// The mode that a trip really has, by what its path uses.
Mode mode_between_links(Mode asked, const Path_Measures& path) {
  // Without ride-hailing a boarding decides: a BUS request whose path boards nothing becomes WALK,
  // while active modes stay as they are.
  if (!is_tnc_and_transit(asked)) return is_active(asked) || path.wait_count > 0 ? asked : Mode::WALK;
  const bool hailed = path.car_time >= no_time_to_speak_of;
  // A ride-hailing request that boards but has only 0.05 s by car counts as not hailed. With 600 s
  // by train and none by bus it becomes RAIL; with any time by bus it becomes BUS.
  if (path.wait_count > 0)
    return hailed ? asked : path.bus_ivt_time <= 0 && path.transit_ivt_time() > 0 ? Mode::RAIL : Mode::BUS;
  // Nothing was boarded from here on. The walk is tested first, so a path with hardly any becomes
  // TAXI, and route_links_multimodally then stores it as a road path.
  if (path.walk_time < no_time_to_speak_of) return Mode::TAXI;
  return hailed ? asked : Mode::WALK;
}

// Looks up the time between the zones of both ends, taking the origin link's zone if there is no
// origin location. If a zone is missing it returns the value that the plan already has, so that
// the caller's assignment changes nothing.
float skimmed_multimodal_time(const Movement_Plan& plan, float departure) {
  const Network& network = the_network();
  const Zone* const origin =
      plan.origin_location ? plan.origin_location->_zone : network._zones_container.find(plan.origin_link->zone);
  const Zone* const destination = plan.destination_zone();
  if (!origin || !destination) return plan.skim_travel_time;
  return network.Get_TTime_impl(origin, destination, get_skim_mode(plan.mode()), departure);
}

std::string codes_of(std::span<Link* const> links) {
  std::vector<int> codes;
  for (const Link* link : links) codes.push_back(link->uuid);
  return to_string(codes, ", ");
}

// Logs the candidates before it throws, because the message of the error names just the two links
// of the plan and the mode.
[[noreturn]] void fail_trip(const Movement_Plan& plan, float departure, const Links& origins,
                            const Links& destinations) {
  const int mode = static_cast<int>(plan.mode());
  Log::errorStream() << "Mode: " << mode;
  Log::errorStream() << "Origin: " << plan.origin_link->uuid;
  Log::errorStream() << "Destination: " << plan.destination_link->uuid;
  Log::errorStream() << "Departure: " << departure << " s";
  Log::errorStream() << "origin_ids: " << codes_of(origins);
  Log::errorStream() << "destination_ids: " << codes_of(destinations);
  THROW_FATAL_ERROR("Routing failed in an unexpected way:" << plan.origin_link->uuid << " -> "
                                                           << plan.destination_link->uuid << "(mode: " << mode << ")");
}

}  // namespace

// Collects the candidate links of both ends, runs one of two searches over them and lets that
// search fill the plan. The checks have to come first, since origins_of and destinations_of
// dereference both links.
void Routing_Request::_Compute_LinkBased_Route() {
  const Between_Steps guard;
  _Standard_Routing_Input_Sanity_Checks();
  if (!_movement_plan) THROW_FATAL_ERROR("Movement plan is undefined.");
  Movement_Plan& plan = *_movement_plan;
  if (!plan.origin_link) THROW_FATAL_ERROR("Origin link is undefined.");
  if (!plan.destination_link) THROW_FATAL_ERROR("Destination link is undefined.");

  const Links origins = origins_of(plan);
  const Links destinations = destinations_of(plan);
  if (origins.empty() || destinations.empty()) return;

  // The mode decides how a failure is treated, while searches_multimodally picks the search.
  const bool multimodal = is_multimodal(plan.mode());
  if (searches_multimodally() ? route_links_multimodally(origins, destinations)
                              : route_links_by_road(origins, destinations))
    return;
  if (multimodal) {
    // Both searches leave the mode alone when they find nothing, so failure_of still sees the one
    // that was asked for.
    mark_unrouted();
    plan.mode(failure_of(plan.mode()));
  } else if (!accept_lack_of_road_route()) {
    fail_trip(plan, _departure_time, origins, destinations);
  }
}

// Changes the plan only once a path is found; on false the caller decides what the failure means.
bool Routing_Request::route_links_by_road(std::span<Link* const> origins, std::span<Link* const> destinations) {
  Movement_Plan& plan = *_movement_plan;
  const Road_Path& path = search_roads(search_agent(plan), origins, destinations);
  if (!path.found()) return false;
  mark_routed(path.travel_time);
  plan.tolls_est = path.money;
  plan.record_mode_again();
  accept_link_path(path.steps);
  return true;
}

// Like route_links_by_road it leaves the plan untouched without a path. With one, the mode is
// settled first, because it decides how the path is stored.
bool Routing_Request::route_links_multimodally(std::span<Link* const> origins, std::span<Link* const> destinations) {
  Movement_Plan& plan = *_movement_plan;
  const Multimodal_Path& path = routable_network()._compute_multimodal_network_path(
      search_agent(plan), {.origins = candidates_of(origins),
                           .destinations = candidates_of(destinations),
                           .mode = plan.mode(),
                           .departure = _departure_time,
                           .unbounded = true,
                           .exhaustive = _search_exhaustively});
  if (!path.found()) return false;
  mark_routed(path.travel_time);
  plan.tolls_est = -1;
  // The mode asked for goes into the history first, then the one used if it differs: a BUS request
  // that ends on foot adds BUS and WALK.
  plan.record_mode_again();
  if (const Mode used = mode_between_links(plan.mode(), path.elements.back().out); used != plan.mode()) plan.mode(used);

  // A trip by car alone is kept as a road trajectory, so accept_link_path also sets its skim time
  // and its end links.
  if (plan.mode() == Mode::TAXI) {
    std::vector<Path_Step> steps;
    for (const auto& element : path.elements) steps.push_back({element.link, element.out.cost});
    accept_link_path(steps);
    return true;
  }
  // Has to follow the change of mode above, since the lookup goes by the plan's mode.
  if (the_scenario().do_skimming) plan.skim_travel_time = skimmed_multimodal_time(plan, _departure_time);
  plan._set_multimodal_trajectory(path.elements);
  return true;
}

// Needs a path with at least one step. The skim time is looked up between the links that were
// asked for, so this has to happen before they are replaced below.
void Routing_Request::accept_link_path(std::span<const Path_Step> path) {
  Movement_Plan& plan = *_movement_plan;
  if (the_scenario().do_skimming)
    plan.skim_travel_time =
        the_network().Get_TTime_impl<Link>(plan.origin_link, plan.destination_link, Mode::SOV, _departure_time);
  plan._set_trajectory(path);
  plan.origin_link = path.front().link;
  // The destination link moves to the one reached if the roads were free to choose, or if both end
  // at the same intersection. A route that ends on the opposite link, at the other intersection,
  // otherwise leaves the link that was asked for.
  Link* const reached = path.back().link;
  if ((plan.destination_location && may_choose_roads(plan)) ||
      reached->downstream_intersection == plan.destination_link->downstream_intersection)
    plan.destination_link = reached;
}

}  // namespace Routing_Components::Implementations
