// What goes out of a battery on the road, and into it at home.
#include "traveler_simulator/powertrain/EV_Powertrain.h"

#include <algorithm>
#include <utility>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Traveller.h"
#include "traveler_simulator/powertrain/Link_Energy.h"
#include "traveler_simulator/powertrain/Station_Choice.h"
#include "traveler_simulator/powertrain/Visit_Records.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Vehicle_Components::Implementations {
namespace {

// The same for each home; `end_home_charging` reckons with it over the whole stay.
constexpr float home_charger_power = 7200;  // watts
constexpr int home_strategy_without_charging = 1;
// Over a shorter distance, what a vehicle has used says little.
constexpr float miles_to_know_consumption = 5;

}  // namespace

// The battery is copied, so each vehicle drains its own.
EV_Powertrain::EV_Powertrain_Implementation(Vehicle& vehicle, const Battery& initial_battery, bool home_charger)
    : battery(initial_battery), has_home_charger(home_charger), vehicle_(vehicle) {
  // The negation also catches a capacity that isn't a number. Later code divides by it.
  if (!(battery.capacity > 0))
    THROW_FATAL_ERROR("The battery of vehicle " << vehicle.vehicle_id << " has no capacity.");
  // Nothing has been driven yet, so `consumption_rate` gives the default here: 60,000 Wh at 300 Wh
  // a mile make 200 miles.
  if (battery.full_charge_range <= 0) battery.full_charge_range = battery.capacity / consumption_rate();
  // Before the run, not when the first battery runs low.
  if (vehicle.use == Vehicle_Use::household && charges_at_stations()) Station_Choice::check_strategy();
}

// The vehicle must have a plan. Without a current link nothing is taken.
void EV_Powertrain::calculate_energy_use_on_current_link() {
  Movement_Plan& plan = *vehicle_.movement_plan();
  if (!plan._current_link()) return;

  Trajectory_Unit& unit = plan.trajectory_container[plan.current_trajectory_index];
  // The level before the link has to be noted before the battery is drained below.
  unit.energy_before = battery.energy;
  unit.soc_before = battery.state_of_charge();
  unit.energy_used = energy_on_current_link(plan, vehicle_.characteristics());
  battery.charge(-unit.energy_used);  // braking may give some back
  // These two totals run over all trips of the vehicle and feed `consumption_rate`. They must grow
  // together, or the rate would be wrong.
  energy_used_ += unit.energy_used;
  miles_driven_ += meters_to_miles(unit.link->length);
}

void EV_Powertrain::check_energy_of_trip() {
  // One warning for each vehicle is enough, and later trips needn't be summed.
  if (has_been_named_) return;
  float used = 0;
  // Units that were never driven hold 0 and don't matter. With 50, -80 and 10 the sum is -20, and
  // a gain of 20 Wh is logged.
  for (const Trajectory_Unit& unit : vehicle_.movement_plan()->trajectory_container) used += unit.energy_used;
  if (used >= 0) return;
  has_been_named_ = true;
  Log::warnStream() << "Vehicle " << vehicle_.vehicle_id << " has gained " << -used
                    << " Wh on a whole trip. The \"EV_Features\" of its type make it use too little energy.";
}

// With a default of 300, a car that used 2,400 Wh on 6 miles is reckoned at 400, and one that used
// 1,500 at 300. The least distance also rules out a division by 0.
float EV_Powertrain::consumption_rate() const {
  const float least = the_scenario().EV_default_Wh_per_mile.value();
  return miles_driven_ > miles_to_know_consumption ? std::max(energy_used_ / miles_driven_, least) : least;
}

void EV_Powertrain::start_home_charging(const Activity_Location& home) {
  // A stay that is still open is settled first, or its energy and its record would be lost.
  end_home_charging();
  // Home and driver are kept as pointers, so both must outlive the stay.
  home_stay_ = {&home, vehicle_.driver(), now()};
}

void EV_Powertrain::end_home_charging() {
  // Taking the stay out first unplugs the car on every path, so a second call finds nothing and
  // does nothing.
  const std::optional<Home_Stay> stay = std::exchange(home_stay_, std::nullopt);
  if (!stay || the_scenario().EV_home_charging_strategy == home_strategy_without_charging) return;

  EV_Charging_Record record;
  record.location_id = stay->home->_uuid;
  record.fleet_type = EV_Charging_Station_Components::Types::Charging_Fleet_Type_Keys::PERSONAL;
  record.station_type = EV_Charging_Station_Components::Types::Charging_Station_Type_Keys::HOME;
  record.input_power = home_charger_power;
  // Charging starts on arrival; there is no wait for a plug at home.
  record.time_in = record.time_start = stay->since;
  // These levels must be read before `battery.charge` changes them. The battery may have come home
  // below 0, which the flag notes.
  record.energy_in_wh = battery.energy;
  record.battery_in = battery.state_of_charge();
  record.is_negative_battery = battery.energy < 0;

  const float now = velmora::now();
  // When the battery would be full: 7,200 Wh missing at 7,200 W take 3,600 s from the start.
  const float full_at = (battery.capacity - record.energy_in_wh) / record.input_power * 3600 + record.time_start;
  // Watts times seconds over 3600 give watt-hours: half an hour brings 3,600 Wh.
  battery.charge((now - record.time_start) * record.input_power / 3600);
  // The recorded end is the earlier of unplugging and a full battery, so a long night doesn't
  // count as charging throughout.
  record.time_out = std::min(now, full_at);
  record.energy_out_wh = battery.energy;
  record.battery_out = battery.state_of_charge();
  // The stay is recorded for the driver who plugged the car in, who need not be the present one.
  _Add_EV_Station_Charging_Record(record, vehicle_, stay->driver ? stay->driver->person_record() : nullptr);
}

std::int64_t EV_Powertrain::customer_id() const { return vehicle_.vehicle_id; }

void EV_Powertrain::visit_ended(const Ended_Visit& visit) {
  target_station = nullptr;
  record_visit(vehicle_, visit);
}

}  // namespace Vehicle_Components::Implementations
