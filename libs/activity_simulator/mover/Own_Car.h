#pragma once

#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// Whether a trip by this mode starts in the person's own car.
constexpr bool takes_own_car(Vehicle_Type_Keys mode) {
  return mode == Vehicle_Type_Keys::SOV || is_drive_to_transit(mode);
}

// The car of the household that a person has taken, from leaving home in it until being back, and where it stands.
// For the person's turn.
class Own_Car {
 public:
  // Null while the person has none.
  Vehicle* vehicle() const { return vehicle_; }

  // Gives a person at home the first free car, if the household has one.
  void take(Person& person);
  // Whether a car of the household stands free.
  static bool is_one_free(const Household& household);
  // Returns the car to the household at home, and plugs it in there if it can be.
  void hand_back(Person& person);

  // Notes that the car stands in a facility while its driver is at `place`.
  void leave_in(Parking& facility, const Activity_Location& place);
  // Notes that it stands on a road, not in a facility. `walkway` is the link on which one walks to it, if there is one.
  void leave_on(Link* road, Link* walkway = nullptr);
  // Whether a driver who is at `place` can get in without walking to the car.
  bool stands_at(const Activity_Location& place) const;
  // Whether the person has a car and walks from `place` to it: within "walkThreshold", or if it was parked for this
  // place. One that stands farther away counts as brought home.
  bool is_near(const Activity_Location& place) const;
  // Whether the person has a car that is due at a charging station.
  bool is_to_charge() const;
  // Takes the car out of its facility, if it is in one, and forgets the place and the e-scooter.
  void unpark();
  // Unparks the car, and puts it on the plan's next link.
  void drive(Movement_Plan& plan);
  // For a trip that ends without having been driven: the car leaves where it stands, with all its energy.
  void skip_drive(Movement_Plan& plan);
  // Takes the car out of the queue of the station at which it charges, if it does.
  void unplug();

  // Where it stands; all null while it is driven or at home.
  Parking* _current_parking = nullptr;
  Link* _parking_link = nullptr;
  Link* _parking_walk_link = nullptr;
  bool _escooter_parking_access = false;  // the person has borrowed an e-scooter at the facility

 private:
  Vehicle* vehicle_ = nullptr;
  const Activity_Location* parked_for_ = nullptr;
};

}  // namespace velmora
