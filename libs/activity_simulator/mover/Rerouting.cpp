// New routes for a multimodal trip that is under way.
#include <vector>

#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/mover/Multimodal_Movement.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Multimodal_Route.h"

namespace velmora {
namespace {

using Cause = Multimodal_Movement::Cause;
using Mode = Vehicle_Type_Keys;

constexpr int most_reroutings = 2;

// The car is behind the traveller, or lies at the end of this route.
Mode mode_for_the_rest(Mode mode, Cause cause) {
  if (mode == Mode::PARK_AND_RAIL || mode == Mode::KISS_AND_RAIL) return Mode::RAIL;
  return is_drive_to_transit(mode) || cause == Cause::NO_TNC_TRANSFER ? Mode::BUS : mode;
}

// The traveller goes on a second from now, and is at the end of the first link already.
const Multimodal_Path& search(const Movement_Plan& plan, Multimodal_Query query) {
  const Scenario& scenario = the_scenario();
  query.departure = now() + 1;
  query.zero_origin = true;
  return the_network()._routable_networks[__thread_id]->_compute_multimodal_network_path(
      {.value_of_time = the_routing_parameters().VOT_sov,
       .cost_per_mile = scenario.fuel_price / scenario.fuel_efficiency,
       .gap = plan.routing_weight_factor},
      query);
}

}  // namespace

void Multimodal_Movement::_person_rerouting(Cause cause) {
  leave_transit();
  const Mode mode = mode_for_the_rest(plan_.mode(), cause);
  const Trajectory_Unit* const before = plan_.get_nth_unit(-1);
  if (!before && cause == Cause::NO_TNC_TRANSFER) return journey_.start_over(mode);
  if (!before || plan_.number_of_switches >= most_reroutings) return fail(Mode::FAIL_REROUTE);

  const Candidate origin = {before->link, 0};
  const std::vector<Candidate> destinations = destinations_of(plan_, mode);
  const Multimodal_Path& path = search(plan_, {.origins = {&origin, 1},
                                               .destinations = destinations,
                                               .mode = search_mode(mode),
                                               .unbounded = is_drive_from_transit(mode)});
  if (path.elements.size() < 2) return fail(Mode::FAIL_REROUTE);

  take_new_route(path, cause);
  if (cause == Cause::EMERGENCY_ALIGHTING) journey_.person()._mover._path_logging = true;
  if (plan_.is_on_last_unit()) return end_route();
  stamp(Status::REROUTED);
  journey_.go_on_at(
      now() + 1, current_unit().link->is_transit() ? sub_iteration::multimodal_stop : sub_iteration::multimodal_move);
}

// The transfers so far count on.
void Multimodal_Movement::take_new_route(const Multimodal_Path& path, Cause cause) {
  const Multimodal_Trajectory_Unit::Leg so_far = plan_.get_nth_unit(-1)->multimodal->exp;
  plan_.record_mode_again();
  plan_._update_multimodal_trajectory(path.elements, cause);
  plan_.destination_link = path.elements.back().link;

  Trajectory_Unit& unit = current_unit();
  unit.multimodal->exp.wait_count = so_far.wait_count;
  unit.multimodal->exp.transfer_pen = so_far.transfer_pen;
  unit.enter_time = unit.multimodal->exp.start_time;
}

void Multimodal_Movement::_person_unparking() {
  const Candidate origins[] = {{plan_.parking_link, 0}, {the_network().opposite_of(*plan_.parking_link), 0}};
  std::vector<Candidate> destinations;
  for (Link* link : plan_.destination_location->_destination_links()) destinations.push_back({link, 1});
  const Multimodal_Path& path =
      search(plan_, {.origins = origins, .destinations = destinations, .mode = Mode::SOV, .unbounded = true});
  if (!path.found()) return fail(Mode::FAIL_UNPARK2);

  ++plan_.current_trajectory_index;  // the splice steps back to the walkway
  plan_._update_multimodal_trajectory(path.elements, Cause::UNPARKING);
  plan_.destination_link = path.elements.back().link;
  stamp(Status::UNPARKING);
  journey_.go_on_at(now() + 1, sub_iteration::multimodal_move);
}

void Multimodal_Movement::fail(Mode failure) {
  stamp(Status::ARRIVED);
  plan_.mode(failure);
  journey_.end();
}

}  // namespace velmora
