// The keys of demand, population synthesis and the choice models.
#include <string>

#include "core/Logging.h"
#include "scenario_manager/Population_Synthesis_Api.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace velmora {

void Scenario_Reader::read_planner_switches() {
  READ_KEY(write_activity_output, false);
  READ_KEY(aggregate_routing, false);
  READ_KEY(do_planner_routing, false);
  READ_KEY(write_demand_to_database, false);
  READ_KEY(write_planned_activity_table, false);
  READ_KEY(utility_based_choice, false);
  for (const char* old_key : {"read_demand_from_database", "demand_reduction_factor"})
    options_.deprecate_parameter(old_key, "use read_trip_factors instead");
}

void Scenario_Reader::read_population() {
  READ_KEY(read_population_from_database, false);
  READ_KEY(read_population_from_urbansim, false);
  READ_KEY(ignore_sample_of_sample_errors, false);
  READ_KEY(percent_to_synthesize, 1.0f);
  READ_KEY(ipf_tolerance, 0.01f);
  READ_KEY(marginal_tolerance, 5);
  READ_KEY(maximum_iterations, 100);
  READ_KEY(write_marginal_output, false);
  READ_KEY(write_full_output, false);
  READ_KEY(popsyn_control_file, "popsyn_control_file.txt");
  scenario_.get_params_for_replanable_options(options_);
  READ_KEY(use_external_popsyn_solver, false);
  READ_KEY(external_popsyn_solver_filename, "PopSyn.dll");
}

void Scenario_Reader::load_population_solver() {
  if (!scenario_.use_external_popsyn_solver) return;
  Log::infoStream() << "Using shared PopSyn library: " << scenario_.external_popsyn_solver_filename;
  const Error_Context context = about_key("external_popsyn_solver_filename");
  DllSoHandler solver;
  solver.Load_Process(scenario_.external_popsyn_solver_filename.string());
  PopSyn::Implementations::Synthesis_Zone_Base_Implementation<MasterType_IntegratedModel>::_popsyn_api = solver;
}

// A population that is synthesised has made none of its long-term choices yet.
void Scenario_Reader::force_replanning() {
  if (scenario_.read_population_from_urbansim) FORCE_KEY(read_population_from_database, true);
  if (scenario_.read_population_from_database) return;
  for (const std::string choice : {"escooter_participation", "telecommute_frequency", "transit_pass_holding",
                                   "vehicle_ownership", "workplaces", "ecommerce_delivery", "on_demand_delivery"})
    force("replan['" + choice + "']",
          scenario_.replanable_options[Demand_Components::Types::replanTypeFromString(choice)], true);
}

void Scenario_Reader::read_activity_timing() {
  READ_KEY(activity_start_time_model_file_name, "start_time_duration_data.txt");
  READ_KEY(min_return_home_activity_duration, 1800.0f);
}

void Scenario_Reader::read_model_files() {
  READ_KEY(mode_choice_model_file, "");
  READ_KEY(activity_generation_model_file, "");
  READ_KEY(destination_choice_model_file, "");
  READ_KEY(telecommute_choice_model_file, "");
  READ_KEY(transit_pass_choice_model_file, "");
  READ_KEY(ecommerce_choice_model_file, "");
  READ_KEY(use_on_demand_delivery, false);
  READ_KEY(delivery_choice_model_file, "");
  READ_KEY(household_transactions_model_file, "");
  READ_KEY(cav_wtp_model_file, "");
  READ_KEY(vehicle_reduction_model_file, "");
  READ_KEY(timing_choice_model_file, "");
  READ_KEY(multimodal_routing_model_file, "");
  READ_KEY(intrahousehold_vehicle_sharing_model_file, "");
  READ_KEY(escooter_use_level_choice_model_file, "");
  READ_KEY(use_ihvs, false);
}

}  // namespace velmora
