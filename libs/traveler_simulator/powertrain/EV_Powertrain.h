#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "core/Model.h"
#include "traffic_simulator/places/Place_Search.h"
#include "traffic_simulator/places/charging/Charging_Customer.h"

namespace Vehicle_Components::Implementations {

// What makes a vehicle electric: its battery, the energy that links take from it, and the choice of where to charge.
// For the thread that moves the vehicle. It is the customer of the stations that a private car visits.
class EV_Powertrain_Implementation final : public Charging_Customer {
 public:
  // A battery without capacity is fatal. The vehicle owns its powertrain.
  EV_Powertrain_Implementation(Vehicle& vehicle, const Types::Battery& initial_battery, bool home_charger = false);

  // Takes the energy for the current link of the vehicle's plan from the battery, and notes it on the plan's unit.
  // Once for each link, at the moment of leaving it.
  void calculate_energy_use_on_current_link();

  // For a private car that arrives at an activity: the station at which to charge before the next one, or null. With a
  // station it has set the battery's target.
  EV_Charging_Station* _make_charging_decision();

  // Has the driver go to the station after the activity, and sets `target_station`, unless the schedule forbids it.
  void _schedule_charging_activity(EV_Charging_Station& station);

  // The best of the stations near either end of a trip; the scenario may have one built. Fatal if there is none.
  EV_Charging_Station& _find_nearest_charging_station(const Activity_Location& origin,
                                                      const Activity_Location& destination);

  // The same for a fleet vehicle that stands at `location`.
  EV_Charging_Station& _find_nearest_charging_station_fleet(Activity_Location& location);

  // Plugs the car in at home, for its present driver.
  void start_home_charging(const Activity_Location& home);
  // If it is plugged in there, adds the energy since then and records the stay; under "EV_home_charging_strategy" 1 it
  // only unplugs.
  void end_home_charging();
  bool is_charging_at_home() const { return home_stay_ != nullptr; }

  std::int64_t customer_id() const override;
  Types::Battery* battery_to_charge() override { return &battery; }
  // Records the visit, and forgets `target_station`.
  void visit_ended(const EV_Charging_Station_Components::Implementations::Ended_Visit& visit) override;

  Types::Battery battery;
  bool has_home_charger;
  EV_Charging_Station* target_station = nullptr;  // from the scheduling of a charging stop until its visit ends

 private:
  struct Home_Stay;

  Vehicle& vehicle_;
  float energy_used_ = 0;  // watt-hours
  float miles_driven_ = 0;
  std::unique_ptr<Home_Stay> home_stay_;
};

}  // namespace Vehicle_Components::Implementations
