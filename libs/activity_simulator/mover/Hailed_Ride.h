#pragma once

#include "core/Allocation.h"
#include "core/Model.h"
#include "transit_agencies_operations/Passenger.h"

namespace velmora {

class Journey;

// A ride in a hailed car: a whole trip by taxi, or one leg of a trip in the multimodal network, which then goes on. The
// operator ends every wait and every ride, at the latest when it closes before the end of the run.
class Hailed_Ride {
 public:
  explicit Hailed_Ride(Journey& journey) : journey_(journey) {}

  // Orders a taxi for the whole trip.
  void _schedule_person_movements_using_TNC();
  // Asks for a ride over the plan's next links. False, and nothing else, if no operator offers it.
  bool hail_for_leg();
  // From the order until the ride ends or is refused.
  bool is_ordered() const { return _tnc_request; }

  void _person_boarded_tnc();
  // No car comes after all.
  void be_refused();
  // Returns the seconds that the person walks from the car, after which it has arrived.
  float _person_deboarded_tnc(const Drop_Off& drop_off);
  void _person_arrived_after_tnc();

 private:
  void wait_for_ride(Owned<TNC_Request> request);

  Journey& journey_;
  TNC_Request* _tnc_request = nullptr;  // its operator's
};

}  // namespace velmora
