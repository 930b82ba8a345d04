#pragma once

#include <filesystem>

#include "scenario_manager/Scenario_Types.h"

namespace velmora {

// The keys of routing, switching on the way and traveller information.
struct Routing_Keys {
  // Routing
  bool use_link_based_routing = false;
  bool time_dependent_routing = false;
  bool use_person_gaps = false;
  bool convergence_mode = false;
  bool time_dependent_routing_use_msa = false;
  bool build_link_to_link_trees = false;
  float time_dependent_routing_weight_shape = 0;
  float time_dependent_routing_weight_scale = 0;
  float time_dependent_routing_weight_factor = 0;
  float time_dependent_routing_weight_location = 0;
  float time_dependent_routing_gap_cap = 0;
  bool time_dependent_routing_link_based_gap = false;
  float time_dependent_routing_weight_shape_cv = 0;
  float time_dependent_routing_weight_scale_cv = 0;
  float time_dependent_routing_weight_factor_cv = 0;
  float time_dependent_routing_weight_location_cv = 0;
  float time_dependent_routing_gap_cap_cv = 0;
  bool time_dependent_routing_weight_factor_affects_calculation = false;
  bool time_dependent_routing_weight_factor_affects_choice = false;
  Scenario_Components::Types::GapCalculationStrategy time_dependent_routing_gap_calculation_strategy{};
  bool multimodal_routing = false;
  std::filesystem::path multimodal_routing_model_file;
  bool multimodal_network_input = false;

  // En-route switching and traveller information
  float pretrip_informed_market_share = 0;
  float realtime_informed_vehicle_market_share = 0;
  bool enroute_switching_enabled = false;
  float minimum_delay_ratio_for_enroute_switching = 0;
  float minimum_delay_ratio_for_look_ahead_enroute_switching = 0;
  float minimum_link_delay_ratio_for_enroute_switching = 0;
  float maximum_link_delay_ratio = 0;
  float minimum_delay_seconds_for_enroute_switching = 0;
  float minimum_delay_seconds_for_look_ahead_enroute_switching = 0;
  float minimum_link_delay_seconds_for_enroute_switching = 0;
  bool look_ahead_switching = false;
  float minimum_time_between_look_ahead_switches_seconds = 0;
  bool enroute_switching_on_excessive_delay = false;
  bool enroute_switching_use_cv_info = false;
  bool rsu_enabled_switching = false;
  bool fix_connectivity_penetration_rate_cv = false;
};

}  // namespace velmora
