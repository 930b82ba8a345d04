#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>

#include "city/Charging.h"
#include "core/Allocation.h"
#include "loaded_city/Loaded_City.h"
#include "scenario_manager/Scenario.h"
#include "support/Test_Database.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"

// An agent that does what a test wants at the seconds that it names.
class Script final : public velmora::Component<Script, velmora::Execution_Object> {
 public:
  void at(int second, std::function<void()> action) {
    actions_.emplace(second, std::move(action));
    Load_Event(&act, actions_.begin()->first, step);
  }

 private:
  static constexpr int step = 50;

  static void act(Script* script, velmora::Event_Response& response) {
    auto& actions = script->actions_;
    for (const int now = actions.begin()->first; !actions.empty() && actions.begin()->first == now;)
      actions.extract(actions.begin()).mapped()();
    if (!actions.empty()) response.next_revision = velmora::Revision(actions.begin()->first, step);
  }

  std::multimap<int, std::function<void()>> actions_;
};

// A city that is ready to run, with a script.
class Charging_City : public city::Loaded_City {
 public:
  explicit Charging_City(const city::City& city) : Loaded_City(city, settings()) {}

  // `city` for two hours from 06:00, with plug types and with records.
  static city::City plan(city::City city = city::City()) {
    city.scenario["starting_time_hh_mm"] = R"("06:00")";
    city.scenario["ending_time_hh_mm"] = R"("08:00")";
    city.scenario["write_demand_to_database"] = "true";
    city::add_plug_types(city);
    return city;
  }

  // Vehicles measure their delays against the start of the traffic interval, which is made that very second.
  void at(int second, std::function<void()> action) {
    script_->at(second, [this, second, action = std::move(action)] {
      network()._start_of_current_simulation_interval_relative = static_cast<float>(second);
      action();
    });
  }

  EV_Charging_Station& station(int id) const { return *network()._network_io_maps.ev_station_id_to_ptr_map.find(id); }
  Activity_Location& location(int id) const { return *network().get_location_by_uuid(id); }

  // The answer of the output demand database, after the run.
  std::string select(const std::string& query) const {
    return support::run_sql(velmora::io::open_sqlite_database_single(scenario().output_demand_database_name),
                            "SELECT " + query);
  }

 private:
  static quendar::Start_Settings settings() {
    [[maybe_unused]] static const bool registered =
        velmora::Register_Components<velmora::Execution_Component_Manager<Script>>();
    return quendar::Start_Settings::for_a_day(2);
  }

  velmora::Owned<Script> script_ = velmora::Make_Owned<Script>();
};
