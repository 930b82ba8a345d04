/*
 * Checks where a run puts its outputs and what it refuses to write over. set_up reads a scenario,
 * creates the output folder, copies the model files into it and opens the outputs; other tests
 * fill a Scenario by hand and call single steps of Run_Files or create_output_folder. Paths are
 * varied in spelling, through links and with or without an extension, since two names can mean one
 * file. The text files are opened, closed and then read back to check their headers.
 */
#include <algorithm>
#include <future>
#include <set>
#include <vector>

#include "Model_Folder.h"

namespace {

using support::read_file;
using testing::HasSubstr;
using testing::StartsWith;

class Outputs : public Model_Folder {
 protected:
  // A member that names a file of the model's folder.
  std::string naming(const std::string& key, const std::string& file) const {
    // Gives one member without a comma, so callers join several with ','. The full path makes the
    // result independent of the folder in which a bare name would be looked up.
    return '"' + key + "\": \"" + (folder / file).string() + '"';
  }
};

TEST_F(Outputs, ARunKeepsWhatReproducesIt) {
  folder.write("model.json", "{}");
  // Two keys name model.json, once as "./model.json", and it is copied once without complaint. The
  // absent file is passed over, so a missing optional model doesn't stop the set-up here.
  const auto s =
      set_up(naming("mode_choice_model_file", "model.json") + ',' + naming("pooling_model_file", "./model.json") + ',' +
             naming("cav_wtp_model_file", "absent.json"));
  EXPECT_EQ(s->scenario.output_result_database_name, folder / "city/city-Result.sqlite");
  EXPECT_EQ(s->scenario.output_highway_skim_file, folder / "city/highway_skim_file.omx");
  EXPECT_THAT(read_file(folder / "city/summary.csv"), StartsWith("time,loaded,departed,"));
  EXPECT_THAT(read_file(s->files.usage_report_file), HasSubstr(R"(,set,"database_name","city")"));

  // A directory is listed in no fixed order; the set sorts the names for the comparison. The
  // scenario file and the usage report are kept beside the model file.
  std::set<std::string> kept;
  for (const auto& file : std::filesystem::directory_iterator(folder / "city/model_files"))
    kept.insert(file.path().filename());
  EXPECT_THAT(kept, testing::ElementsAre("model.json", "option_usage.csv", "scenario.json"));
}

TEST_F(Outputs, LieTogetherWhateverFolderTheInputsLieIn) {
  create_directory(folder / "inputs");
  // The databases move away from the scenario file, which stays in the folder above. The output
  // folder then follows the databases: it becomes inputs/city and not city.
  for (const char* file : {"city-Demand.sqlite", "city-Supply.sqlite"}) rename(folder / file, folder / "inputs" / file);
  const auto s = set_up_file(folder.write("scenario.json", R"({"database_name": "inputs/city"})"));
  EXPECT_EQ(s->scenario.output_demand_database_name, folder / "inputs/city/city-Demand.sqlite");
  EXPECT_EQ(s->scenario.output_result_h5_name, folder / "inputs/city/city-Result.h5");
  EXPECT_TRUE(exists(s->scenario.output_demand_database_name));
}

TEST_F(Outputs, ModelFilesAreCopiedFromWhereTheirReadersFindThem) {
  folder.write("routing.json", "{}");
  // The bare name is found next to the scenario file, although the test doesn't run in that
  // folder.
  set_up(R"("multimodal_routing_model_file": "routing.json")");
  EXPECT_TRUE(exists(folder / "city/model_files/routing.json"));
}

TEST_F(Outputs, TwoOutputsCannotShareAFile) {
  // "x.sqlite" and "./x.sqlite" differ as text but lead to the same place, so comparing the
  // strings would miss the clash.
  EXPECT_FATAL(set_up(R"("output_demand_database_name": "x.sqlite", "output_result_database_name": "./x.sqlite")"),
               "output_result_database_name and output_demand_database_name name the same file");
}

TEST_F(Outputs, TheHistoryThatARunRoutesByIsNotItsResultFile) {
  // The names are set after set_up, so that open_output_files alone has to notice the clash. The
  // history is given as past-Result.sqlite, but the file at risk is past-Result.h5 of the same
  // stem, which the run would open as its own result file.
  const auto s = set_up();
  folder.write("past-Result.h5", "history");
  s->scenario.input_result_database_name = folder / "past-Result.sqlite";
  s->scenario.output_result_h5_name = folder / "past-Result.h5";
  EXPECT_FATAL(s->files.open_output_files(), "which the run would overwrite");
}

TEST_F(Outputs, TwoModelFilesOfOneNameAreRefused) {
  create_directory(folder / "other");
  folder.write("model.json", "{}");
  folder.write("other/model.json", "{}");
  // Both files would land in model_files as model.json. They are refused even though their
  // contents are equal, unlike two keys that name one and the same file.
  EXPECT_THROW(
      set_up(naming("mode_choice_model_file", "model.json") + ',' + naming("pooling_model_file", "other/model.json")),
      std::filesystem::filesystem_error);
}

TEST_F(Outputs, EachRunGetsTheNextFreeFolder) {
  folder.write("file", "");
  Scenario s = Scenario::with_defaults();
  // The rows build on each other, as every call creates the folder it returns. The second "a/out"
  // finds the first and becomes a/out1, and a trailing slash makes no difference, giving a/out2. A
  // name that ends in a digit gets an underscore, so run7 is followed by run7_1 and not by run71.
  // An ordinary file takes a name just as a folder does, hence file1.
  for (const auto& [asked, given] : {std::pair{"a/out", "a/out"},
                                     {"a/out", "a/out1"},
                                     {"a/out/", "a/out2"},
                                     {"run7", "run7"},
                                     {"run7", "run7_1"},
                                     {"file", "file1"}}) {
    s.output_directory = folder / asked;
    EXPECT_EQ(s.create_output_folder(), folder / given);
  }
}

TEST_F(Outputs, RunsStartedTogetherGetDifferentFolders) {
  Scenario s = Scenario::with_defaults();
  s.output_directory = folder / "out";
  std::vector<std::future<std::string>> runs(16);
  // std::launch::async starts each call at once on its own thread; a deferred call would only run
  // inside get(), one after another, and test nothing. All the threads use the same Scenario,
  // which lives until every result has been fetched below.
  for (auto& run : runs) run = std::async(std::launch::async, [&] { return s.create_output_folder(); });
  std::set<std::string> folders;
  for (auto& run : runs) folders.insert(run.get());
  // The set drops repeats, so it has as many names as there were runs only if no two got the same
  // folder.
  EXPECT_EQ(folders.size(), runs.size());
}

TEST_F(Outputs, AnInputIsNeverOverwritten) {
  // The link has another name but leads to the supply database, so the check has to follow links.
  create_symlink(folder / "city-Supply.sqlite", folder / "link.sqlite");
  EXPECT_FATAL(set_up(naming("output_demand_database_name", "link.sqlite")),
               "output_demand_database_name names the input file");
  folder.write("skims.omx", "");
  // Both names lack the extension. The input is found as skims.omx, and the output is completed in
  // the same way, so they clash only once both are complete.
  EXPECT_FATAL(set_up(R"("read_skim_tables": true, "write_skim_tables": true, "input_highway_skim_file": "skims",)" +
                      naming("output_highway_skim_file", "skims")),
               "output_highway_skim_file names the input file");
}

TEST_F(Outputs, TextFilesStartWithTheirHeadersOrWarn) {
  Scenario s = Scenario::with_defaults();
  Run_Files files(s);
  // The switches here and below turn on eight files. summary.csv needs no switch and makes the
  // ninth.
  s.write_network_link_flow = s.write_network_link_turn_time = s.write_node_control_state = true;
  s.output_network_moe_for_simulation_interval = s.output_link_moe_for_simulation_interval = true;
  s.output_turn_movement_moe_for_simulation_interval = s.output_network_moe_for_assignment_interval = true;
  s.write_network_snapshots = true;

  // In a folder that doesn't exist each of the nine files gives a warning, and the call returns
  // normally, so the same object can be used again with a proper folder.
  s.output_directory = folder / "absent";
  files.open_output_text_files();
  EXPECT_EQ(log.count("Cannot open file - \""), 9);

  s.output_directory = folder.path();
  files.open_output_text_files();
  // Closing writes out what is still buffered; read before that, the files could look empty.
  files.close_output_files();
  for (const auto& [name, columns] : {std::pair{"network_link_flow.csv", 12},
                                      {"network_link_turn_time.csv", 23},
                                      {"node_control_state.csv", 34},
                                      {"summary.csv", 23},
                                      {"realtime_moe_network.csv", 20},
                                      {"realtime_moe_link.csv", 18},
                                      {"realtime_moe_movement.csv", 11},
                                      {"moe_network.csv", 19}})
    EXPECT_EQ(std::ranges::count(read_file(folder / name), ',') + 1, columns) << name;
  EXPECT_EQ(std::ranges::count(read_file(folder / "output_network_snapshots"), '\n'), 2);
}

TEST_F(Outputs, ReferenceFilesAreOpenedAfterTheirHeader) {
  Scenario s = Scenario::with_defaults();
  Run_Files files(s);
  s.read_normal_day_link_moe = true;
  // No path was set, so the message shows the default name. Clearing the name doesn't switch the
  // reading off but fails in the same way.
  EXPECT_FATAL(files.open_input_files(), "reference link MOE file \"normal_day_moe_link.csv\" cannot be openned.");
  s.normal_day_link_moe_file_path_name.clear();
  EXPECT_FATAL(files.open_input_files(), "reference link MOE file \"\" cannot be openned.");

  // One file plays all the parts, as only the position after opening matters. Its two lines start
  // with different letters, which peek can tell apart without moving on.
  s.normal_day_link_moe_file_path_name = folder.write("normal.csv", "header\nrow\n");
  s.compare_with_historic_moe = s.routing_with_snapshots = true;
  s.historic_network_moe_file_path_name = s.historic_link_moe_file_path_name = folder / "normal.csv";
  s.input_network_snapshots_file_path_name = folder / "normal.csv";
  files.open_input_files();
  // 'r' is the start of "row": the header of the MOE files has been read past. The snapshots file
  // still stands at its first character.
  EXPECT_EQ(files.normal_day_link_moe_file.peek(), 'r');
  EXPECT_EQ(files.historic_link_moe_file.peek(), 'r');
  EXPECT_EQ(files.input_network_snapshots_file.peek(), 'h');
}

}  // namespace
