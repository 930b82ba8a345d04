/*
 * Turns finished trips into rows of integers. Link and state rows are converted one at a time,
 * while the row of a multimodal trip also needs its legs summed: `experienced_in_all` builds the
 * experienced measures from the links, and `totals_of` converts them just as it does the routed
 * ones. All scaled values pass through `thousandths`, which keeps them within the range of a
 * column.
 */
#include "io/paths/Path_Records.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace velmora::h5 {
namespace {

using Measures = Multimodal_Measures;

// Multiplies in the precision of the argument: the totals of a path in double, everything else in single.
template <class Real>
int thousandths(Real value) {
  const double scaled = value * Real{1000};
  // NaN is sorted out first because clamping would let it through, and casting it or a number out
  // of range to int is undefined. 2.5 gives 2500, -0.0015 gives -1, and 3,000,000 gives INT_MAX.
  return std::isnan(scaled) ? 0 : static_cast<int>(std::clamp<double>(scaled, INT_MIN, INT_MAX));
}

float longest_wait(const Measures& leg) {
  // One column stands for three kinds of waiting and gets the largest, not the sum: 0, 120 and 30
  // seconds give 120.
  return std::max({leg.bus_wait_time, leg.rail_wait_time, leg.commuter_rail_wait_time});
}

// The measures that add up over the legs of a trip, with their columns.
struct Summed_Column {
  float Measures::*measure;
  int Path_MM_Totals::*column;
};

// Read by both `experienced_in_all` and `totals_of`, so an entry here is summed over the legs and
// also written. `wait_count` and `transfer_penalty` must stay out: they already run from the start
// of the trip, and summing would count earlier legs again.
constexpr Summed_Column summed_columns[] = {
    {&Measures::generalized_cost, &Path_MM_Totals::generalized_cost},
    {&Measures::travel_time, &Path_MM_Totals::travel_time},
    {&Measures::bus_wait_time, &Path_MM_Totals::bus_wait_time},
    {&Measures::rail_wait_time, &Path_MM_Totals::rail_wait_time},
    {&Measures::commuter_rail_wait_time, &Path_MM_Totals::commuter_rail_wait_time},
    {&Measures::walk_time, &Path_MM_Totals::walk_time},
    {&Measures::bike_time, &Path_MM_Totals::bike_time},
    {&Measures::bus_in_vehicle_time, &Path_MM_Totals::bus_in_vehicle_time},
    {&Measures::rail_in_vehicle_time, &Path_MM_Totals::rail_in_vehicle_time},
    {&Measures::commuter_rail_in_vehicle_time, &Path_MM_Totals::commuter_rail_in_vehicle_time},
    {&Measures::car_time, &Path_MM_Totals::car_time},
    {&Measures::standing_penalty, &Path_MM_Totals::standing_penalty},
    {&Measures::capacity_penalty, &Path_MM_Totals::capacity_penalty},
    {&Measures::monetary_cost, &Path_MM_Totals::monetary_cost},
};

// What doesn't add up is that of the last leg.
Measures experienced_in_all(std::span<const Multimodal_Path_Link> links) {
  // Needs at least one link. Wait counts of 1, 1 and 2 over three legs give 2, while travel times
  // of 60, 300 and 40 give 400.
  Measures all = links.back().experienced;
  for (const Summed_Column& summed : summed_columns) {
    // The copy already holds the last leg's value, which would otherwise be counted twice.
    all.*summed.measure = 0;
    for (const Multimodal_Path_Link& link : links) all.*summed.measure += link.experienced.*summed.measure;
  }
  return all;
}

Path_MM_Totals totals_of(const Measures& trip, const Multimodal_Path& path) {
  Path_MM_Totals totals{};
  for (const auto& [measure, column] : summed_columns) totals.*column = thousandths<double>(trip.*measure);
  // Not wrapped at midnight: 7200 seconds into a simulation that starts at 82800 is written as
  // 90,000,000.
  totals.time_of_day = thousandths<double>(trip.time + path.start_time_of_day);
  totals.wait_count = trip.wait_count;
  totals.transfer_penalty = thousandths<double>(trip.transfer_penalty);
  // The route measures belong to the path, so the routed and the experienced totals of a row hold
  // the same ones.
  totals.integer_route_measure = path.integer_route_measure;
  totals.float_route_measure = thousandths<double>(path.float_route_measure);
  return totals;
}

}  // namespace

Path_Link_H5_Record link_record(int path_id, const Road_Path& path, std::size_t index) {
  const Road_Path_Link& link = path.links[index];
  // A link is left when the next is entered, and the last one on arrival: entered at 100 and 130
  // with arrival at 170, two links take 30 and 40 seconds.
  float exit_time = path.arrival_time;
  // No routed entry follows the last link, so its routed time is 0, unless it is the only link and
  // takes that of the whole path.
  float routed_travel_time = path.links.size() == 1 ? path.routed_travel_time : 0;
  if (index + 1 < path.links.size()) {
    const Road_Path_Link& next = path.links[index + 1];
    exit_time = next.enter_time;
    routed_travel_time = next.routed_enter_time - link.routed_enter_time;
  }
  return {.path_id = path_id,
          .link_uuid = link.link_uuid,
          .enter_time = thousandths(link.enter_time),
          .travel_time = thousandths(exit_time - link.enter_time),
          .energy_used = thousandths(link.energy_used),
          .routed_travel_time = thousandths(routed_travel_time)};
}

Path_MM_Link_H5_Record link_record(int path_id, const Multimodal_Path& path, std::size_t index) {
  const Multimodal_Path_Link& link = path.links[index];
  const Measures& routed = link.routed;
  const Measures& experienced = link.experienced;
  // Routed comes first, as in `Pair`; swapped arguments would compile and exchange the two
  // columns.
  const auto pair = [](float first, float second) {
    return Path_MM_Link_H5_Record::Pair{thousandths(first), thousandths(second)};
  };
  // Wait counts, codes and ids go in unscaled. A cost of 2.5 dollars becomes 250,000 here, but
  // 2,500 in the totals.
  return {.path_id = path_id,
          .link_uuid = link.link_uuid,
          .enter_time = thousandths(link.enter_time),
          .transit_trip_uuid = link.transit_trip_uuid,
          .sequence = link.sequence,
          .travel_time = pair(routed.travel_time, experienced.travel_time),
          .enter_time_of_day = pair(routed.time + path.start_time_of_day, experienced.time + path.start_time_of_day),
          .generalized_cost = pair(routed.generalized_cost, experienced.generalized_cost),
          .wait_count = {routed.wait_count, experienced.wait_count},
          .route_measure = link.route_measure,
          .experienced_wait_time = thousandths(longest_wait(experienced)),
          .routed_wait_time = thousandths(longest_wait(routed)),
          .transfer_penalty = pair(routed.transfer_penalty, experienced.transfer_penalty),
          .standing_penalty = pair(routed.standing_penalty, experienced.standing_penalty),
          .capacity_penalty = pair(routed.capacity_penalty, experienced.capacity_penalty),
          .monetary_cost = pair(routed.monetary_cost * 100, experienced.monetary_cost * 100)};
}

Path_Unit_H5_Record unit_record(int path_id, const Road_Path_State& state) {
  // The casts are explicit because braces refuse to narrow unsigned to int; a value above INT_MAX
  // would come out negative.
  return {.path_id = path_id,
          .time_step = static_cast<int>(state.time_step),
          .link_uuid = static_cast<int>(state.link_uuid),
          .speed = thousandths(state.speed),
          .position = thousandths(state.position)};
}

Path_MM_H5_Record path_record(int path_id, const Multimodal_Path& path) {
  // The routed totals are taken as the path gives them, the experienced ones summed from its
  // links. `links` keeps its default of -1 to -1 until the caller sets it.
  return {.path_id = path_id,
          .mode = path.mode,
          .switches = path.switches,
          .routed = totals_of(path.routed, path),
          .experienced = totals_of(experienced_in_all(path.links), path)};
}

}  // namespace velmora::h5
