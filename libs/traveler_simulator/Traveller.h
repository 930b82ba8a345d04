#pragma once

#include <memory>
#include <optional>

#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora::io {
struct Person;
}

namespace velmora {

// What a vehicle has to know of an activity in its driver's schedule. Times are seconds from the start of the run.
struct Activity_Outline {
  enum Kind { at_home, pick_up_or_drop_off, charging, other };

  Kind kind = other;
  Activity_Location* location = nullptr;  // null while it isn't chosen
  float start = 0;
  float duration = 0;
  std::optional<Vehicle_Type_Keys> mode = {};  // of the trip that leads to it, if there is one
};

// A visit to a charging station that a driver is to fit into the day.
struct Charging_Stop {
  Activity_Location* location;
  float departure;
  float start;
  float duration;
};

// What a plan asks of the person who makes the trip, and a vehicle of its driver. It is asked on whichever worker moves
// the vehicle.
class Traveller {
 public:
  virtual std::shared_ptr<io::Person> person_record() const = 0;
  virtual Activity_Location* home_location() const = 0;

  // With 0 the activity that the trip leads to, with 1 the one after it, and so on; none beyond the schedule's end.
  virtual std::optional<Activity_Outline> activity_ahead(int n) const = 0;
  virtual void add_charging_stop(const Charging_Stop& stop) = 0;

  // The trip's plan has been given this mode.
  virtual void trip_mode_changed(Vehicle_Type_Keys mode) = 0;
  // The drive has ended where it was to, or wherever the vehicle was taken off the road. Stamping the arrival and
  // recording the trip are left to the traveller.
  virtual void _Arrive_At_Activity() = 0;

  // The facility in which a space is kept for the car, or null.
  virtual Parking* destination_parking() const = 0;
  virtual void destination_parking(Parking& reserved) = 0;
  // The drive has ended, and the car may be parked. Returns the facility in which the traveller leaves it: then the
  // walk from there is on its way, and `_Arrive_At_Activity` isn't called. Null if no space is kept for the car.
  virtual Parking* _check_if_parked_at_destination() = 0;
  // Asked under the lock of a facility that has an e-scooter to lend: whether the traveller takes it.
  virtual bool borrow_escooter() = 0;

  // On a trip by car and transit: the car has entered a link; it has reached the end of its last road, on the way to
  // transit; or on the way back, just before the trip ends.
  virtual void _person_trajectory_update() = 0;
  virtual void _person_switching_to_transit() = 0;
  virtual void drive_from_transit_ended() = 0;

 protected:
  ~Traveller() = default;
};

}  // namespace velmora
