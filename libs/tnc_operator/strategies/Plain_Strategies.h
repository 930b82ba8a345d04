// One plain version of each strategy: enough to run a fleet. An operator starts with them.
#pragma once

#include "tnc_operator/strategies/Strategies.h"
#include "traffic_simulator/places/Parking_Type.h"

namespace velmora {

// Chooses the car with which its way and those of all parties, the new one's too, grow least together, in straight
// lines. So rides are shared where that saves more miles than it costs the riders.
class Least_Detour_Assignment final : public Assignment_Strategy {
 public:
  TNC_Vehicle* _choose_vehicle(const TNC_Request& request, std::span<TNC_Vehicle* const> offers) override;

  float max_miles_to_pickup = 10;  // by way of the stops before it
};

// By time and distance.
class Metered_Fare final : public Fare_Strategy {
 public:
  float _get_fare(TNC_Request& request, TNC_Service_Types service, float travel_time, float distance) const override;

  float base = 2.5f;
  float per_mile = 1;
  float per_minute = 0.25f;
  float luxury_factor = 2;
  float pooling_discount = 0.25f;  // the share that a passenger who is willing to pool needn't pay
};

class Threshold_Charging final : public Charging_Strategy {
 public:
  bool charges_at_once(float state_of_charge) const override { return state_of_charge < at_once_below; }
  bool charges_when_idle(float state_of_charge) const override { return state_of_charge < when_idle_below; }

  float at_once_below = 20;
  float when_idle_below = 50;
};

// One service a day, and a cleaning after every so many tours. A trip without riders, such as to park, is a tour too.
class Regular_Service final : public Service_Strategy {
 public:
  bool is_due(bool cleaning, unsigned tours_completed, unsigned service_stops) const override;

  unsigned tours_between_cleanings = 0;  // 0: it is never cleaned
};

// The nearest facility of the preferred type that has room, or else of any type.
class Nearest_Parking final : public Parking_Strategy {
 public:
  Parking* choose_facility(const TNC_Vehicle& car) const override;

  Parking_Components::Types::PARKING_TYPE preferred_type = Parking_Components::Types::PARKING_TYPE::STREET;
};

Strategies plain_strategies();

}  // namespace velmora
