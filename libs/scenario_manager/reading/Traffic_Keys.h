#pragma once

#include <map>

#include "scenario_manager/Scenario_Types.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// The keys of traffic flow, intersections and network events.
struct Traffic_Keys {
  // Traffic flow model
  Link_Components::Types::Traffic_Flow_Model traffic_model{};
  Scenario_Components::Types::MergingMode merging_mode{};
  int lagrangian_coordinates_sub_steps = 0;
  double traffic_scale_factor = 0;
  bool scale_traffic_flow_to_demand = false;
  bool use_traffic_api = false;
  bool api_strict_cv = false;
  bool traffic_midblock_start_end = false;
  bool force_no_street_parking_in_all_links = false;
  bool curb_hold_for_curb_time = false;
  float curb_time_sov_seconds = 0;
  float curb_time_tnc_seconds = 0;
  float curb_time_freight_seconds = 0;
  double curb_lanes_blocked = 0;
  double speed_delta_logging = 0;
  bool piecewise_linear_fd = false;
  float beta_piecewise_linear_fd = 0;
  float gamma_piecewise_linear_fd = 0;
  float minimum_pocket_length_lc = 0;
  float minimum_link_length_meters = 0;
  float minimum_spacing_origin_loading = 0;
  bool lc_bounds_in_acceleration = false;
  float max_acc_meters_per_sec_square = 0;
  float max_dec_meters_per_sec_square = 0;
  std::map<Vehicle_Type_Keys, float> spacing_shift_by_mode;
  float jam_density = 0;
  bool jam_density_constraints_enforced = false;
  bool maximum_flow_rate_constraints_enforced = false;

  // Capacity and intersections
  float capacity_adjustment_highway = 0;
  float capacity_adjustment_arterial = 0;
  bool simulate_cacc = false;
  float cacc_capacity_adjustment_alpha = 0;
  float cacc_capacity_adjustment_beta = 0;
  float cacc_capacity_adjustment_alpha_expressway = 0;
  float cacc_capacity_adjustment_alpha_arterial = 0;
  double capacity_expressway = 0;
  double capacity_arterial = 0;
  double capacity_local = 0;
  int pocket_size_expressway = 0;
  int pocket_size_arterial = 0;
  int pocket_size_local = 0;
  float threshold_conflicting_all_stop_seconds = 0;
  float threshold_conflicting_two_way_stop_seconds = 0;
  float threshold_conflicting_signalized_seconds = 0;
  int node_control_flag = 0;
  bool ramp_metering_flag = false;
  bool turn_on_red = false;
  bool left_hand_driving = false;           // from the supply database
  int restricted_lanes_link_id_offset = 0;  // from the supply database

  // Traffic management and network events
  bool use_tmc = false;
  bool use_network_events = false;
  float accident_event_duration_reduction = 0;
};

}  // namespace velmora
