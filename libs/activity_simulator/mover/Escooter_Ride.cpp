#include "activity_simulator/mover/Escooter_Ride.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "activity_simulator/activities/Activity_Plan.h"
#include "activity_simulator/mover/Journey.h"
#include "core/Clock.h"
#include "micromobility_operations/Micromobility_Agency.h"
#include "micromobility_operations/Micromobility_Vehicle.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Point_Index.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {
namespace {

// With "aggregate_routing", those who ride off within the same half minute are routed side by side, however few do in a
// second. The route doesn't depend on the moment: traffic doesn't hold up e-scooters.
float time_to_route(float departure) {
  constexpr float period = Micromobility_Agency::pickup_time;
  return the_scenario().aggregate_routing ? std::floor(departure / period) * period : departure;
}

float seconds_on_foot(const Activity_Location& from, const Activity_Location& to) {
  return static_cast<float>(distance(from.position(), to.position())) / the_routing_parameters().walkSpeed;
}

}  // namespace

void Escooter_Ride::_schedule_person_movements_using_micromobility() { journey_.go_on_in_turn(); }

void Escooter_Ride::take_step(sub_iteration::Step step) {
  switch (step) {
    case sub_iteration::escooter_route:
      return plan_ride();
    case sub_iteration::escooter_ride:
      return ride();
    case sub_iteration::escooter_drop_off:
      leave_escooter();
      return journey_.end();
    default:  // the person's turn
      return claim_escooter();
  }
}

void Escooter_Ride::claim_escooter() {
  const std::vector<Micromobility_Agency*>& agencies = the_network()._micromobility_agencies_container;
  if (the_scenario().use_micromobility && !agencies.empty()) {
    // Nobody walks farther to one than to the place itself.
    const double whole_way = distance(journey_.origin().position(), journey_.activity().destination()->position());
    const double reach = std::min<double>(whole_way, the_routing_parameters().walkThreshold);
    escooter_ = agencies.front()->claim_nearest(journey_.origin(), reach);
  }
  if (!escooter_) return journey_._Schedule_Artificial_Arrival_Event();
  const float walk = seconds_on_foot(journey_.origin(), *escooter_->_location);
  journey_.plan().access_egress_ovtt = walk;
  departure_ = Timestep_To_Time(Future_Step(Seconds(walk + Micromobility_Agency::pickup_time))).value();
  journey_.go_on_at(time_to_route(departure_), sub_iteration::escooter_route);
}

void Escooter_Ride::plan_ride() {
  escooter_->plan_trip(*journey_.activity().destination(), departure_);
  journey_.go_on_at(departure_, sub_iteration::escooter_ride);
}

void Escooter_Ride::ride() {
  const auto seconds = escooter_->_schedule_trip(journey_.passenger_record());
  if (seconds) return journey_.go_on_at(now() + *seconds, sub_iteration::escooter_drop_off);
  leave_escooter();
  journey_._Schedule_Artificial_Arrival_Event();
}

void Escooter_Ride::leave_escooter() {
  if (escooter_) std::exchange(escooter_, nullptr)->put_back();
}

}  // namespace velmora
