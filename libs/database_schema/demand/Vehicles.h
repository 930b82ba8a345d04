#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "database_schema/Column_Rules.h"
#include "database_schema/demand/Vehicle_Properties.h"

namespace velmora {
namespace io {

struct Vintage_Type;

// The parameters of the electric vehicles of one class, powertrain, fuel, automation and vintage.
#pragma db object
struct EV_Features {
#pragma db id
  int ev_features_id{};
  std::shared_ptr<Vehicle_Class> veh_class{};
  std::shared_ptr<Powertrain_Type> veh_pwt{};
  std::shared_ptr<Fuel_Type> veh_fuel{};
  std::shared_ptr<Automation_Type> veh_autolvl{};
  std::shared_ptr<Vintage_Type> veh_vintagelvl{};
  float veh_mass{};
  float veh_whl_roll1{};
  float veh_chas_fa{};
  float veh_chas_cd{};
  float veh_accelec_pwr{};
  float veh_fd_ratio{};
  float veh_eng_pwrmax{};
  float veh_eng_effmax{};
  float veh_mot_pwrmax{};
  float veh_mot_effmax{};
  float veh_mot2_pwrmax{};
  float veh_mot2_effmax{};
  float veh_ess_pwrmax{};
  float veh_ess_energy{};
  float veh_gb_nb{};
  float veh_gb_effmax{};
};

// A mode of travel.
#pragma db object
struct Mode {
#pragma db id
  int mode_id{};
  std::string mode_description{};
};

// An age group of vehicles.
#pragma db object
struct Vintage_Type {
#pragma db id
  std::uint64_t type_id{};
  std::string type{};
};

// One value of each vehicle property, and what it costs to run such a vehicle.
#pragma db object
struct Vehicle_Type {
#pragma db id
  std::uint64_t type_id{};
  std::shared_ptr<Vehicle_Class> vehicle_class{};
  std::shared_ptr<Connectivity_Type> connectivity_type{};
  std::shared_ptr<Powertrain_Type> powertrain_type{};
  std::shared_ptr<Automation_Type> automation_type{};
  std::shared_ptr<Fuel_Type> fuel_type{};
  std::shared_ptr<Vintage_Type> vintage_type{};
  std::shared_ptr<EV_Features> ev_features_id{};
  double operating_cost_per_mile{};
};

// A vehicle of a household or a fleet. No reference ties `type` and `fleet` to their tables.
#pragma db object
struct Vehicle {
#pragma db id auto
  std::int64_t vehicle_id{};
  int hhold{};
  int parking{};
  int L3_wtp{};
  int L4_wtp{};
  unsigned int type{};
  unsigned int fleet{};
  int subtype{};
};

}  // namespace io
}  // namespace velmora
