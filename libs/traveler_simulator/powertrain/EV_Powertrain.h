#pragma once

#include <cstdint>
#include <optional>

#include "core/Model.h"
#include "traffic_simulator/places/charging/Charging_Customer.h"
#include "traveler_simulator/Traveller.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Vehicle_Components::Implementations {

// What makes a vehicle electric: its battery, the energy that links take from it, and the choice of where to charge.
// For the thread that moves the vehicle. It is the customer of the stations that a private car visits.
class EV_Powertrain_Implementation final : public Charging_Customer {
 public:
  // A battery without capacity is fatal; one without a range gets that of "EV_default_Wh_per_mile".
  EV_Powertrain_Implementation(Vehicle& vehicle, const Battery& initial_battery, bool home_charger = false);

  // Takes the energy for the current link of the vehicle's plan from the battery, and notes it on the plan's unit.
  // Once for each link, at the moment of leaving it.
  void calculate_energy_use_on_current_link();
  // At the end of a trip. The first on which the vehicle has gained energy is named in the log.
  void check_energy_of_trip();

  // The watt-hours a mile to reckon with: what it has used so far, but no less than "EV_default_Wh_per_mile".
  float consumption_rate() const;

  // Whether vehicles charge at stations in this run: not without "EV_charging", nor with "EV_consumption_only".
  static bool charges_at_stations();

  // For a private car that arrives at an activity: whether it has to charge before the next one.
  struct Charging_Need {
    float target;  // percent
    Activity_Location& here;
    const Activity_Location& next;  // the same place unless the car is driven on
  };
  std::optional<Charging_Need> need_before_next_trip() const;
  // The station at which to do that, or null. With a station it has set the battery's target.
  EV_Charging_Station* _make_charging_decision();

  // Has the driver go to the station after the present activity, and sets `target_station`; false if the schedule
  // forbids it, or if the skims know no way there.
  bool _schedule_charging_activity(EV_Charging_Station& station);

  // The best of the stations near either end of a trip; the scenario may have one built. Fatal if there is none.
  EV_Charging_Station& _find_nearest_charging_station(Activity_Location& origin,
                                                      const Activity_Location& destination) const;

  // The same for a fleet vehicle that stands at `location`.
  EV_Charging_Station& _find_nearest_charging_station_fleet(Activity_Location& location) const;

  // Plugs the car in at home, for its present driver.
  void start_home_charging(const Activity_Location& home);
  // If it is plugged in there, adds the energy since then and records the stay; under "EV_home_charging_strategy" 1 it
  // only unplugs.
  void end_home_charging();

  std::int64_t customer_id() const override;
  Battery* battery_to_charge() override { return &battery; }
  // Records the visit, and forgets `target_station`.
  void visit_ended(const Ended_Visit& visit) override;

  Battery battery;
  const bool has_home_charger;
  EV_Charging_Station* target_station = nullptr;  // from the scheduling of a charging stop until its visit ends

 private:
  struct Home_Stay {
    const Activity_Location* home;
    const Traveller* driver;  // null if it has none
    float since;
  };

  // The state of charge to charge to for the drive from `here` to `next`; none if the battery does for it.
  std::optional<float> target_for_trip(const Traveller& driver, const Activity_Outline& here,
                                       const Activity_Outline& next) const;
  // The watt-hours for the drives after `next`, until the car is at home or at a station.
  float energy_after(const Traveller& driver, const Activity_Outline& next) const;
  float energy_between(const Activity_Location& origin, const Activity_Location& destination) const;

  Vehicle& vehicle_;
  float energy_used_ = 0;  // watt-hours
  float miles_driven_ = 0;
  bool has_been_named_ = false;         // as one that gains energy
  std::optional<Home_Stay> home_stay_;  // none unless it is plugged in at home
};

}  // namespace Vehicle_Components::Implementations
