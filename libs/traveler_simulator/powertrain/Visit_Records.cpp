/*
 * Turns a finished station visit into rows for the demand database. `record_visit` is the entry:
 * it stops early if the records are closed, then adds a service row, a charging row, both or
 * neither, depending on which parts the visit holds. Times pass through `second_of_day` on the
 * way, and the vehicle's own record is attached to each row.
 */
#include "traveler_simulator/powertrain/Visit_Records.h"

#include <utility>

#include "database_schema/demand/Station_Visits.h"
#include "io/Demand_Records.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traveler_simulator/Traveller.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

// The fraction of a second is cut off, not rounded: a clock time of 100.9 is written as 100.
int second_of_day(float time) { return static_cast<int>(clock_time(the_scenario(), time)); }

// Rows from here are marked as those of a TNC vehicle without a test, and a negative battery is
// stored as an artificial move. The powertrain is not read.
void add_service_record(const Service_Record& stay, const Vehicle& vehicle) {
  the_demand_records().add(io::TNC_Servicing{.Station_ID = stay.station_id,
                                             .vehicle = vehicle.record,
                                             .Time_In = second_of_day(stay.time_in),
                                             .Time_Out = second_of_day(stay.time_out),
                                             .Location_Type = "Station - Service",
                                             .Is_TNC_Vehicle = 1,
                                             .Is_Cleaning_Only = stay.is_cleaning_only,
                                             .Is_Artificial_Move = stay.is_negative_battery,
                                             .Time_Start = second_of_day(stay.time_start)});
}

}  // namespace

// Reads the powertrain for the home charger, so the vehicle must have one. Whether the records are
// open is left to the caller. The designated initialisers have to keep the order of the row's
// members.
void _Add_EV_Station_Charging_Record(const EV_Charging_Record& stay, const Vehicle& vehicle,
                                     std::shared_ptr<io::Person> person) {
  the_demand_records().add(io::EV_Charging{.Station_ID = stay.station_id,
                                           .Location = stay.location_id,
                                           .Charging_Fleet_Type = chargingFleetTypeToString(stay.fleet_type),
                                           .Charging_Station_Type = chargingStationTypeToString(stay.station_type),
                                           .Has_Residential_Charging = vehicle.powertrain->has_home_charger,
                                           .vehicle = vehicle.record,
                                           .person = std::move(person),
                                           .Input_Power = stay.input_power,
                                           .Time_In = second_of_day(stay.time_in),
                                           .Time_Start = second_of_day(stay.time_start),
                                           .Time_Out = second_of_day(stay.time_out),
                                           .Energy_In_Wh = stay.energy_in_wh,
                                           .Energy_Out_Wh = stay.energy_out_wh,
                                           .Battery_In = stay.battery_in,
                                           .Battery_Out = stay.battery_out,
                                           .Charged_Money = stay.charged_money,
                                           .Miles_In = stay.miles_in,
                                           .Miles_Out = stay.miles_out,
                                           .Is_Negative_Battery = stay.is_negative_battery});
}

void record_visit(const Vehicle& vehicle, const Ended_Visit& visit) {
  if (!the_demand_records().is_open()) return;
  if (visit.service) add_service_record(*visit.service, vehicle);
  if (!visit.charging) return;
  // The driver is looked up now, not taken from the stay; a vehicle without one leaves a row
  // without a person.
  const Traveller* const driver = vehicle.driver();
  _Add_EV_Station_Charging_Record(*visit.charging, vehicle, driver ? driver->person_record() : nullptr);
}

}  // namespace velmora
