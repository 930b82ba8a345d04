#pragma once

#include <filesystem>

namespace velmora {

// The keys of planning and of the choice models.
struct Demand_Keys {
  bool aggregate_routing = false;
  bool do_planner_routing = false;
  bool utility_based_choice = false;
  std::filesystem::path activity_start_time_model_file_name;
  float min_return_home_activity_duration = 0;
  std::filesystem::path mode_choice_model_file;
  std::filesystem::path destination_choice_model_file;
  std::filesystem::path timing_choice_model_file;
  bool log_traveler_utility = false;
  bool use_router_on_mode_choice = false;
  float threshold_share_accessibility = 0;
};

}  // namespace velmora
