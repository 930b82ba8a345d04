/*
 * Checks how a scenario file becomes a Scenario: defaults, derived and forced values, refusals,
 * warnings, and the search for databases and other files. read writes the given members into one
 * section of a scenario file, next to a nearly empty supply database, and reads it with outputs
 * disabled; tests that need other arguments call read_scenario_data themselves. Settings can also
 * come from the supply database, and reading writes to it. Many tests are tables of JSON members,
 * each with the condition or the message it should lead to.
 */
#include <vector>

#include "Model_Folder.h"
#include "core/Component_Managers.h"
#include "core/World.h"
#include "io/About_Model.h"
#include "scenario_manager/Options_File.h"
#include "scenario_manager/Population_Synthesis_Api.h"

namespace {

using testing::ElementsAre;
using testing::Pair;
using Reading = Model_Folder;

TEST_F(Reading, AFileWithOnlyTheDatabaseNameTakesEveryDefault) {
  const auto s = read();
  // These numbers hang together: 48 hours are 172800 s, which at 6 s per simulation interval make
  // 28800 intervals. An assignment interval spans 10 of them, or 60 timesteps, which leaves 2880.
  EXPECT_EQ(s->end_time_in_seconds, 172800);
  EXPECT_EQ(s->simulation_interval_length_in_timesteps, 6);
  EXPECT_EQ(s->assignment_interval_length_in_timesteps, 60);
  EXPECT_EQ(s->num_simulation_intervals, 28800);
  EXPECT_EQ(s->num_assignment_intervals, 2880);
  EXPECT_GT(s->seed, 1'600'000'000);
  EXPECT_EQ(s->input_supply_database_name, folder / "city-Supply.sqlite");
  // With outputs disabled no output name is filled in and no folder is created, so merely reading
  // a scenario leaves no run folder behind.
  EXPECT_TRUE(s->output_directory.empty() && s->output_demand_database_name.empty());
  EXPECT_FALSE(exists(folder / "city"));
  // The fixture creates About_Model without rows, so "RIGHT" was put there by reading the
  // scenario: a setting the database lacks is written back with its default. The supply database
  // therefore has to be writable here.
  EXPECT_EQ(velmora::io::read_about_model_tx(supply(), "hand_of_driving", "absent"), "RIGHT");
}

// with_defaults fills in keys and the values derived from them without any file. A plain Scenario
// holds zeros, so code that builds one by hand and relies on a default has to start from
// with_defaults.
TEST_F(Reading, WithoutAFileKeysAreDefaultOrZero) {
  const Scenario defaults = Scenario::with_defaults();
  EXPECT_EQ(defaults.jam_density, 220);
  EXPECT_EQ(defaults.num_assignment_intervals, 2880);
  EXPECT_EQ(defaults.restricted_lanes_link_id_offset, 10'000'000);
  EXPECT_EQ(Scenario().jam_density, 0);
}

TEST_F(Reading, DerivesAndForcesValues) {
  using Demand_Components::Types::ReplanableType;
  // Empty files are enough, since reading a scenario checks here only that they are there. The
  // result database serves "convergence_mode", and skims.omx the skim names without the right
  // extension.
  folder.write("city-Result.sqlite", "");
  folder.write("skims.omx", "");
// Turns a condition on s into a lambda without captures, which converts to the plain function
// pointer in the table. Each row can so state its own check next to its members.
#define HOLDS(condition) [](const Scenario& s) { return condition; }
  // Some values are derived: 500 ms per iteration makes 6000 / 500 = 12 timesteps per interval, 2
  // miles become 2 * 1609.344 = 3218.688 m, and half a minute becomes 30 s. Others are limited or
  // overruled, such as a deflate level of 12 that ends as 9, or skimming that an early exit after
  // the population synthesis turns off. An early exit after location choice cuts the end to 6 s
  // but leaves the simulated duration at 86400 s.
  const struct {
    const char* members;
    bool (*holds)(const Scenario&);
  } cases[] = {
      {R"("miliseconds_per_iteration": 500)", HOLDS(s.simulation_interval_length_in_timesteps == 12)},
      {R"("seed": 5, "deflate_level": 12)", HOLDS(s.seed == 5 && s.deflate_level == 9)},
      {R"("early_exit": "after_loc_choice", "ending_time_hh_mm": "24:00", "multimodal_routing": true)",
       HOLDS(s.end_time_in_seconds == 6 && s.simulation_duration_in_seconds == 86400 && !s.multimodal_routing)},
      {R"("early_exit": "after_pop_synth", "skim_interval_length_minutes": 60)", HOLDS(!s.do_skimming)},
      {R"("skim_interval_length_minutes": 60)", HOLDS(s.do_skimming && !s.use_skim_intervals)},
      {R"("skim_interval_endpoint_minutes": [60, 1440])",
       HOLDS(s.use_skim_intervals && s.skim_interval_endpoint_minutes.size() == 2)},
      {R"("read_skim_tables": true, "input_highway_skim_file_path_name": "skims.bin")",
       HOLDS(s.do_skimming && s.input_highway_skim_file == s.input_directory / "skims.omx" &&
             s.input_transit_skim_file.empty())},
      {R"("use_person_gaps": true, "convergence_mode": true)", HOLDS(!s.convergence_mode && !s.read_trajectories)},
      {R"("convergence_mode": true)", HOLDS(s.read_trajectories && exists(s.input_result_database_name))},
      {R"("time_dependent_routing_use_msa": true, "time_dependent_routing_weight_factor_affects_choice": false)",
       HOLDS(s.time_dependent_routing_weight_factor_affects_choice)},
      {R"("time_dependent_routing_weight_shape": 3)", HOLDS(s.time_dependent_routing_weight_shape_cv == 3)},
      {R"("penetration_rate_cv": 0.3)", HOLDS(s.connectivity_penetration_rate_cv == 0.3f)},
      {R"("traffic_scale_factor": 0.5)", HOLDS(s.scale_traffic_flow_to_demand)},
      {R"("beta_piecewise_linear_fd": 2)",
       HOLDS(s.beta_piecewise_linear_fd == 0 && s.max_acc_meters_per_sec_square == -1)},
      {R"("garage_dist_threshold_miles": 2, "parking_result_logging_interval_minutes": 0.5)",
       HOLDS(s.garage_dist_threshold_miles == 3218.688f && s.parking_result_logging_interval_minutes == 30)},
      {R"("toll_mdt_hdt_factors": {"HD_TRUCK": 3})",
       HOLDS(s.toll_mdt_hdt_factors.size() == 1 && s.toll_mdt_hdt_factors.at(Vehicle_Type_Keys::HD_TRUCK) == 3)},
      {R"("multiclass_av_reaction_multiplier_local": 2)",
       HOLDS(s.traffic_multiclass_parameters.at("av_reaction_multiplier_local") == 2)},
      {R"("managed_lanes_max_toll": 2, "use_tnc_system": true)",
       HOLDS(s.managed_lanes_max_toll == 0 && !s.use_tnc_system)},
      {R"("replan": {"workplaces": false})", HOLDS(s.replanable_options.at(ReplanableType::workplaces))},
      {R"("read_population_from_urbansim": true, "replan_delivery_options": true)",
       HOLDS(s.replanable_options.at(ReplanableType::ecommerce_delivery) &&
             !s.replanable_options.at(ReplanableType::workplaces))},
      {R"("num_simulation_intervals_per_assignment_interval_cv": 0)",
       HOLDS(s.assignment_interval_length_in_timesteps_cv == 0)},
      {R"("input_demand_database_name": "")", HOLDS(s.input_demand_database_name.empty())},
  };
#undef HOLDS
  // The scenario returned by read lives until the end of the full expression, so the reference
  // passed to holds stays valid. The members are printed on failure, since all rows share this
  // line.
  for (const auto& [members, holds] : cases) EXPECT_TRUE(holds(*read(members))) << members;
}

TEST_F(Reading, RefusesWhatCannotRun) {
  // Each message is a piece of the expected error. Equal times of 09:00 are refused as 9 * 3600 =
  // 32400 s, because the end has to lie after the start; 800 ms is refused because 6000 / 800 is
  // 7.5 steps; and 2000000000 intervals of 6 timesteps exceed the range of int. In the row with a
  // wrong "jam_density" and an empty "rng_type" the error is about the latter, so that key is read
  // first.
  const struct {
    const char* members;
    const char* message;
  } cases[] = {
      {R"("input_directory": "nowhere")", "Coudn't find input directory, tried [\""},
      {R"("model_directory": "")", "model_directory can't be empty"},
      {R"("starting_time_hh_mm": "noon")", "starting_time_hh_mm has to be hours and minutes"},
      {R"("starting_time_hh_mm": "09:00", "ending_time_hh_mm": "09:00")",
       "ending_time_hh_mm (32400 s) has to be after"},
      {R"("miliseconds_per_iteration": 0)", "miliseconds_per_iteration has to be greater than 0"},
      {R"("starting_time_hh_mm": "-01:00")", "starting_time_hh_mm has to be hours and minutes"},
      {R"("ending_time_hh_mm": "9:00 PM")", "ending_time_hh_mm has to be hours and minutes"},
      {R"("starting_time_hh_mm": "06:75")", "has to be hours and minutes, like \"08:30\", but is \"06:75\""},
      {R"("miliseconds_per_iteration": 800)",
       "simulation_interval_length_in_second (6) has to be a multiple of miliseconds_per_iteration (800)"},
      {R"("simulation_interval_length_in_second": 0)", "simulation_interval_length_in_second has to be greater"},
      {R"("skim_nodes_per_zone": 0)", "skim_nodes_per_zone has to be greater"},
      {R"("skim_averaging_factor": 2)", "skim_averaging_factor has to be a share from 0 to 1"},
      {R"("num_simulation_intervals_per_assignment_interval": 0)", "per_assignment_interval has to be greater"},
      {R"("num_simulation_intervals_per_assignment_interval": 2000000000)", "more than a run can count"},
      {R"("fuel_efficiency": 0)", "fuel_efficiency has to be greater than 0"},
      {R"("fuel_price": -1)", "fuel_price can't be negative"},
      {R"("traffic_scale_factor": 0)", "traffic_scale_factor has to be greater than 0"},
      {R"("capacity_adjustment_arterial": -1)", "capacity_adjustment_arterial has to be greater than 0"},
      {R"("read_trip_factors": {"Freight": 1})", "string convert for Trip type 'Freight'"},
      {R"("early_exit": "None")", "option! (allowed: after_freight_mode_choice, "},
      {R"("jam_density": "x", "rng_type": "")", "Rng type not supported (allowed: DETERMINISTIC, RANDOM)"},
      {R"("input_supply_database_name": "town")", "DB of type Supply is required and couldn't be found"},
      {R"("use_freight_model": true)", "DB of type Freight is required"},
      {R"("time_dependent_routing": true)", "a Result DB is required, but there is no"},
      {R"("vehicle_tracking_list_file_name": "none")", R"(file '"none"' could not be opened)"},
      {R"("read_skim_tables": true)", "read_skim_tables is on, but input_highway_skim_file names no file."},
      {R"("read_skim_tables": true, "input_highway_skim_file": "none")", "Can't find file \"none.omx\", looked for"},
      {R"("time_of_day_period_endpoint_hours": [1, 2, 3, 4])", "Make sure only 5 values of end are specified."},
      {R"("use_traffic_api": true)", "Required key 'traffic_api_dll' missing"},
      {R"("spacing_shift_by_mode": {"sov": 1})", "No such vehicle type: sov"},
      {R"("replan": {}, "replan_workplaces": true)", "Mixing old and and syntax for replan"},
      {R"("traffic_multiclass_parameters": {}, "multiclass_av_reaction_multiplier_local": 1)",
       "Mixing old and and syntax for traffic_multiclass_parameters"},
      {R"("use_external_popsyn_solver": true)", "Unable to load the dynamic library: PopSyn.dll, ERROR: "},
  };
  // Reading stops at the first error, so each row needs a reading of its own, and the members are
  // printed to tell which one failed.
  for (const auto& refused : cases) EXPECT_FATAL(read(refused.members), refused.message) << refused.members;
}

TEST_F(Reading, SaysWhereTheWorkingDirectoryHasAFileOfTheSameName) {
  const support::Temporary_Folder elsewhere;
  // The copy gives the same file name in two places: beside the scenario file and in the folder
  // that becomes the working directory.
  copy(folder / "city-Supply.sqlite", elsewhere / "city-Supply.sqlite");
  // In the first round the working directory is the model's folder, so both searches lead to one
  // file and nothing is logged. In the second round they lead to two: the one in the working
  // directory is taken, and a message says so. The rounds have to keep this order, as the first
  // expects a count of 0.
  for (const auto* working_directory : {&folder, &elsewhere}) {
    // Has to exist while read runs, because the search looks at the working directory at that
    // time.
    const support::Working_Directory inside(working_directory->path());
    EXPECT_EQ(read()->input_supply_database_name, *working_directory / "city-Supply.sqlite");
    EXPECT_EQ(log.count("There are two of this name"), working_directory == &elsewhere ? 1u : 0u);
  }
}

TEST_F(Reading, NamesTheKeyOfAnUnknownNameOrAMissingFile) {
  // The value is pasted after the key as raw JSON and may bring a second member along. Some keys
  // are looked at only if a switch is on, such as "input_freight_database_name" with
  // "use_freight_model".
  const struct {
    std::string key;
    std::string value;
  } cases[] = {
      {"early_exit", R"("x")"},
      {"rng_type", R"("x")"},
      {"merging_mode", R"("x")"},
      {"time_dependent_routing_gap_calculation_strategy", R"("x")"},
      {"read_trip_factors", R"({"x": 1})"},
      {"toll_mdt_hdt_factors", R"({"x": 1})"},
      {"spacing_shift_by_mode", R"({"x": 1})"},
      {"replan", R"({"x": true})"},
      {"time_of_day_period_endpoint_hours", "[]"},
      {"model_directory", R"("x")"},
      {"input_directory", R"("x")"},
      {"input_demand_database_name", R"("x")"},
      {"input_supply_database_name", R"("x")"},
      {"input_result_database_name", R"("x", "time_dependent_routing": true)"},
      {"input_freight_database_name", R"("x", "use_freight_model": true)"},
      {"input_highway_skim_file", R"("x", "read_skim_tables": true)"},
      {"vehicle_tracking_list_file_name", R"("x")"},
      {"external_popsyn_solver_filename", R"("x", "use_external_popsyn_solver": true)"},
  };
  for (const auto& [key, value] : cases) {
    const std::string members = '"' + key + "\": " + value;
    EXPECT_FATAL(read(members), " (scenario key '" + key + "')");
  }
  // A value of the wrong type is reported by the options reader, whose message already starts with
  // the key. It ends with the quoted value, so the key isn't added a second time.
  EXPECT_THAT(support::error_of([&] { read(R"("jam_density": "x")"); }), testing::EndsWith("value. (x)"));
}

TEST_F(Reading, WarnsOfAnUnknownTrafficModel) {
  using Link_Components::Types::Traffic_Flow_Model;
  // The known name is read first and must not warn, so the warning found further down can only
  // come from the second reading.
  EXPECT_EQ(read(R"("traffic_model": "MESOSCOPIC")")->traffic_model, Traffic_Flow_Model::MESOSCOPIC);
  EXPECT_FALSE(log.contains("traffic_model '"));
  // Names are matched with their case: "Lagrangian" isn't LAGRANGIAN. Unlike an unknown
  // "rng_type", this isn't an error; the reading goes on with MESOSCOPIC, and the warning is the
  // only sign of it.
  EXPECT_EQ(read(R"("traffic_model": "Lagrangian")")->traffic_model, Traffic_Flow_Model::MESOSCOPIC);
  EXPECT_TRUE(log.contains("'Lagrangian': MESOSCOPIC is used (allowed: MESOSCOPIC, LAGRANGIAN)"));
}

TEST_F(Reading, WarnsOfCongestionPricingWithoutAPrice) {
  read(R"("congestion_pricing": true, "congestion_toll_rate_dollar_per_hour": 20.0)");
  EXPECT_FALSE(log.contains("makes all roads free"));
  // Without a rate there is nothing to charge, so the switch alone makes roads free. The setting
  // is accepted, and the reading only warns.
  read(R"("congestion_pricing": true)");
  EXPECT_TRUE(log.contains("\"congestion_pricing\" makes all roads free"));
}

TEST_F(Reading, WarnsOfAShareInPercent) {
  read(R"("traffic_scale_factor": 0.25)");
  EXPECT_FALSE(log.contains("times as much"));
  // 25 is taken as a factor and not as 25 percent, so it passes the check for values above 0 and
  // would scale everything by 25. The share meant by such an entry is written 0.25, as in the
  // silent case before.
  read(R"("traffic_scale_factor": 25)");
  EXPECT_TRUE(log.contains("hold 25 times as much"));
}

TEST_F(Reading, RecordsTheForcedOutputsLast) {
  // The options are returned by the reading and hold a record of each use, in the order in which
  // it happened.
  const Options_File options = Scenario().read_scenario_data(scenario_file(""), true, false);
  std::vector<std::string> last;
  // Looks at the last six records only, so anything recorded after the forced values pushes one of
  // them out and fails the test. A record that isn't asserted, or isn't "0", is left out and
  // shortens the list. Being last matters, since a forced value has to follow whatever the file
  // set for the same key.
  for (auto record = options.usage_records().end() - 6; record != options.usage_records().end(); ++record)
    if (record->source == Options_File::ASSERTED && record->value == "0") last.push_back(record->name);
  EXPECT_THAT(last, ElementsAre("write_demand_to_database", "write_activity_output", "write_skim_tables",
                                "generate_transit_skims", "use_tnc_system", "tnc_feedback"));
}

TEST_F(Reading, WarnsOfAnObjectKeyAtTheTopLevel) {
  Scenario s;
  // Here the object stands at the top level, where the helper scenario_file would have put it into
  // a section. One level of objects is dissolved as sections, so this one is taken for a section
  // named read_trip_factors, and only its member ABM remains as a key.
  s.read_scenario_data(folder.write("top.json", R"({"database_name": "city", "read_trip_factors": {"ABM": 2}})"), true,
                       false);
  // The default is left in place, as if the key had not been given; without the warning the factor
  // of 2 would be lost unnoticed.
  EXPECT_THAT(s.read_trip_factors, ElementsAre(Pair(Trip_Types::EXTERNAL, 1)));
  EXPECT_TRUE(log.contains("'read_trip_factors' has no effect at the top level"));
}

TEST_F(Reading, NamesTheKeysWithoutEffect) {
  read(R"("seeed": 1, "seed": 1, "use_tnc_sistem": true)");
  // The names follow the order after the section is dissolved, in which the section's last member
  // moves to the front: 'use_tnc_sistem' comes before 'seeed', although the file has them the
  // other way round. A change in how sections are dissolved changes this text.
  EXPECT_TRUE(log.contains("scenario.json: 'use_tnc_sistem', 'seeed'\n"));
  EXPECT_FALSE(log.contains("several values"));
  // The same move decides which seed counts: the last member, "seed": 2, takes the section's place
  // and comes before "seed": 1. Both values of "people_hint" are equal, so it makes no difference
  // which is used, and only 'seed' is named.
  EXPECT_EQ(read(R"("people_hint": 1, "seed": 1, "people_hint": 1, "seed": 2)")->seed, 2);
  EXPECT_TRUE(log.contains("scenario.json, of which these count: 'seed' = 2\n"));
  // With outputs disabled these keys aren't used, but they would be in a run, so they must not be
  // reported as having no effect. Nor is their value checked: "output_directory" is a number here
  // and raises no error.
  read(R"("output_directory": 1, "output_demand_database_name": "day", "output_supply_database_name": "day")");
  EXPECT_FALSE(log.contains("'output_")) << "they serve a run";
  read(R"("gamma_piecewise_linear_fd": 1)");  // without "piecewise_linear_fd"
  EXPECT_TRUE(log.contains("scenario.json: 'gamma_piecewise_linear_fd'\n"));
  read(R"("early_exit": "after_loc_choice", "zone_sample_fraction": 1)");
  EXPECT_FALSE(log.contains("have no effect"));
  // The last member again comes first in the message, followed by the others in the order of the
  // file.
  read(R"("early_exit": "after_activity_gen", "chain_fixed_freight_trips": true, "L3_automation_cost": 1)");
  EXPECT_TRUE(log.contains("scenario.json: 'L3_automation_cost', 'early_exit', 'chain_fixed_freight_trips'\n"));
}

TEST_F(Reading, FindsDatabasesByPrefixAndFromASubdirectory) {
  create_directory(folder / "city");  // bears the name that is asked for, but is no file
  Scenario s;
  // The scenario file lies in the folder city and the databases one level above, so the search has
  // to go up. "city" is only the start of the name city-Supply.sqlite, and the folder city, which
  // matches exactly, has to be passed over. Outputs aren't disabled in this call, yet no output
  // directory is chosen.
  s.read_scenario_data(scenario_file(R"("input_supply_database_name": "city")", "city/scenario.json"), false, true);
  EXPECT_EQ(s.input_supply_database_name, folder / "city-Supply.sqlite");
  EXPECT_TRUE(s.output_directory.empty());
}

TEST_F(Reading, TakesSettingsFromTheSupplyDatabase) {
  // Opens the supply database for one write and lets go of it again at the end of the statement,
  // before the scenario is read.
  const auto set = [&](const char* name, const char* value) {
    velmora::io::write_about_model_tx(supply(), name, value);
  };
  set("hand_of_driving", "Left");
  set("restricted_lanes_link_id_offset", "16777217.0");
  // "Left" is accepted with its capital, as the value is put in lower case before it is compared;
  // the error for "Middle" quotes it as 'middle'.
  const auto s = read();
  EXPECT_TRUE(s->left_hand_driving);
  // 16777217 is the first whole number that a float can't hold, so this value shows that the
  // offset doesn't pass through one. The ".0" is accepted because the number is still whole.
  EXPECT_EQ(s->restricted_lanes_link_id_offset, 16777217);
  EXPECT_TRUE(log.contains("Configured conflicting matrix with left hand driving, turn on red: YES"));

  set("hand_of_driving", "Middle");
  EXPECT_FATAL(read(), "Unknown 'hand_of_driving' value 'middle'");
  // Covers empty text, a word, a fraction, trailing letters, a negative number, one beyond the
  // range of int and "nan", which number parsers may accept. The driving side is still "Middle"
  // during this loop, yet the error is about the offset, so the offset is read first. Swapping the
  // two in the reader would break this test.
  for (const char* offset : {"", "many", "1.5", "12x", "-1", "3000000000", "nan"}) {
    set("restricted_lanes_link_id_offset", offset);
    EXPECT_FATAL(read(), "has to be a whole number") << offset;
  }
}

TEST_F(Reading, ATrackingListReplacesSampling) {
  // Only the number at the start of each line counts: "5,x" gives 5, and "7", a tab and "8" give
  // 7. The first line isn't skipped as a header; "id" is no number and gives 0, so 0 is in the
  // expected list.
  folder.write("ids", "id\n5,x\n7\t8\n");
  const auto s = read(R"("vehicle_tracking_list_file_name": "ids")");
  EXPECT_THAT(s->vehicle_tracking_list, testing::UnorderedElementsAre(0, 5, 7));
  EXPECT_TRUE(s->use_vehicle_tracking_list);
  // The sample rate drops to 0, so vehicles are picked from the list and not by chance as well.
  EXPECT_EQ(s->vehicle_trajectory_sample_rate, 0);
}

TEST_F(Reading, LoadsTheExternalSolverAndNamesItsFile) {
  // libm.so.6 is a library that a system with glibc has at hand, so this checks the loading
  // without a solver. Only the bare name is given; the loader finds the file in its own search
  // path.
  read(R"("use_external_popsyn_solver": true, "external_popsyn_solver_filename": "libm.so.6")");
  // The pointer is a static member, so it isn't tied to the Scenario that read has already
  // destroyed.
  EXPECT_TRUE(PopSyn::Implementations::Synthesis_Zone_Base_Implementation<MasterType_IntegratedModel>::_popsyn_api);
  // The slash shows that the log gives the full path of the library that was found, not the bare
  // name from the scenario.
  EXPECT_TRUE(log.contains("Loaded: /"));
}

TEST_F(Reading, SizesBlocksForTheWorkers) {
  // The simulation has to be initialized before the reading, because the block sizes depend on its
  // workers and are set while the scenario is read.
  velmora::World::Instance().Initialize_Simulation({4, 0, 360, 20, 100, 1000, 10, 5, 0});
  read(R"("people_hint": 1000)");
  EXPECT_EQ(velmora::execution_manager<Person>()->objects_per_block, 11);
  EXPECT_EQ(velmora::execution_manager<QUELTA_Activity_Plan>()->objects_per_block, 17);
  EXPECT_EQ(velmora::execution_manager<QUELTA_At_Home_Activity_Plan>()->objects_per_block, 23);
  // ALNS keeps single blocks in spite of the hint of 1000 people, while the types before it get
  // larger ones.
  EXPECT_EQ(velmora::execution_manager<ALNS>()->objects_per_block, 1);
  // World is one instance for the whole process, so leaving the simulation initialized would carry
  // over into tests that run later.
  velmora::World::Instance().Terminate_Simulation();
}

}  // namespace
