// What a ride to or from transit in a hailed car takes, as a multimodal search expects it in the global network.
#pragma once

#include "core/Model.h"
#include "routing/multimodal/Routing_Data.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"

namespace velmora {

struct Hailed_Stretch {
  float metres;
  float seconds;
  // Only if the ride starts with it:
  const Link* hailed_from = nullptr;  // to whose zone the car comes
  float elapsed = 0;                  // seconds since the trip began
  int vehicles = 1;                   // of the trip, with this one
};

struct Hailed_Price {
  float money;        // dollars
  float wait = 0;     // seconds until the car comes
  float penalty = 0;  // of a change from another vehicle
  float cost = 0;     // weighted seconds of all but the money
};

Hailed_Price price_of(const Hailed_Stretch& stretch, const Routing_Data& data);

// Whether people may walk on after so many rides, which took `car_time` in all: from a `road`, or from a walkway or
// vehicle if that is null.
inline bool may_walk_after_rides(int rides, float car_time, const Link* road, const Routing_Data& data) {
  if (rides == 0) return true;
  return static_cast<float>(rides) * data.fmlm_min_drive_time < car_time &&
         (!road || _Evaluate_FMLM_Availability(*road));
}

}  // namespace velmora
