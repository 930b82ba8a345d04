/*
 * Turns the results of the skim trees into new rows of the skim table. An updater gets the earlier
 * table and the new rows, and works through its share of the zones either at once or in an event.
 * For each zone it takes the routers' results, adds them up by destination zone, drops pairs of
 * zones with too few connections and averages the rest with the earlier values. Results can be
 * taken once, so the trees have to be complete before this runs. Where no tree has grown, the
 * earlier values stay.
 */
#include "routing/skims/Skim_Table_Updater.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <ostream>

#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Skim_Table.h"

namespace Network_Skimming_Components::Implementations {
namespace {

// So many in a hundred of its pairs of locations have to be connected for a pair of zones to be.
constexpr std::int64_t least_percent_by_road = 90;
// Here the pairs are just the destinations in a zone, since a transit tree starts from the whole
// origin zone: of 20 locations, 3 have to be reached.
constexpr std::int64_t least_percent_by_transit = 15;

// Without the first condition, 0 of 0 would pass and the mean would divide by zero. At 90 percent,
// 18 of 20 pairs are enough (1800 >= 1800) and 17 are not.
bool is_enough(std::int64_t connected, std::int64_t pairs, std::int64_t least_percent) {
  return connected > 0 && 100 * connected >= least_percent * pairs;
}

bool is_valid_drive(float minutes) {
  return LOS_Value::_valid_mode_values(Vehicle_Type_Keys::SOV, minutes, 0, 0, 0, 0);
}

// The mean of `count` new values, averaged with an earlier one. Without one that is available, the mean counts alone.
class Average {
 public:
  // `count` must not be 0; callers ask is_enough first. The scenario's factor is the weight of the
  // new values, and it applies only if the run reads earlier skim tables.
  Average(std::int32_t count, bool has_earlier)
      : count_(static_cast<float>(count)),
        weight_(has_earlier && the_scenario().read_skim_tables ? the_scenario().skim_averaging_factor : 1) {}

  // A sum of 30 over 3 values, with a weight of 0.25 and 20 from before, gives 2.5 + 15 = 17.5. At
  // weight 1 the earlier value is left out altogether, so even an infinite one can't spoil the
  // mean.
  float operator()(float sum, float earlier) const {
    const float share = sum * weight_ / count_;
    return weight_ == 1 ? share : static_cast<float>((1.0 - weight_) * earlier + share);
  }
  // From minutes and seconds to seconds.
  float time(float sum, float earlier) const { return (*this)(sum, earlier / 60) * 60; }

 private:
  float count_;
  float weight_;
};

// Over the drives from the locations of one zone to those of another.
struct Road_Sums {
  void add(float drive_minutes, const Skimmed_Drive& drive) {
    ++count;
    minutes += drive_minutes;
    metres += drive.metres;
    cost += drive.cost;
  }

  // An estimate must not be averaged with the 0 that it stands in for: it would shrink from run to run.
  void repair_drives_within(const Zone& zone) {
    // No distance at all means that the zone's drives, if any, led from a location to itself. The
    // estimate is multiplied by `count` because the mean divides by it later: 120 seconds for 4
    // drives are stored as 8 minutes, which give 2 again.
    if (metres != 0) return;
    const Auto_LOS drive = repaired_drive_within(zone, {0, 0, 0});
    minutes = drive._auto_ttime / 60 * static_cast<float>(count);
    metres = miles_to_meters(drive._auto_distance) * static_cast<float>(count);
  }

  Auto_LOS averaged_with(const Auto_LOS& earlier) const {
    // If one of the three earlier figures is unusable, none of them counts, so time, cost and
    // distance stay from the same runs.
    const Average average(count, is_valid_drive(earlier._auto_ttime / 60) && earlier._auto_cost < no_road._auto_cost &&
                                     earlier._auto_distance < no_road._auto_distance);
    return {._auto_ttime = average.time(minutes, earlier._auto_ttime),
            ._auto_cost = average(cost, earlier._auto_cost),
            ._auto_distance = meters_to_miles(average(metres, miles_to_meters(earlier._auto_distance)))};
  }

  std::int32_t count = 0;
  float minutes = 0;
  float metres = 0;
  float cost = 0;
};

Transit_LOS averaged_with(const Transit_Sums& trips, const Transit_LOS* record) {
  // Without a record the weight is 1, so the zeros that stand in for it below don't pull the mean
  // down.
  const Average average(trips.count, record != nullptr);
  const Transit_LOS earlier = record ? *record : Transit_LOS{};
  const Transit_LOS& sums = trips.sums;
  return {.ivttime = average.time(sums.ivttime, earlier.ivttime),
          .walk_acc_egr_time = average.time(sums.walk_acc_egr_time, earlier.walk_acc_egr_time),
          .auto_acc_egr_time = average.time(sums.auto_acc_egr_time, earlier.auto_acc_egr_time),
          .wait_time = average.time(sums.wait_time, earlier.wait_time),
          .fare = average(sums.fare, earlier.fare),
          .transfers = average(sums.transfers, earlier.transfers)};
}

// The destination needs at least one destination link, as the message names the first.
void report(std::ostream& errors, const Activity_Location& origin, const Activity_Location& destination, float minutes,
            float metres) {
  errors << "SKIMMING WARNING, destination location ID=" << destination._uuid
         << ", link ID=" << destination._destination_links().front()->dbid
         << ", is inaccessible from origin location ID=" << origin._uuid
         << ". Check global_network connectivity and link travel times. Estimated ttime=" << minutes
         << " mins minutes, estimated dist= " << metres << " m meters.\n";
}

// Adds a router's new drives to the sums of their destinations' zones, and reports those that its tree lacks. False if
// no tree has grown since the last time.
bool add_drives(Skim_Routing& router, std::span<Activity_Location* const> destinations, std::span<Road_Sums> sums,
                std::ostream& errors) {
  constexpr Skimmed_Drive no_drive = {unavailable, unavailable, unavailable};
  const float least_speed = the_scenario().skim_minimum_sov_speed;
  const std::vector<std::optional<Skimmed_Drive>> drives = router.take_drives();
  for (std::size_t i = 0; const std::optional<Skimmed_Drive>& found : drives) {
    const Activity_Location& destination = *destinations[i++];
    // The way from a location to itself counts as a connected drive of length 0, whatever the tree
    // says.
    const Skimmed_Drive drive = &destination == router._origin ? Skimmed_Drive{} : found.value_or(no_drive);
    // Caps the time at what the distance takes at the lowest speed: if that is 60 minutes, a drive
    // of 90 counts as 60. A drive that fails the check below adds nothing to `count`, which can
    // cost the pair of zones its connection.
    const float minutes = std::min(drive.seconds / 60, minutes_at_least_speed(drive.metres, least_speed));
    if (is_valid_drive(minutes))
      sums[destination._zone->_internal_id].add(minutes, drive);
    else
      report(errors, *router._origin, destination, minutes, drive.metres);
  }
  return !drives.empty();
}

}  // namespace

void Skim_Table_Updater::update(const Skim_Table& table, Skim_Rows& rows) {
  table_ = &table;
  rows_ = rows;
  _Update_LOS_For_Partition();
}

// Only the pointer to the table is kept, so the table has to stay in place until the event has
// run, later in this iteration.
void Skim_Table_Updater::dispatch(const Skim_Table& table, Skim_Rows& rows) {
  table_ = &table;
  rows_ = rows;
  Load_Event(&Skim_Updater_Conditional, Revision::raw(World::Instance().iteration(), sub_iteration::skim_rows));
}

void Skim_Table_Updater::Skim_Updater_Conditional(Skim_Table_Updater* updater, Event_Response&) {
  if (World::Instance().sub_iteration() != sub_iteration::skim_rows) THROW_FATAL_ERROR("should not reach here...");
  updater->_Update_LOS_For_Partition();
}

void Skim_Table_Updater::_Update_LOS_For_Partition() {
  errors_.str({});
  const std::vector<Zone*>& zones = the_network()._zones_by_index;
  // With 4 partitions, number 1 takes the zones 1, 5, 9 and so on. Updaters with different
  // partitions thus write different rows.
  for (std::size_t index = partition_; index < zones.size(); index += partitions_) {
    const Zone& zone = *zones[index];
    rows_[index].set_roads(zone, roads_from(zone));
    set_transit_from(zone, rows_[index]);
  }
}

std::vector<Auto_LOS> Skim_Table_Updater::roads_from(const Zone& zone) {
  const std::int32_t origin = zone._internal_id;
  const auto& routers = trees_.routers[origin]._skim_routers;
  std::vector<Road_Sums> sums(rows_.size());
  std::int64_t trees = 0;
  // Counts the routers whose tree has grown. The others add no pairs below, so they don't make a
  // zone look badly connected.
  for (const auto& router : routers) trees += add_drives(*router, trees_.locations._skim_origins, sums, errors_);
  sums[origin].repair_drives_within(zone);

  // Routers without a new tree leave the earlier row as it is, whereas a zone that has no routers
  // gets `no_road` everywhere. With 3 trees and 10 locations there are 30 pairs, of which 27 have
  // to be connected.
  const bool keeps_values = trees == 0 && !routers.empty();
  const std::vector<std::int32_t>& locations = trees_.locations._zone_skim_origin_count;
  std::vector<Auto_LOS> roads(sums.size(), no_road);
  for (std::int32_t to = 0; to < std::ssize(sums); ++to)
    if (keeps_values)
      roads[to] = table_->by_car(origin, to);
    else if (is_enough(sums[to].count, trees * locations[to], least_percent_by_road))
      roads[to] = sums[to].averaged_with(table_->by_car(origin, to));
  return roads;
}

void Skim_Table_Updater::set_transit_from(const Zone& zone, Skim_Row& row) const {
  if (!trees_.with_transit)
    for (const Vehicle_Type_Keys mode : skimmed_transit_modes) row.set_transit(mode, earlier_trips(zone, mode));

  for (const auto& router : trees_.routers[zone._internal_id]._transit_skim_routers) {
    const Vehicle_Type_Keys mode = router->_skim_mode;
    const std::optional<std::vector<Transit_Sums>> sums = router->take_sums();
    // An empty list is not the same as none: it comes from a tree that found no trip, and clears
    // the mode's earlier trips from the row.
    row.set_transit(mode, sums ? measured_trips(zone, mode, *sums) : earlier_trips(zone, mode));
  }
}

// A zone that is missing from the sums, or reached at too few locations, gets no trip, even if the
// earlier table has one.
auto Skim_Table_Updater::measured_trips(const Zone& zone, Vehicle_Type_Keys mode,
                                        std::span<const Transit_Sums> measured) const -> Trips {
  const std::vector<std::int32_t>& locations = trees_.locations._zone_transit_destination_count;
  Trips trips;
  for (const Transit_Sums& sums : measured)
    if (is_enough(sums.count, locations[sums.zone], least_percent_by_transit))
      trips.push_back({sums.zone, averaged_with(sums, table_->by_transit(zone._internal_id, sums.zone, mode))});
  return trips;
}

// A null record means that the table has no trip there, so the zone is left out instead of being
// stored with zeros.
auto Skim_Table_Updater::earlier_trips(const Zone& zone, Vehicle_Type_Keys mode) const -> Trips {
  Trips trips;
  for (std::int32_t to = 0; to < std::ssize(rows_); ++to)
    if (const Transit_LOS* const record = table_->by_transit(zone._internal_id, to, mode))
      trips.push_back({to, *record});
  return trips;
}

}  // namespace Network_Skimming_Components::Implementations
