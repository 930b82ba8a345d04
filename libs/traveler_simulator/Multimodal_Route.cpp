// The multimodal route of a routing request.
#include "traveler_simulator/Multimodal_Route.h"

#include <cstddef>
#include <span>
#include <vector>

#include "core/World.h"
#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"
#include "traveler_simulator/Search_Agent.h"

namespace velmora {
namespace {

using Mode = Vehicle_Type_Keys;
using Candidates = std::vector<Candidate>;

// A trip to where one is doesn't go out to the link and back.
void add(Candidates& candidates, const Movement_Plan& plan, std::span<Link* const> links,
         std::span<const float> distances, float setback) {
  // With a setback of 30 m, a link at a distance of 70 m is added with 70 and 30. If origin and
  // destination are the same location, it is added with 40 and 0. Both spans run in parallel, so
  // there has to be a distance for each link.
  const float spared = plan.origin_location == plan.destination_location ? setback : 0;
  for (std::size_t i = 0; i < links.size(); ++i)
    candidates.push_back({links[i], distances[i] - spared, setback - spared});
}

// With ride-hailing, only the roads that it serves.
void add_roads(Candidates& candidates, std::span<Link* const> roads, Mode mode) {
  // For modes without ride-hailing each road passes, as the service is not asked about.
  for (Link* road : roads)
    if (!is_tnc_and_transit(mode) || _Evaluate_FMLM_Availability(*road)) candidates.push_back({road, 1});
}

Candidates origins_of(const Movement_Plan& plan) {
  const Mode mode = plan.mode();
  const Activity_Location& place = *plan.origin_location;
  // A vehicle without a traveller sets out from where it stands, half-way along its link, and this
  // is its only origin.
  if (mode == Mode::MICROM_NODOCK && plan.starts_on_link()) return {{plan.origin_link, plan.origin_link->length / 2}};
  Candidates origins;
  // Ride-hailing gets the walk links below as well as these roads, so that the search may begin by
  // car or on foot. A drive to transit gets the roads alone.
  if (is_tnc_and_transit(mode) || is_drive_to_transit(mode)) add_roads(origins, place._origin_links(), mode);
  if (mode == Mode::BIKE || mode == Mode::MICROM_NODOCK)
    add(origins, plan, place._origin_bike_links(), place._origin_bike_link_distances(), place._bike_access.setback());
  else if (!is_drive_to_transit(mode))
    add(origins, plan, place._origin_walk_links(), place._origin_walk_link_distances(), place._walk_access.setback());
  return origins;
}

// The mode that a trip really has, by what its path uses.
Mode mode_between_locations(Mode asked, const Path_Measures& path) {
  // Boardings tell whether transit was used. Where the path has boardings but time in neither bus
  // nor train, the walk-and-transit answer below is BUS, while 900 s by train and none by bus give
  // RAIL.
  const bool by_transit = path.wait_count > 0;  // also by ferry, whose time is neither a bus's nor a train's
  const bool only_by_rail = path.bus_ivt_time <= 0 && path.transit_ivt_time() > 0;
  const bool by_bike = path.bike_time > 0;
  const Mode on_foot_and_by_transit = !by_transit ? Mode::WALK : only_by_rail ? Mode::RAIL : Mode::BUS;
  switch (asked) {
    case Mode::BUS:
    case Mode::RAIL:
      return on_foot_and_by_transit;
    // No test for boardings is needed in the park-and-ride cases, because accept_multimodal_path
    // refuses such paths without one before it calls this.
    case Mode::PARK_AND_RIDE:
      return only_by_rail ? Mode::PARK_AND_RAIL : asked;
    case Mode::RIDE_AND_UNPARK:
      return only_by_rail ? Mode::RAIL_AND_UNPARK : asked;
    case Mode::TNC_AND_RIDE:
      // With a boarding, any time by car keeps the mode. Without one, 300 s by car and no walk
      // give TAXI, 300 s by car and 120 s on foot keep the mode, and less than 0.1 s by car gives
      // WALK whatever the walk.
      if (by_transit) return path.car_time > 0 ? asked : on_foot_and_by_transit;
      return path.car_time < 0.1 ? Mode::WALK : path.walk_time < 0.1 ? Mode::TAXI : asked;
    case Mode::MICROM:
    case Mode::MICROM_NODOCK:
      return by_bike ? asked : Mode::WALK;
    case Mode::MICROM_AND_TRANSIT:
    case Mode::MICROM_NODOCK_AND_TRANSIT:
      // A trip that boards but never uses the bicycle becomes plain BUS or RAIL.
      if (by_transit) return by_bike ? asked : on_foot_and_by_transit;
      return asked == Mode::MICROM_AND_TRANSIT ? Mode::MICROM : Mode::MICROM_NODOCK;
    default:
      return asked;
  }
}

// Tells the operator, if it offers rides to and from transit there, whether a request for them came to anything.
void count_hailed_request(const Movement_Plan& plan, const Multimodal_Path& path) {
  // Runs only for an accepted route, so the plan's mode is already the one that its path really
  // uses. A request that turned into WALK or RAIL is therefore logged with the value for none, and
  // only one that is still TNC_AND_RIDE with its seconds in transit and car.
  const Zone* const from = plan.origin_location->_zone;
  const Zone* const to = plan.destination_location->_zone;
  const Ride_Hailing_Service* const service = first_service_between(from, to);
  auto* const statistics = the_network()._tnc_zone_statistics;
  if (!service || !service->_log_tnc_and_ride || !statistics) return;
  float time_in_vehicles = 60000;  // none
  if (plan.mode() == Mode::TNC_AND_RIDE)
    time_in_vehicles = path.elements.back().out.transit_ivt_time() + path.elements.back().out.car_time;
  statistics->_log_access_egress_TNC_AND_RIDE(from->_internal_id, to->_internal_id, time_in_vehicles, __thread_id);
}

}  // namespace

Candidates destinations_of(const Movement_Plan& plan, Mode mode) {
  const Activity_Location& place = *plan.destination_location;
  // Coming back from transit, the search ends at the parked car and not at the destination
  // location. The walk link beside the car has to be set, which Compute_MM_Route checks, and it
  // may be reached in either direction, half-way along.
  if (is_drive_from_transit(mode)) {
    Link* const parked = plan.parking_walk_link;
    return {{parked, parked->length / 2}, {the_network().opposite_of(*parked), parked->length / 2}};
  }
  Candidates destinations;
  // Roads are offered next to the walk links below, so the last leg may be a hailed ride to the
  // location or a walk.
  if (is_tnc_and_transit(mode)) add_roads(destinations, place._destination_links(), mode);
  if (mode == Mode::BIKE || mode == Mode::MICROM_NODOCK)
    add(destinations, plan, place._destination_bike_links(), place._destination_bike_link_distances(),
        place._bike_access.setback());
  else
    add(destinations, plan, place._destination_walk_links(), place._destination_walk_link_distances(),
        place._walk_access.setback());
  return destinations;
}

// On the way back from transit only the part up to the parked car is searched, so the search is
// told BUS or RAIL. The plan itself keeps the mode that was asked for.
Mode search_mode(Mode mode) {
  if (!is_drive_from_transit(mode)) return mode;
  return mode == Mode::RIDE_AND_UNPARK || mode == Mode::RIDE_AND_REKISS ? Mode::BUS : Mode::RAIL;
}

}  // namespace velmora

namespace Routing_Components::Implementations {

// The last answer takes whatever none of the tests matched, so a new kind of mode needs a test of
// its own before it, or it is reported as a ride-hailing failure.
Mode Routing_Request::failure_of(Mode mode) {
  if (is_active(mode)) return Mode::FAIL_ROUTE_ACTIVE;
  if (is_micromobility(mode)) return Mode::FAIL_ROUTE_MICROMOBILITY;
  if (is_walk_and_transit(mode)) return Mode::FAIL_ROUTE_WALK_AND_TRANSIT;
  if (is_drive_to_transit(mode)) return Mode::FAIL_ROUTE_DRIVE_TO_TRANSIT;
  return is_drive_from_transit(mode) ? Mode::FAIL_ROUTE_DRIVE_FROM_TRANSIT : Mode::FAIL_ROUTE_TNC_AND_TRANSIT;
}

// Routes between the plan's two locations, both of which have to be set. It remembers the mode
// asked for, because accepting a path may change the plan's.
void Routing_Request::Compute_MM_Route() {
  Movement_Plan& plan = *_movement_plan;
  const Mode asked = plan.mode();
  // Without a walk link at the parked car there is no place to route to, so the mode takes the
  // failure and no search is run.
  if (is_drive_from_transit(asked) && !plan.parking_walk_link) return plan.mode(Mode::FAIL_UNPARK);

  const Candidates origins = origins_of(plan);
  const Candidates destinations = destinations_of(plan, asked);
  const Multimodal_Path& path = routable_network()._compute_multimodal_network_path(
      search_agent(plan), {.origins = origins,
                           .destinations = destinations,
                           .mode = search_mode(asked),
                           .departure = _departure_time,
                           .unbounded = is_tnc_and_transit(asked) || is_drive_from_transit(asked),
                           .exhaustive = _search_exhaustively});
  // The order matters: accept_multimodal_path reads the last element and so needs a path that was
  // found. It may mark the trip as routed before it refuses, which mark_unrouted then takes back.
  if (!path.found() || !accept_multimodal_path(path)) {
    mark_unrouted();
    plan.mode(failure_of(asked));
  }
  // Goes by the mode asked for, so that requests whose path uses no hailed car are counted too.
  if (is_tnc_and_transit(asked)) count_hailed_request(plan, path);
}

// Fills the plan from a path that was found, or returns false for one that doesn't suit the mode.
// The trajectory and end links are set only after both refusals, so a refused path leaves those as
// they were.
bool Routing_Request::accept_multimodal_path(const Multimodal_Path& path) {
  Movement_Plan& plan = *_movement_plan;
  const Path_Measures& whole = path.elements.back().out;
  mark_routed(path.travel_time);
  plan.tolls_est = -1;
  // Driving to or from transit makes no sense without a boarding, so such a path counts as a
  // failure.
  if (is_drive_to_from_transit(plan.mode()) && whole.wait_count == 0) {
    plan.record_mode_again();  // the history tells this failure from one without any path
    return false;
  }
  const Mode used = mode_between_locations(plan.mode(), whole);
  // A path that is all by car needs an operator to serve it. The refusal comes before the mode is
  // set, so TAXI doesn't enter the history.
  if (used == Mode::TAXI && !is_served_by_an_operator()) return false;
  // Recorded even if it is the mode asked for. The skim lookup below goes by it, so it has to be
  // set first.
  plan.mode(used);
  if (the_scenario().do_skimming) {
    plan.skim_travel_time = the_network().Get_TTime_impl<Zone>(
        plan.origin_location->_zone, plan.destination_location->_zone, get_skim_mode(plan.mode()), _departure_time);
  }
  plan._set_multimodal_trajectory(path.elements);
  // The candidates offered several links at each end; from here on the plan names the two that the
  // path uses.
  plan.origin_link = path.elements.front().link;
  plan.destination_link = path.elements.back().link;
  return true;
}

}  // namespace Routing_Components::Implementations
