#pragma once

#include "core/Model.h"
#include "core/Sub_Iterations.h"

namespace velmora {

class Journey;

// A trip in the person's own car: on foot to where it stands, by car to where it will be parked, and on foot to the
// activity. The journey's plan leads from the one place to the other.
class Drive {
 public:
  explicit Drive(Journey& journey) : journey_(journey) {}

  // Before the trip is routed: gives the plan its ends, and has a space reserved.
  void prepare();
  void set_out();
  // Takes the next step, which one of these two has scheduled.
  void take_step(sub_iteration::Step step);

  // The car has arrived. Returns the facility in which it is left, and the person walks on; without one it returns
  // null, and does nothing.
  Parking* walk_from_parking_lot();
  // The trip has ended without that, so nobody needs the space that is kept for the car.
  void give_up_space();
  // Whether the person would borrow an e-scooter there. That call draws it beforehand: the facility asks under its
  // lock, when the person's turn can't be taken any more.
  bool would_borrow_escooter() const { return would_borrow_escooter_; }
  // Before that the driver is still on the way to the car, or there is no road to drive on.
  bool has_driven_off() const { return has_driven_off_; }

  Parking* _destination_parking = nullptr;  // where a space is kept for the car

 private:
  void _plan_for_parking_at_destination();
  void _walk_to_parking_lot();
  void drive_off();

  Journey& journey_;
  bool would_borrow_escooter_ = false;
  bool has_driven_off_ = false;
};

}  // namespace velmora
