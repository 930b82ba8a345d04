/*
 * Loads the vehicle types of the demand database once, in the constructor, and then answers
 * look-ups by id from memory. A row is translated together with the rows it refers to: cost, class
 * and automation for any vehicle, but battery and energy inputs only for one that runs on its
 * battery alone. A name that can't be translated or a number out of range ends the loading. The
 * map doesn't change after construction.
 */
#include "population/Vehicle_Types.h"

#include <cmath>
#include <limits>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "database_schema/demand/Vehicles.h"
#include "io/Tables.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Vehicle_Attribute_Keys.h"

namespace velmora {
namespace {

using namespace Vehicle_Components::Types;

// Upper bound for values that are kept as float; a larger one would have no finite float.
constexpr double largest = std::numeric_limits<float>::max();
constexpr float smallest_battery = 1000;  // Wh

// Only the two BEV keys count; with any other powertrain the vehicle gets no battery capacity and
// no energy inputs.
bool runs_on_battery(const io::Powertrain_Type& row) {
  const Table_Row at = {"Powertrain_Type", static_cast<std::int64_t>(row.type_id)};
  const Powertrain_Type_Keys key = at.converted("type", row.type, powertrainTypeFromString);
  return key == Powertrain_Type_Keys::BEV || key == Powertrain_Type_Keys::BEV_SHORT;
}

EPA_Vehicle_Class_Keys class_of(const io::Vehicle_Class& row) {
  const Table_Row at = {"Vehicle_Class", static_cast<std::int64_t>(row.class_id)};
  return at.converted("class_type", row.class_type, vehClassFromString);
}

void set_automation(Vehicle_Characteristics& vehicle, const io::Automation_Type& row) {
  const Table_Row at = {"Automation_Type", static_cast<std::int64_t>(row.type_id)};
  vehicle.automation_level = static_cast<int>(at.converted("type", row.type, automationLevelFromString));
  vehicle.connected = row.connected_signal;
}

// A missing reference gives 0. Works for records whose key is called type_id, which is why the
// vehicle class isn't read through it.
template <class Record>
int id_of(const std::shared_ptr<Record>& row) {
  return row ? static_cast<int>(row->type_id) : 0;
}

// The features must be there, which type_of checks before the call. The arrays carry no names, so
// a value is known only by its position and the order must stay as it is.
void set_energy_use(Vehicle_Characteristics& vehicle, const io::Vehicle_Type& type) {
  const io::EV_Features& ev = *type.ev_features_id;
  const Table_Row row = {"EV_Features", ev.ev_features_id};
  vehicle.energy_parameters = {row.number("veh_mass", ev.veh_mass), row.number("veh_accelec_pwr", ev.veh_accelec_pwr),
                               row.number("veh_mot_pwrmax", ev.veh_mot_pwrmax),
                               row.number("veh_fd_ratio", ev.veh_fd_ratio)};
  vehicle.energy_codes = {type.vehicle_class ? type.vehicle_class->ev_ml_class : 0, id_of(type.powertrain_type),
                          id_of(type.fuel_type), id_of(type.automation_type)};
  vehicle.energy_features = {ev.veh_mass,        ev.veh_whl_roll1,  ev.veh_chas_fa,     ev.veh_chas_cd,
                             ev.veh_accelec_pwr, ev.veh_fd_ratio,   ev.veh_eng_pwrmax,  ev.veh_eng_effmax,
                             ev.veh_mot_pwrmax,  ev.veh_mot_effmax, ev.veh_mot2_pwrmax, ev.veh_mot2_effmax,
                             ev.veh_ess_pwrmax,  ev.veh_ess_energy, ev.veh_gb_nb,       ev.veh_gb_effmax};
  for (float& feature : vehicle.energy_features)
    if (std::isnan(feature)) feature = 0;  // such as the engine of a car that has none
}

Vehicle_Types::Type type_of(const io::Vehicle_Type& row) {
  const Table_Row at = {"Vehicle_Type", static_cast<std::int64_t>(row.type_id)};
  Vehicle_Types::Type type;
  Vehicle_Characteristics& vehicle = type.characteristics;
  vehicle.operating_cost_per_mile = at.number("operating_cost_per_mile", row.operating_cost_per_mile, 0, largest);
  if (row.vehicle_class) vehicle.epa_class = class_of(*row.vehicle_class);
  if (row.automation_type) set_automation(vehicle, *row.automation_type);
  // Leaves the capacity at 0, by which others can tell that this vehicle doesn't run on its
  // battery alone.
  if (!row.powertrain_type || !runs_on_battery(*row.powertrain_type)) return type;

  if (!row.ev_features_id) THROW_FATAL_ERROR(at.at("ev_features_id") << "an electric vehicle needs its features.");
  const io::EV_Features& features = *row.ev_features_id;
  const Table_Row battery = {"EV_Features", features.ev_features_id};
  type.battery_capacity = battery.number("veh_ess_energy", features.veh_ess_energy, 1, largest);
  // A battery of 60 kWh entered as 60 lies within the permitted range and is only warned about;
  // 60000 passes without a word.
  if (type.battery_capacity < smallest_battery)
    Log::warnStream() << battery.at("veh_ess_energy") << "no car has a battery of " << type.battery_capacity
                      << " Wh. The column is in Wh, not in kWh.";
  set_energy_use(vehicle, row);
  return type;
}

}  // namespace

Vehicle_Types::Vehicle_Types(const io::Database& demand) {
  // One transaction spans the whole loading, including the rows that a type refers to.
  io::run_in_transaction(*demand, [&] {
    io::for_each_row<io::Vehicle_Type>(demand, "Vehicle_Type",
                                       [&](const io::Vehicle_Type& row) { types_[row.type_id] = type_of(row); });
  });
}

// The pointer leads into the map and stays good as long as this object lives, because no entry is
// added or removed after construction.
const Vehicle_Types::Type* Vehicle_Types::find(std::int64_t id) const {
  const auto found = types_.find(id);
  return found == types_.end() ? nullptr : &found->second;
}

}  // namespace velmora
