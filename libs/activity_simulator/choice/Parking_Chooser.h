#pragma once

#include "core/Model.h"

namespace Person_Components::Implementations {

// Chooses where a driver leaves the car, before the trip. Whoever sets out without a space looks for one near the end
// of the route: see `vehicle/Parking_Search.h`. For the person's turn.
class Parking_Chooser_Implementation {
 public:
  explicit Parking_Chooser_Implementation(Person& person) : person_(person) {}

  // Chooses between the nearest place on the street and the garages around the activity, and reserves a space for the
  // person's vehicle. Null if there is no facility, or if it refuses. With "dump_parking_choices" the options go into
  // the demand records, which tell whether `departure` (seconds) lies in a peak. Fatal for a person without a vehicle.
  Parking* _Choose_Parking(const Activity_Plan& activity, float departure);

 private:
  Person& person_;
};

}  // namespace Person_Components::Implementations

using Parking_Chooser = Person_Components::Implementations::Parking_Chooser_Implementation;
