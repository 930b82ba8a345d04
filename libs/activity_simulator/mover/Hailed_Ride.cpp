// A ride in a hailed car: a whole trip by taxi, or one leg of a trip by transit.
#include "activity_simulator/mover/Clock.h"
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/mover/Parking_Legs.h"
#include "activity_simulator/persons/Person.h"
#include "traveler_simulator/Movement_Plan.h"

namespace Person_Components::Implementations {

bool Journey::hail_ride() { return false; }

void Journey::_schedule_person_movements_using_TNC() {
  if (hail_ride())
    person_._mover._is_moving = false;
  else
    _Schedule_Artificial_Arrival_Event();
}

void Journey::_person_boarded_tnc() {
  person_._mover._is_moving = true;
  if (multimodal_)
    multimodal_->board_hailed_car();
  else
    plan_->departed_time = now();
}

float Journey::alighted(const Types::Drop_Off& drop_off) {
  const Person::Turn turn(person_);
  plan_->total_money += drop_off.fare;
  const float walk = drop_off.walk_from == drop_off.walk_to
                         ? 0
                         : _Get_Walking_Trajectory_and_TTime(*plan_, *drop_off.walk_from, *drop_off.walk_to,
                                                             {.side = Walking_Leg::egress});
  go_on_at(now() + walk, velmora::sub_iteration::end_of_hailed_ride);
  return walk;
}

void Journey::_person_arrived_after_tnc() { multimodal_ ? multimodal_->leave_hailed_car() : end(); }

}  // namespace Person_Components::Implementations
