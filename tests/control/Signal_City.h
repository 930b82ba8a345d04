#pragma once

#include <functional>

#include "loaded_city/Cars.h"
#include "loaded_city/Roads.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/control/Node_Control.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace control_test {

using namespace city;
using Change = std::function<void(City&)>;

inline constexpr Grid grid;
inline constexpr int signal_node = grid.node(2, 2);
inline const std::vector<int> eastbound = {grid.eastward(1, 2), grid.eastward(2, 2)};
inline const std::vector<int> northbound = {grid.northward(2, 1), grid.northward(2, 2)};

inline io::Timing& timing(City& city) { return city.rows<io::Timing>().front(); }

// From this second of the day on, the first phase has 10 s of green in a cycle of 40.
inline void add_short_plan(City& city, double start) {
  city.rows<io::Signal>().front().nested_records.push_back({start, 86400, 2, 1});
  io::Timing& shorter = city.rows<io::Timing>().emplace_back(io::Timing(timing(city)));
  shorter.timing = 2;
  shorter.cycle = 40;
  shorter.nested_records[0].minimum = 10;
}

// Ten minutes of the shared city. Its signal gives the east-west road green from second 0 to 30 of each minute, and the
// north-south road from 35 to 55; 3 s of yellow and 2 s of red follow each.
class Signal_City : public Roads {
 public:
  explicit Signal_City(const Change& change = {}) : Roads(made(change), quendar::Start_Settings::for_a_day(2)) {}

  Intersection& node() const { return *network().get_intersection_by_uuid(signal_node); }
  Control_Plan& plan() const { return *node().intersection_control->current_control_plan; }

  // A turn over the signal, as a vehicle finds it in the current interval.
  const Turn_Traffic& turn(const std::vector<int>& links) const {
    velmora::update_signal(node());
    return *Network::find_turn_movement(*link(links[0]), *link(links[1]))->traffic;
  }

  // Calls `look` when the traffic of the interval that starts at this second has moved.
  void after_interval(int start, std::function<void()> look) { cars.at(start + 5, std::move(look)); }

  Cars cars;

 private:
  static City made(const Change& change) {
    City city;
    city.scenario["ending_time_hh_mm"] = R"("00:10")";
    city.scenario["enroute_switching_enabled"] = "false";
    timing(city).nested_records[0].minimum = 30;
    timing(city).nested_records[1].minimum = 20;
    if (change) change(city);
    return city;
  }
};

}  // namespace control_test
