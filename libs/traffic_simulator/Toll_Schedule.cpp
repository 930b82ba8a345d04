#include "traffic_simulator/Toll_Schedule.h"

#include <tuple>

#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Simulation_Steps.h"

namespace velmora {
namespace {

float toll_at(const by_time<Dollars>& tolls, float time_of_day) {
  for (const auto& period : tolls.entries())
    if (period.start.value() <= time_of_day && time_of_day < period.end.value()) return period.value.value();
  return 0;
}

}  // namespace

std::size_t toll_class(Vehicle_Type_Keys mode) {
  if (mode == Vehicle_Type_Keys::MD_TRUCK) return 1;
  return mode == Vehicle_Type_Keys::HD_TRUCK ? 2 : 0;
}

Tolls scheduled_tolls(const Link& link, float elapsed) {
  const Scenario& scenario = the_scenario();
  if (!link.extras || scenario.congestion_pricing) return {};
  const float time = time_of_day(scenario, elapsed);
  return {toll_at(link.extras->toll_by_time_auto, time), toll_at(link.extras->toll_by_time_medium_duty, time),
          toll_at(link.extras->toll_by_time_heavy_duty, time)};
}

Tolls tolls_of(const Link& link) { return {link.toll_auto, link.toll_medium_duty, link.toll_heavy_duty}; }

void set_tolls(Link& link, const Tolls& tolls) {
  std::tie(link.toll_auto, link.toll_medium_duty, link.toll_heavy_duty) = std::tuple_cat(tolls);
}

float toll_for(Vehicle_Type_Keys mode, const Link& link) { return tolls_of(link)[toll_class(mode)]; }

}  // namespace velmora
