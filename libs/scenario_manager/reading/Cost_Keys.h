#pragma once

#include <map>

#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// The keys of travel costs and tolls.
struct Cost_Keys {
  // Vehicle technology and travel costs
  float cav_vott_adjustment = 0;
  float rideshare_vott_adjustment = 0;
  bool do_cav_vott_adjustment = false;
  float non_car_propensity = 0;
  float rideshare_cost_per_mile = 0;
  float rideshare_cost_per_minute = 0;
  float rideshare_base_fare = 0;
  float tncandride_vott_adjustment = 0;
  float tncandride_cost_per_mile = 0;
  float tncandride_cost_per_minute = 0;
  float tncandride_base_fare = 0;
  float fuel_price = 0;
  float fuel_efficiency = 0;
  bool use_heterogenous_VOT = false;

  // Congestion pricing and managed lanes
  bool congestion_pricing = false;
  std::map<Vehicle_Type_Keys, float> toll_mdt_hdt_factors;
  int num_assignment_intervals_to_toll = 0;
  float congestion_toll_rate_dollar_per_hour = 0;
  float max_congestion_toll_per_mi = 0;
  bool cp_toll_on_highways_only = false;
  bool cp_toll_on_highways_and_arterials = false;
  bool managed_lanes = false;
  float managed_lanes_min_toll = 0;
  float managed_lanes_max_toll = 0;
  float managed_lanes_toll_intercept = 0;
  float managed_lanes_toll_speed_effect = 0;
};

}  // namespace velmora
