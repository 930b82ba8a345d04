#pragma once

#include <cstdint>

namespace Vehicle_Components::Types {

enum class TNC_Status : std::int32_t {
  IDLE = 0,
  PICKUP = 1,     // on the way there or at the curb
  DROPOFF = 2,    // the same
  CANCELLED = 3,  // no road leads on to where it was going
  REPOSITIONING = 4,
  CHARGING = 5,   // on the way to the station or there
  SERVICING = 6,  // the same
  CLEANING = 7,   // the same
  PARKING = 8,    // on the way only: a parked car is idle
  OUT_OF_SERVICE = -999,
};

// What a leg is for. "init_status" and "final_status" of its row hold the negative number.
enum class Type_Vehicle_TNC_Action : std::int32_t {
  PICKUP_TRIP = 1,
  DROPOFF_TRIP,
  REPOSITION_TRIP,
  CHARGING_TRIP,
  SERVICE_TRIP,
  CLEANING_TRIP,
  PARKING_TRIP,
};

}  // namespace Vehicle_Components::Types
using Vehicle_Components::Types::TNC_Status;
using Vehicle_Components::Types::Type_Vehicle_TNC_Action;
