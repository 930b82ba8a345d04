#include <gmock/gmock.h>

#include <string>
#include <tuple>
#include <vector>

#include "city/Operations.h"
#include "core/World.h"
#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/events/Advisory_Devices.h"
#include "traffic_simulator/events/Event_Kinds.h"
#include "traffic_simulator/events/Network_Event_Manager.h"
#include "traffic_simulator/events/Simple_TMC.h"

namespace {

using namespace city;
using namespace testing;
using velmora::World;

constexpr Grid grid;
constexpr int street = grid.east_street(0, 2);

template <class Kind>
Kind& first(const Loaded_City& loaded) {
  const Network_Event_Manager& manager = *loaded.network()._network_event_manager;
  return static_cast<Kind&>(*manager._events_by_component_id.at(Kind::component_id).at(0));
}

quendar::Start_Settings with_workers() {
  quendar::Start_Settings settings;
  settings.world.num_threads = 2;
  return settings;
}

TEST(Events, TakeTheVariablesOfTheirKind) {
  City city;
  add_event(city, {.event = "Weather", .note = "a storm"}, {},
            {{"type", "rain"},
             {"type", "snow"},
             {"precipm", " 0.5 mm"},
             {"snowdepthm", "1.5"},
             {"vism", "2"},
             {"county", "North"},
             {"temperature", "-4"},
             {"wind", "30"},
             {"lanes", "not mine"}});
  add_event(city, {.event = "Accident"}, {},
            {{"lanes", "3"},
             {"lanes_closed", "2.9"},
             {"severity", "4"},
             {"accident_type", "rear"},
             {"vehicles", "5"},
             {"vehicle_type", "bus"},
             {"injury", "none"}});
  add_event(city, {.event = "Congestion"}, {}, {{"travel_time", "90"}, {"slowdown_index", "1.5"}});
  add_event(city, {.event = "Lane Closure"}, {}, {{"lanes_closed", "1"}});
  add_event(city, {.event = "weather"}, {}, {{"type", "never looked at"}});
  add_event(city, {.event = "Weather"}, {}, {{"type", "temperature"}, {"tempm", "60"}});
  city.rows<velmora::io::Event_Variable>().push_back({.event = 77, .key = "wind", .value = "40"});
  const Loaded_City loaded(city);

  const auto& w = first<Weather_Network_Event>(loaded);
  EXPECT_THAT(std::tie(w._notes, w._weather_type, w._precipitation, w._snow_depth, w._visibility, w._county,
                       w._temperature, w._wind_speed),
              FieldsAre("a storm", Network_Event_Components::Types::SNOW, 0.5, 1.5, 2, "North", -4, 30));
  const auto& a = first<Accident_Network_Event>(loaded);
  EXPECT_THAT(
      std::tie(a._lanes, a._lanes_closed, a._severity, a._accident_type, a._vehicles, a._vehicle_type, a._injury),
      FieldsAre(3, 2, 4, "rear", 5, "bus", "none"));
  EXPECT_EQ(first<Congestion_Network_Event>(loaded)._travel_time, 90);
  EXPECT_EQ(first<Congestion_Network_Event>(loaded)._slowdown_index, 1.5);
  EXPECT_EQ(first<Lane_Closure_Network_Event>(loaded)._lanes_closed, 1);
  EXPECT_TRUE(loaded.log.contains("6 events read from database."));
  EXPECT_TRUE(loaded.log.contains("Event_Instance 5, column \"event\": 'weather' has no effect."));
  EXPECT_EQ(loaded.log.count("no row of Event_Variable has the key"), 1);
  EXPECT_TRUE(loaded.log.contains("Event_Instance 6: no row of Event_Variable has the key 'temperature'"));
  EXPECT_TRUE(loaded.log.contains("Event_Variable, column \"event\": the Event_Instance table doesn't have 77"));
}

TEST(Events, ThatCannotBeReadAreRefused) {
  struct Case {
    const char *kind, *key, *value, *message;
  };
  for (const Case& row : std::initializer_list<Case>{
           {"Weather", "type", "fog", "Event_Variable 1, column \"value\": Unknown weather type: fog"},
           {"Weather", "wind", "strong", "Event_Variable 1, column \"value\": a number"},
           {"Weather", "wind", "nan", "not \"nan\""},
           {"Accident", "lanes", "4294967297", "not \"4294967297\""},
       }) {
    City city;
    add_event(city, {.event = row.kind}, {street}, {{row.key, row.value}});
    EXPECT_FATAL(Loaded_City{city}, row.message);
  }
  City without_database;
  without_database.scenario["use_network_events"] = "true";
  EXPECT_FATAL(Loaded_City{without_database}, "Event_Variable");
}

TEST(Events, FindWhatTheyAffect) {
  struct Case {
    const char* why;
    std::vector<int> link_ids;
    std::size_t links, locations, unaffected, zones;
  };
  for (const Case& row : std::initializer_list<Case>{
           {"both directions, and the location of each", {street}, 2, 2, 35, 1},
           {"in two zones", {street, grid.east_street(3, 3)}, 4, 4, 34, 2},
           {"everything", {-1, street}, 120, 72, 0, 4},
           {"-1 counts only as the first", {9999, -1}, 0, 0, 36, 0},
           {"without rows nothing", {}, 0, 0, 36, 0},
       }) {
    City city;
    add_event(city, {.event = "Congestion"}, row.link_ids);
    const Loaded_City loaded(city, with_workers());
    const Network_Event& event = first<Congestion_Network_Event>(loaded);
    EXPECT_EQ(event._affected_links.size(), row.links) << row.why;
    EXPECT_EQ(event._affected_locations().size(), row.locations) << row.why;
    EXPECT_EQ(event._unaffected_locations(loaded.network()).size(), row.unaffected) << row.why;
    EXPECT_EQ(event._affected_zones.size(), row.zones) << row.why;
    EXPECT_EQ(loaded.log.contains("Event_Instance 1 has no effect"), row.links == 0) << row.why;
    EXPECT_TRUE(loaded.log.contains("Unaffected Locations: " + std::to_string(row.unaffected) + '\n')) << row.why;
  }
}

// The iterations at which a link was told of an accident, negative for an end.
std::vector<int> notified;

void note_the_time(void* link, Accident_Network_Event* event) {
  const auto now = static_cast<int>(World::Instance().iteration());
  if (static_cast<Link*>(link)->direction == 0) notified.push_back(event->_active ? now : -now);
}

TEST(Events, TellTheirLinksAtStartAndEnd) {
  struct Case {
    const char* why;
    int start, end;
    const char* reduction;
    std::vector<int> iterations;
  };
  for (const Case& row : std::initializer_list<Case>{
           {"plain", 60, 120, "1", {60, -120}},
           {"one that starts now waits a second", 0, 120, "1", {1, -120}},
           {"without an end it outlasts the run", 60, 0, "1", {60}},
           {"one that ends as it starts never does", 60, 60, "1", {}},
           {"the reduction scales the duration", 60, 200, "0.5", {60, -130}},
           {"down to nothing", 60, 100, "0", {}},
       }) {
    City city;
    add_event(city, {.event = "Accident", .start_time = row.start, .end_time = row.end}, {street});
    city.scenario["accident_event_duration_reduction"] = row.reduction;
    const Loaded_City loaded(city, with_workers());
    Accident_Network_Event::_callbacks_by_component_id[Link::component_id] = note_the_time;
    notified.clear();
    World::Instance().Start_Turning(loaded.folder.path());
    EXPECT_EQ(notified, row.iterations) << row.why;
  }
}

TEST(Events, AreListedWhileTheyLast) {
  City city;
  city.street(grid.north_street(5, 4)).type = "WALK";  // which has no traffic to tell
  add_event(city, {.event = "Weather"}, {-1});
  add_event(city, {.event = "Accident", .start_time = 10, .end_time = 20}, {street});
  add_event(city, {.event = "Lane Closure", .start_time = 10}, {street});
  const Loaded_City loaded(city, with_workers());
  World::Instance().Start_Turning(loaded.folder.path());

  std::vector<Network_Event*> active;
  loaded.network()._network_event_manager->_Get_Network_Events(active);
  EXPECT_THAT(active, ElementsAre(&first<Weather_Network_Event>(loaded), &first<Lane_Closure_Network_Event>(loaded)));
}

TEST(Traffic_Management_Center, HasADeviceForEachRowAndNeedsEvents) {
  City city;
  add_advisory_devices(city);
  EXPECT_THAT(Loaded_City(city).network()._traffic_management_center, IsNull());

  add_event(city, {.event = "Weather"}, {street});
  {
    const Loaded_City loaded(city);
    const Simple_TMC& center = *loaded.network()._traffic_management_center;
    EXPECT_EQ(center._network_event_manager, loaded.network()._network_event_manager);
    EXPECT_THAT(std::tie(center._variable_speed_signs, center._variable_word_signs, center._advisory_radios),
                FieldsAre(SizeIs(1), SizeIs(2), SizeIs(3)));
    EXPECT_THAT(center.next_revision(), FieldsAre(1u, 0u));
  }
  city.sql = {"DROP TABLE HAR"};
  EXPECT_FATAL(Loaded_City{city},
               "\"use_tmc\" needs the tables VSS, VMS and HAR in the supply database: 1: no such table: HAR");
}

TEST(Traffic_Management_Center, ShowsWhatWasActiveWhenItLastLooked) {
  City city;
  add_advisory_devices(city);
  add_event(city, {.event = "Weather", .start_time = 100}, {street});
  add_event(city, {.event = "Accident", .start_time = 100, .end_time = 310}, {street});
  add_event(city, {.event = "Congestion", .start_time = 310}, {street});
  const Loaded_City loaded(city, with_workers());
  Simple_TMC& center = *loaded.network()._traffic_management_center;
  const Traffic_Sensor sensor = {.link = loaded.network()._links_container.front()};
  center._traffic_sensors.push_back(&sensor);
  World::Instance().Start_Turning(loaded.folder.path());

  EXPECT_EQ(center._sensor_areas.count, 1);
  const auto* const weather = &first<Weather_Network_Event>(loaded);
  const auto both = ElementsAre(weather, &first<Accident_Network_Event>(loaded));
  EXPECT_THAT(center._variable_word_signs.back()->_displayed_events, both);
  EXPECT_THAT(center._advisory_radios.back()->_displayed_events, ElementsAre(weather));
  EXPECT_THAT(center._variable_speed_signs.back()->_displayed_events, IsEmpty());
  EXPECT_THAT(center._variable_speed_signs.back()->_current_events, both);
}

TEST(Traffic_Management_Center, JoinsSensorsWhateverTheirDirection) {
  const Loaded_City loaded{City()};
  const auto on = [&](int code, bool enabled = true) {
    return Traffic_Sensor{.link = loaded.network().get_link_ptr({code / 2, code % 2}), .enabled = enabled};
  };
  const Traffic_Sensor sensors[] = {on(grid.eastward(0, 0)), on(grid.eastward(1, 0)), on(grid.westward(3, 0)),
                                    on(grid.eastward(3, 0), false), on(grid.eastward(4, 0))};
  Simple_TMC center;
  for (const Traffic_Sensor& sensor : sensors) center._traffic_sensors.push_back(&sensor);
  const auto parts = center._Analyze_Sensors();
  EXPECT_EQ(parts.count, 2);
  EXPECT_THAT(parts.component_of_node,
              ElementsAre(Pair(1, 0), Pair(2, 0), Pair(3, 0), Pair(4, 0), Pair(5, 1), Pair(6, 1)));
}

}  // namespace
