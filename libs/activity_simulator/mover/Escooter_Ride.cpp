#include "activity_simulator/mover/Escooter_Ride.h"

#include <utility>

#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "micromobility_operations/Micromobility_Agency.h"
#include "micromobility_operations/Micromobility_Vehicle.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"

namespace velmora {

void Escooter_Ride::_schedule_person_movements_using_micromobility() { journey_.go_on_in_turn(); }

void Escooter_Ride::take_step(sub_iteration::Step step) {
  switch (step) {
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
  if (the_scenario().use_micromobility && !agencies.empty())
    escooter_ = agencies.front()->claim_nearest(journey_.origin());
  if (!escooter_) return journey_._Schedule_Artificial_Arrival_Event();
  journey_.go_on_at(now() + Micromobility_Agency::pickup_time, sub_iteration::escooter_ride);
}

void Escooter_Ride::ride() {
  const auto seconds = escooter_->_schedule_trip(*journey_.activity().destination(), journey_.passenger_record());
  if (seconds) return journey_.go_on_at(now() + *seconds, sub_iteration::escooter_drop_off);
  leave_escooter();
  journey_._Schedule_Artificial_Arrival_Event();
}

void Escooter_Ride::leave_escooter() {
  if (escooter_) std::exchange(escooter_, nullptr)->put_back();
}

}  // namespace velmora
