// The keys of traffic flow and intersections, and the two settings that the supply database holds.
#include <climits>
#include <cmath>
#include <locale>
#include <map>
#include <sstream>
#include <string>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/String_Utilities.h"
#include "io/About_Model.h"
#include "io/Database.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace velmora {
namespace {

constexpr int default_lane_offset = 10'000'000;

std::map<std::string, float> default_multiclass_parameters() {
  return {
      {"av_reaction_multiplier_expressway", 1.0f},           {"av_reaction_multiplier_local", 1.0f},
      {"av_reaction_multiplier_signalized", 1.0f},           {"freight_cacc_reaction_time_multiplier_expressway", 1.0f},
      {"freight_cacc_reaction_time_multiplier_local", 1.0f}, {"freight_cacc_reaction_time_multiplier_signalized", 1.0f},
      {"freight_speed_multiplier_expressway", 1.0f},         {"freight_speed_multiplier_local", 1.0f},
      {"freight_speed_multiplier_signalized", 1.0f},
  };
}

// Link ids are derived from the offset, so it has to be exact; a double holds every int.
int lane_offset_of(const std::string& text) {
  std::istringstream stream(text);
  stream.imbue(std::locale::classic());
  double offset = -1;
  if (!(stream >> offset) || !(stream >> std::ws).eof() || offset < 0 || offset > INT_MAX ||
      offset != std::trunc(offset))
    THROW_FATAL_ERROR(
        "Supply: About_Model gives \""
        << text
        << "\" as the \"infovalue\" of \"restricted_lanes_link_id_offset\", which has to be a whole number from 0 to "
        << INT_MAX << '.');
  return static_cast<int>(offset);
}

std::string read_setting(const io::Database& supply, const std::string& name, const std::string& fallback) {
  try {
    return io::read_about_model_tx(supply, name, fallback);
  } catch (const odb::exception& error) {
    THROW_FATAL_ERROR("Supply: \"" << name << "\" can't be read from the About_Model table: " << error.what());
  }
}

}  // namespace

void Scenario_Reader::read_capacity_adjustments() {
  READ_KEY(capacity_adjustment_highway, 1.0f);
  READ_KEY(capacity_adjustment_arterial, 1.0f);
  require_positive("capacity_adjustment_highway", scenario_.capacity_adjustment_highway);
  require_positive("capacity_adjustment_arterial", scenario_.capacity_adjustment_arterial);
  READ_KEY(flexible_work_percentage, 0.12f);
  READ_KEY(simulate_cacc, false);
  READ_KEY(cacc_capacity_adjustment_alpha, 1.0121f);
  READ_KEY(cacc_capacity_adjustment_beta, 2.4697f);
  READ_KEY(cacc_capacity_adjustment_alpha_expressway, 1.0121f);
  READ_KEY(cacc_capacity_adjustment_alpha_arterial, 1.0f);
}

void Scenario_Reader::read_traffic_model() {
  scenario_.traffic_model =
      Link_Components::Types::trafficFlowModelFromString(read_text("traffic_model", "MESOSCOPIC"));
  READ_KEY(traffic_scale_factor, 1.0);
  require_positive("traffic_scale_factor", scenario_.traffic_scale_factor);
  if (scenario_.traffic_scale_factor > 1)
    Log::warnStream() << "\"traffic_scale_factor\" makes roads, parking and transit hold "
                      << scenario_.traffic_scale_factor << " times as much: a quarter of the traffic is 0.25, not 25.";
  READ_KEY(scale_traffic_flow_to_demand, scenario_.traffic_scale_factor != 1.0);
  READ_KEY(use_traffic_api, false);
  READ_KEY(api_strict_cv, false);
  if (scenario_.use_traffic_api) scenario_.traffic_api_dll = options_.get_parameter<Path>("traffic_api_dll");
}

void Scenario_Reader::read_curbs_and_capacities() {
  READ_KEY(traffic_midblock_start_end, false);
  READ_KEY(force_no_street_parking_in_all_links, false);
  READ_KEY(curb_hold_for_curb_time, false);
  READ_KEY(curb_time_sov_seconds, 0.0f);
  READ_KEY(curb_time_tnc_seconds, 30.0f);
  READ_KEY(curb_time_freight_seconds, 60.0f);
  READ_KEY(curb_lanes_blocked, 1.0);
  READ_KEY(speed_delta_logging, 5.0);
  READ_KEY(capacity_expressway, 1900.0);
  READ_KEY(capacity_arterial, 1600.0);
  READ_KEY(capacity_local, 1400.0);
  READ_KEY(pocket_size_expressway, 20);
  READ_KEY(pocket_size_arterial, 12);
  READ_KEY(pocket_size_local, 8);
  READ_KEY(threshold_conflicting_all_stop_seconds, 4.0f);
  READ_KEY(threshold_conflicting_two_way_stop_seconds, 6.0f);
  READ_KEY(threshold_conflicting_signalized_seconds, 2.0f);
  READ_KEY(multiclass_definition, "ALL_HOMOGENEOUS");
}

void Scenario_Reader::read_link_dynamics() {
  READ_KEY(piecewise_linear_fd, false);
  if (scenario_.piecewise_linear_fd) {
    READ_KEY(beta_piecewise_linear_fd, 1.5f);
    READ_KEY(gamma_piecewise_linear_fd, 0.5f);
  } else {
    FORCE_KEY(beta_piecewise_linear_fd, 0.0f);
    FORCE_KEY(gamma_piecewise_linear_fd, 0.0f);
  }
  READ_KEY(minimum_pocket_length_lc, 40.0f);
  READ_KEY(minimum_link_length_meters, 80.0f);
  READ_KEY(minimum_spacing_origin_loading, 20.0f);
  READ_KEY(lc_bounds_in_acceleration, false);
  if (scenario_.lc_bounds_in_acceleration) {
    READ_KEY(max_acc_meters_per_sec_square, 2.5f);
    READ_KEY(max_dec_meters_per_sec_square, 4.5f);
  } else {
    FORCE_KEY(max_acc_meters_per_sec_square, -1.0f);
    FORCE_KEY(max_dec_meters_per_sec_square, -1.0f);
  }
}

void Scenario_Reader::read_multiclass_parameters() {
  scenario_.traffic_multiclass_parameters =
      read_factors("traffic_multiclass_parameters", default_multiclass_parameters());
}

void Scenario_Reader::read_supply_settings() {
  if (request_.scenario_file.empty()) {
    scenario_.restricted_lanes_link_id_offset = default_lane_offset;
    return;
  }
  require_name("input_supply_database_name", scenario_.input_supply_database_name);
  const auto supply = io::open_sqlite_database_single(scenario_.input_supply_database_name);
  const std::string offset =
      read_setting(supply, "restricted_lanes_link_id_offset", std::to_string(default_lane_offset));
  FORCE_KEY(restricted_lanes_link_id_offset, lane_offset_of(offset));

  const std::string side =
      options_.assert_parameter("hand_of_driving", lower_case(read_setting(supply, "hand_of_driving", "RIGHT")));
  if (side != "right" && side != "left")
    THROW_FATAL_ERROR("Unknown 'hand_of_driving' value '" << side << "' (allowed: right, left)");
  scenario_.left_hand_driving = side == "left";
}

void Scenario_Reader::read_turn_on_red() { READ_KEY(turn_on_red, true); }

void Scenario_Reader::announce_turning_rules() {
  Log::noticeStream() << "Configured conflicting matrix with " << (scenario_.left_hand_driving ? "left" : "right")
                      << " hand driving, turn on red: " << (scenario_.turn_on_red ? "YES" : "NO");
}

void Scenario_Reader::read_old_multiclass_keys() {
  for (const auto& parameter : default_multiclass_parameters()) {
    const std::string old_key = "multiclass_" + parameter.first;
    options_.deprecate_parameter(
        old_key,
        "A key value dictionary with name 'traffic_multiclass_parameters' and same parameter names but without the "
        "'multiclass_' at the beginning of the variable name should be inputted.");
    if (!options_.has_parameter(old_key)) continue;
    if (options_.has_parameter("traffic_multiclass_parameters"))
      THROW_FATAL_ERROR("Mixing old and and syntax for traffic_multiclass_parameters");
    scenario_.traffic_multiclass_parameters[parameter.first] = options_.get_parameter<float>(old_key);
  }
}

void Scenario_Reader::read_spacing_shifts() {
  options_.warn_if_dissolved("spacing_shift_by_mode");
  if (!options_.has_parameter("spacing_shift_by_mode")) return;
  scenario_.spacing_shift_by_mode = read_factors_by_mode("spacing_shift_by_mode", {});
}

}  // namespace velmora
