/*
 * Builds a city in memory, adds rows, keys and files for features that are seldom used, and writes
 * it out as a model folder. The helpers all change the one `City` that `write_model` owns. That
 * city is loaded twice along the way, once for the network that the history is made from and once
 * to learn the scenario keys. It is written twice at the end, with a short time span for
 * "day.json" and the whole day for "scenario.json".
 */
#include "Model_Files.h"

#include <fstream>
#include <regex>

#include "city/Day.h"
#include "city/Operations.h"
#include "city/Transit.h"
#include "loaded_city/History.h"
#include "loaded_city/Loaded_City.h"
#include "loaded_city/Skim_Files.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"

using namespace city;

namespace {

void add_rare_road_rows(City& city) {
  const int street = city.grid.east_street(0, 2);
  const auto link = static_cast<unsigned>(street);
  city.rows<io::Link_Overrides>().push_back({1, street, "speed_ab", 20, 3600});
  city.rows<io::Restricted_Lanes>().push_back({city.grid.east_street(4, 0), 0, "HOV", 1, 25, 1800});
  city.rows<io::Toll_Pricing>().push_back({.link = link, .end_time = 86400, .price = 1});
  city.rows<io::Traffic_Incident>().push_back({.link = link, .end_time = 600, .capacity_scale = 0.5});
  city.rows<io::RoadSideUnit>().push_back({.link = link, .position = 10, .logging_interval_seconds = 60});
  city.sql.push_back(
      "INSERT INTO About_Model VALUES ('hand_of_driving', 'RIGHT'), "
      "('restricted_lanes_link_id_offset', '10000000')");
}

void add_rare_transit_rows(City& city) {
  // "begin" and "end" are SQL keywords and need the quotes. The SELECT finds a trip that exists,
  // so no id has to be known here.
  city.sql.push_back(R"(INSERT INTO Transit_Trip_Mods (trip_id, "begin", "end")
                        SELECT min(trip_id), 0, 3600 FROM Transit_Trips)");
  // Gives each link of each pattern a row, for the hour of 8 in which the routes are asked for.
  city.sql.push_back(R"(INSERT INTO Transit_Priors (pattern_id, arrival_hour, link_id, seq_num, cnt, alpha, beta)
                        SELECT pattern_id, 8, transit_link, "index", 1, 2, 3 FROM Transit_Pattern_Links)");
  city.routing_model["real_time_load_estimation"] = "true";
}

void add_operations(City& city) {
  // The freeway link comes from the ramp added here, so this has to precede the events that name
  // it.
  const int freeway = add_on_ramp(city).freeway;
  const int street = city.grid.east_street(0, 2);
  // The weather applies to a county, and -1 stands where the other events list their links.
  add_event(city, {.event = "Weather"}, {-1}, {{"type", "snow"}, {"snowdepthm", "0.2"}, {"county", "North"}});
  add_event(city, {.event = "Accident", .start_time = 60, .end_time = 120}, {freeway, street}, {{"severity", "2"}});
  add_event(city, {.event = "Congestion", .start_time = 30}, {street}, {{"slowdown_index", "1.5"}});
  add_event(city, {.event = "Lane Closure", .end_time = 300}, {freeway}, {{"lanes_closed", "1"}});
  add_advisory_devices(city);
}

// A start with outputs reports each key that it has looked for.
void write_keys(const City& city, const std::filesystem::path& file) {
  std::ofstream keys(file);
  // The start produces the usage report, so it must come before the report is opened.
  const Loaded_City started(city, {.outputs = true});
  std::ifstream report(the_run_files().usage_report_file);
  // From a line with `scenario.json",x,"people_hint"` group 1 takes people_hint. Lines about other
  // files don't match and are skipped.
  const std::regex key_of_scenario(R"re(scenario\.json",\w+,"(\w+)")re");
  std::smatch match;
  for (std::string line; std::getline(report, line);)
    if (std::regex_search(line, match, key_of_scenario)) keys << match[1] << '\n';
}

}  // namespace

void write_model(const std::filesystem::path& folder, const std::string& flow_model) {
  City city;
  // Scenario values are JSON text, so a string needs quotes of its own.
  city.scenario["traffic_model"] = '"' + flow_model + '"';
  Transit_Plan plan;
  // Service from 8:00 to 8:30 covers the time of the route requests and the second half of the
  // day's run from 07:50 to 08:10.
  plan.bus.service.first_departure = plan.rail.service.first_departure = 8 * 3600;  // Few trips, so that damage to
  plan.bus.service.end = plan.rail.service.end = 8 * 3600 + 1800;                   // one of them meets the routes.
  add_transit(city, plan);
  add_travellers(city);
  add_rare_road_rows(city);
  add_rare_transit_rows(city);
  add_operations(city);
  city.scenario["pooling_model_file"] = R"("pooling.json")";
  city.files["pooling.json"] = R"({"model_name": "zy", "ZY_Constant_M": -1, "ZY_AGE_45": 0.5})";
  for (const char* key :
       {"fix_connectivity_penetration_rate_cv", "multimodal_trip_interruption_scenario", "use_TNC_pooling_model"}) {
    city.scenario[key] = "true";
  }
  // The loaded city lasts only until the end of this statement, so `history` must not depend on it
  // afterwards.
  const History history(Loaded_City(city).network());

  // The scenario names its files from the working directory, so that a copy of the folder is a model of its own.
  std::filesystem::create_directories(folder);
  // Stands before the change of directory, because `folder` may be a relative path.
  write_keys(city, folder / "keys.txt");
  const support::Working_Directory inside(folder);
  history.add_to(city, ".");
  Skim_Files skims;
  skims.connect("BUS_1440");
  skims.add_to(city, ".");
  city.scenario["starting_time_hh_mm"] = R"("07:50")";
  city.scenario["ending_time_hh_mm"] = R"("08:10")";
  // The rename makes room for the second write, which would otherwise replace this file. Both
  // writes set the same two time keys, so the files differ in values but not in keys, as
  // `damage_scenarios` needs.
  std::filesystem::rename(city.write("."), "day.json");
  city.scenario["starting_time_hh_mm"] = R"("00:00")";
  city.scenario["ending_time_hh_mm"] = R"("24:00")";
  city.write(".");
}
