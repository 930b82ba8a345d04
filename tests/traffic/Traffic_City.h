#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <vector>

#include "loaded_city/Cars.h"
#include "loaded_city/Roads.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_simulator/Turn_Movement.h"

namespace traffic_test {

using namespace city;
using namespace testing;
using Change = std::function<void(City&)>;

inline constexpr Grid grid;

// The southernmost street from end to end: five links of 200 m, one lane of 1400 vehicles an hour at 10 m/s, without
// signs or signals. A trip ends on entering its last link, so it drives four of them.
inline const std::vector<int> street = {grid.eastward(0, 0), grid.eastward(1, 0), grid.eastward(2, 0),
                                        grid.eastward(3, 0), grid.eastward(4, 0)};

// Leaves a link this share of its capacity for the whole run.
inline void narrow(City& city, int code, double share) {
  city.rows<io::Traffic_Incident>().push_back({code / 2U, code % 2U, 0, 86400, share});
}

// The shared city for half an hour under one flow model, with cars that keep their routes.
class Traffic_City : public Roads {
 public:
  explicit Traffic_City(const std::string& model, const Change& change = {}, int workers = 1, Grid plan = grid)
      : Roads(made(model, change, plan), quendar::Start_Settings::for_a_day(workers)) {}

  // Cars at even gaps from the start of the run on. They enter the road at whole simulation intervals, in both models:
  // of gaps of 8 s, one is 12 s long and two are 6 s.
  void send(const std::vector<int>& route, int count, double an_hour) {
    for (int i = 0; i < count; ++i) cars.add(route, static_cast<int>(i * 3600 / an_hour));
  }

  Link_Traffic& traffic(int code) const { return *link(code)->traffic; }
  Turn_Traffic& turn(int from, int to) const { return *Network::find_turn_movement(*link(from), *link(to))->traffic; }

  Cars cars;

 private:
  static City made(const std::string& model, const Change& change, Grid plan) {
    City city(plan);
    city.scenario["traffic_model"] = '"' + model + '"';
    city.scenario["ending_time_hh_mm"] = R"("00:30")";
    city.scenario["enroute_switching_enabled"] = "false";
    city.scenario["fix_connectivity_penetration_rate_cv"] = "true";  // which has incidents and road-side units read
    if (change) change(city);
    return city;
  }
};

// For what both flow models have to do.
class Both_Models : public TestWithParam<std::string> {
 protected:
  bool is_mesoscopic() const { return GetParam() == "MESOSCOPIC"; }
};

}  // namespace traffic_test
