#pragma once

#include <filesystem>
#include <string>

#include "core/Units.h"

namespace velmora {

// The keys of ride-hailing, parking, electric vehicles and freight.
struct Service_Keys {
  // Ride-hailing and e-scooters
  bool use_micromobility = false;
  bool multimodal_trip_interruption_scenario = false;
  bool use_tnc_system = false;
  bool tnc_feedback = false;
  float fmlm_success_prop_cutoff = 0;
  int fmlm_min_attempts_cutoff = 0;
  float tnc_surge_change_duration_minutes = 0;
  bool use_TNC_pooling_model = false;
  std::filesystem::path pooling_model_file;
  bool quendar_use_link_for_od = false;

  // Parking
  bool simulate_parking = false;
  std::string parking_choice_model_file;
  bool exact_parking_search = false;
  bool dump_parking_choices = false;
  float garage_dist_threshold_miles = 0;  // read in miles, held in metres
  int n_garage_choices = 0;
  int n_choices_when_cruising = 0;
  float cruising_parking_dist_threshold_miles = 0;  // read in miles, held in metres
  bool use_walk_router_for_parking = false;

  // Electric vehicles and charging stations
  bool EV_charging = false;
  bool EV_consumption_only = false;
  bool EV_fixed_consumption = false;
  int EV_station_selection_strategy = 0;
  int EV_home_charging_strategy = 0;
  Watt_Hours_Per_Mile EV_default_Wh_per_mile{0};
  bool EV_write_all_trajectories = false;
  bool use_retail_electricity_rates = false;
  std::filesystem::path ML_model_filename;
  bool use_ML_model_for_battery_discharge = false;
  bool GENERATE_EVCS = false;
  std::filesystem::path evcs_generator_file_name;
  bool Public_Charger_Access_For_Fleets = false;
  bool Private_Charger_Access_For_PVs = false;

  // Freight and long-distance trips
  bool use_freight_model = false;
  bool synthesize_b2b_demand = false;
  bool model_b2b_delivery = false;
  float long_distance_trip_threshold_in_miles = 0;
  float long_distance_freight_stopping_penalty = 0;
  float long_distance_passenger_stopping_penalty = 0;
};

}  // namespace velmora
