// The keys of time and run control.
#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdint>
#include <ctime>
#include <stdexcept>
#include <string>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Time_Utilities.h"
#include "core/World.h"
#include "scenario_manager/reading/Agent_Blocks.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace velmora {

using Scenario_Components::Types::EarlyExit;

namespace {

constexpr float default_end_time = 48 * 3600;

float seconds_of(std::string_view key, const std::string& clock_text) {
  try {
    if (clock_text.find_first_not_of("0123456789: ") == std::string::npos) return convert_hhmm_to_seconds(clock_text);
  } catch (const std::logic_error&) {
  }
  THROW_FATAL_ERROR(key << " has to be hours and minutes, like \"08:30\", but is \"" << clock_text << '"');
}

std::uint32_t timesteps_of(int seconds) { return Time_To_Timestep(Seconds(seconds)); }

// A length of time that has to fit an int.
int whole_seconds(std::string_view keys, double seconds) {
  if (std::abs(seconds) > INT_MAX)
    THROW_FATAL_ERROR(keys << ": " << seconds << " seconds are more than a run can count");
  return static_cast<int>(seconds);
}

// An iteration has room for ten sub-steps.
void hold_sub_steps_in_range(int& sub_steps) {
  const int asked = std::exchange(sub_steps, std::clamp(sub_steps, 1, 10));
  if (sub_steps != asked)
    Log::warnStream() << "\"lagrangian_coordinates_sub_steps\" goes from 1 to 10: " << sub_steps
                      << " is used in place of " << asked << '.';
}

}  // namespace

void Scenario_Reader::size_agent_blocks() { set_objects_per_block_of_agents(options_.get_parameter("people_hint", 0)); }

void Scenario_Reader::read_times() {
  const float start = seconds_of("starting_time_hh_mm", read_text("starting_time_hh_mm", "00:00"));
  const float end = options_.has_parameter("ending_time_hh_mm")
                        ? seconds_of("ending_time_hh_mm", options_.get_parameter<std::string>("ending_time_hh_mm"))
                        : default_end_time;
  if (end <= start)
    THROW_FATAL_ERROR("ending_time_hh_mm (" << end << " s) has to be after starting_time_hh_mm (" << start << " s)");
  scenario_.start_time_in_seconds = start;
  scenario_.end_time_in_seconds = end;
  scenario_.simulation_duration_in_seconds = whole_seconds("starting_time_hh_mm to ending_time_hh_mm", end - start);

  READ_KEY(miliseconds_per_iteration, 1000);
  require_positive("miliseconds_per_iteration", scenario_.miliseconds_per_iteration);
  set_miliseconds_per_iteration(scenario_.miliseconds_per_iteration);
  READ_KEY(simulation_interval_length_in_second, 6);
  require_positive("simulation_interval_length_in_second", scenario_.simulation_interval_length_in_second);
  scenario_.simulation_interval_length_in_timesteps = timesteps_of(scenario_.simulation_interval_length_in_second);
  // Traffic moves once an interval, and intervals are counted in iterations.
  if (std::int64_t{1000} * scenario_.simulation_interval_length_in_second % scenario_.miliseconds_per_iteration != 0)
    THROW_FATAL_ERROR("simulation_interval_length_in_second ("
                      << scenario_.simulation_interval_length_in_second
                      << ") has to be a multiple of miliseconds_per_iteration (" << scenario_.miliseconds_per_iteration
                      << ')');
}

void Scenario_Reader::read_trip_factors() {
  Log::info("read trip factors:");
  for (const auto& [name, factor] : read_factors("read_trip_factors", {{"External", 1.0f}})) {
    Log::info("  " + name + ": " + std::to_string(factor));
    const Error_Context context = about_key("read_trip_factors");
    scenario_.read_trip_factors[Demand_Components::Types::tripTypeFromString(name)] = factor;
  }
}

void Scenario_Reader::read_run_options() {
  scenario_.early_exit = read_name("early_exit", "none", Scenario_Components::Types::earlyExitFromString);
  READ_KEY(use_link_based_routing, false);
  scenario_.rng_type = read_name("rng_type", "DETERMINISTIC", Scenario_Components::Types::rngTypeFromString);
  scenario_.merging_mode =
      read_name("merging_mode", "PROPORTION_TO_DEMAND", Scenario_Components::Types::mergingModeFromString);
  READ_KEY(seed, 0);
  READ_KEY(skim_seed, 0);
  READ_KEY(node_control_flag, 1);
  READ_KEY(ramp_metering_flag, false);
  READ_KEY(zone_sample_fraction, 1.0f);

  const auto now = static_cast<std::uint64_t>(std::time(nullptr));
  if (scenario_.seed == 0) scenario_.seed = now;
  if (scenario_.skim_seed == 0) scenario_.skim_seed = now;
}

void Scenario_Reader::read_interval_counts() {
  READ_KEY(num_simulation_intervals_per_assignment_interval, 10);
  READ_KEY(num_simulation_intervals_per_assignment_interval_cv, 10);
  READ_KEY(num_assignment_intervals_per_aggregation_interval, 50);
  READ_KEY(lagrangian_coordinates_sub_steps, 10);
  require_positive("num_simulation_intervals_per_assignment_interval",
                   scenario_.num_simulation_intervals_per_assignment_interval);
  hold_sub_steps_in_range(scenario_.lagrangian_coordinates_sub_steps);
}

void Scenario_Reader::derive_intervals() {
  Scenario& s = scenario_;
  const double interval = s.simulation_interval_length_in_second;
  s.assignment_interval_length_in_second = whole_seconds("num_simulation_intervals_per_assignment_interval",
                                                         interval * s.num_simulation_intervals_per_assignment_interval);
  s.assignment_interval_length_in_second_cv =
      whole_seconds("num_simulation_intervals_per_assignment_interval_cv",
                    interval * s.num_simulation_intervals_per_assignment_interval_cv);
  s.assignment_interval_length_in_timesteps = timesteps_of(s.assignment_interval_length_in_second);
  s.assignment_interval_length_in_timesteps_cv = timesteps_of(s.assignment_interval_length_in_second_cv);
  s.num_simulation_intervals = s.simulation_duration_in_seconds / s.simulation_interval_length_in_second;
  s.num_assignment_intervals = s.simulation_duration_in_seconds / s.assignment_interval_length_in_second;
}

void Scenario_Reader::apply_early_exit() {
  const EarlyExit stage = scenario_.early_exit;
  if (stage == EarlyExit::none) return;
  if (stage == EarlyExit::after_pop_synth || stage == EarlyExit::after_loc_choice) {
    FORCE_KEY(time_dependent_routing, false);
    FORCE_KEY(multimodal_routing, false);
    FORCE_KEY(use_tnc_system, false);
    scenario_.end_time_in_seconds = scenario_.start_time_in_seconds + 6;
  }
  if (stage == EarlyExit::after_activity_gen) FORCE_KEY(time_dependent_routing, false);
  Log::notice("Early exit mode is set - run will be terminated after " + earlyExitToString(stage));
}

void Scenario_Reader::switch_outputs_off() {
  if (!request_.disable_outputs) return;
  FORCE_KEY(write_demand_to_database, false);
  FORCE_KEY(write_activity_output, false);
  FORCE_KEY(write_skim_tables, false);
  FORCE_KEY(generate_transit_skims, false);
  FORCE_KEY(use_tnc_system, false);
  FORCE_KEY(tnc_feedback, false);
}

}  // namespace velmora
