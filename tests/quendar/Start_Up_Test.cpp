/*
 * Loads cities that lack something, have just the tables for roads, or come with workers and
 * outputs, and checks what a start needs and leaves behind. A test changes the City's scenario or
 * SQL first, since Loaded_City takes it as it is when constructed. Routes asked for afterwards
 * show whether a region is in place, and the last test asks from a second thread while regions
 * come and go.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <cfloat>
#include <functional>
#include <thread>

#include "city/Transit.h"
#include "core/World.h"
#include "loaded_city/Loaded_City.h"
#include "scenario_manager/Scenario.h"

using namespace city;

namespace {

TEST(Start_Up, NamesWhatIsMissing) {
  // Pairs a change with a text that the fatal message must contain. The text need not be the name
  // of what was removed: a dropped location_attributes is reported through enrolments.
  struct Case {
    const char* named;
    std::function<void(City&)> change;
  };
  for (const auto& [named, change] : std::initializer_list<Case>{
           {"database_name", [](City& city) { city.scenario.erase("database_name"); }},
           {"multimodal_routing_model_file", [](City& city) { city.scenario.erase("multimodal_routing_model_file"); }},
           {"gone.json", [](City& city) { city.scenario["multimodal_routing_model_file"] = R"("gone.json")"; }},
           {"skim_interval_length", [](City& city) { city.scenario.erase("skim_interval_length_minutes"); }},
           {"\"early_exit\"", [](City& city) { city.scenario["early_exit"] = R"("after_pop_synth")"; }},
           {"Demand", [](City& city) { city.scenario["input_demand_database_name"] = R"("gone.sqlite")"; }},
           {"Pocket", [](City& city) { city.sql = {"DROP TABLE Pocket"}; }},
           {"About_Model", [](City& city) { city.sql = {"DROP TABLE About_Model"}; }},
           {"enrolments", [](City& city) { city.sql = {"DROP TABLE location_attributes"}; }},
       }) {
    City city;
    change(city);
    EXPECT_FATAL(Loaded_City{city}, named);
    // A constructor that throws gets no destructor call, so the failed start has to undo its own
    // work; a region left behind would give a real cost here.
    EXPECT_EQ(ask(compute_route, 2, 6).cost, FLT_MAX) << "nothing stays of a start that lacks " << named;
  }
}

TEST(Start_Up, NeedsNoTablesButThoseOfTheRoads) {
  City city;
  for (const char* table : {"Transit_Stops", "Transit_Walk", "Transit_Agencies", "Micromobility_Docks",
                            "Traffic_Incident", "RoadSideUnit", "EV_Charging_Stations", "Area_Type", "Lane_Use"}) {
    city.sql.push_back(std::string("DROP TABLE ") + table);
  }
  const Loaded_City loaded(city);
  EXPECT_EQ(ask(compute_route, 2, 6).links.size(), 2U);
}

TEST(Start_Up, WithWorkersAndOutputsGivesAWorldThatTurns) {
  City city;
  add_transit(city);
  city.scenario["output_directory"] = R"("run")";
  quendar::Start_Settings settings{.outputs = true};
  settings.world.num_threads = 3;
  const Loaded_City loaded(city, settings);
  // Asked before the world turns, to compare the links with those found afterwards.
  const Route before = ask(compute_location_route, 1, 36);

  velmora::World& world = velmora::World::Instance();
  world.Start_Turning(loaded.scenario().output_directory);
  EXPECT_GE(world.iteration(), 359U);
  EXPECT_TRUE(std::filesystem::exists(loaded.folder / "run/model_files/scenario.json"));
  EXPECT_EQ(ask(compute_location_route, 1, 36).links, before.links);
}

TEST(Start_Up, AndTheEndOfARegionLetOtherThreadsWaitForTheirRoutes) {
  std::atomic<int> routes = 0;
  // On destruction the jthread requests a stop and joins. The counter is declared before it
  // because the thread uses it until then.
  const std::jthread asker([&](const std::stop_token& stop) {
    while (!stop.stop_requested()) routes += ask(compute_location_route, 1, 36).links.empty() ? 0 : 1;
  });
  for (int region = 0; region < 10; ++region) {
    const Loaded_City loaded{City()};
    // One route of the previous region may still be waiting to be counted, and no more than one,
    // as there is a single asker. The second new one must therefore come from this region.
    const int before = routes;
    while (routes < before + 2) std::this_thread::yield();
  }
}

}  // namespace
