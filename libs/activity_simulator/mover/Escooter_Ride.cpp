// A trip on a dockless e-scooter.
#include <utility>

#include "activity_simulator/mover/Clock.h"
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/persons/Person.h"
#include "micromobility_operations/Micromobility_Agency.h"
#include "micromobility_operations/Micromobility_Vehicle.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"

namespace Person_Components::Implementations {

void Journey::_schedule_person_movements_using_micromobility() {
  go_on_at(now(), velmora::sub_iteration::in_turn(person_._id));
}

void Journey::claim_escooter() {
  const std::vector<Micromobility_Agency*>& agencies = the_network()._micromobility_agencies_container;
  if (the_scenario().use_micromobility && !agencies.empty()) escooter_ = agencies.front()->claim_nearest(*origin_);
  if (!escooter_) return _Schedule_Artificial_Arrival_Event();
  go_on_at(now() + Micromobility_Agency::pickup_time, velmora::sub_iteration::escooter_ride);
}

void Journey::ride_escooter() {
  if (const std::optional<float> seconds = escooter_->_schedule_trip(*activity_.destination(), passenger_record()))
    return go_on_at(now() + *seconds, velmora::sub_iteration::escooter_drop_off);
  std::exchange(escooter_, nullptr)->put_back();
  _Schedule_Artificial_Arrival_Event();
}

void Journey::drop_off_escooter() {
  std::exchange(escooter_, nullptr)->put_back();
  end();
}

}  // namespace Person_Components::Implementations
