#pragma once

#include "core/Model.h"
#include "core/Sub_Iterations.h"

namespace velmora {

class Journey;

// A trip on a dockless e-scooter. Without a free one nearby, or a way to ride it, the trip isn't simulated.
class Escooter_Ride {
 public:
  explicit Escooter_Ride(Journey& journey) : journey_(journey) {}

  void _schedule_person_movements_using_micromobility();
  // Takes the step that the ride has named.
  void take_step(sub_iteration::Step step);
  // Leaves the e-scooter where it is, if the person has one.
  void leave_escooter();

 private:
  void claim_escooter();
  void plan_ride();
  void ride();

  Journey& journey_;
  Micromobility_Vehicle* escooter_ = nullptr;
  float departure_ = 0;
};

}  // namespace velmora
