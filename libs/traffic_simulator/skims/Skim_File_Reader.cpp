/*
 * Turns the matrices of skim files into one row of road and transit values per origin zone. The
 * constructor opens the files and checks their size and zone order, so that `read` can go by
 * position alone. For each period, `read` loads the road matrices, converts them, and then does
 * the same for one transit mode after the other. All of them pass through the same six buffers, so
 * a span from `read_matrix` holds only until the next call with the same buffer number.
 */
#include "traffic_simulator/skims/Skim_File_Reader.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Skim_Periods.h"

namespace velmora {
namespace {

// Every transit trip that is read costs at least this: a fare of 0 or NaN becomes 1.5, and one of
// 2.75 stays.
constexpr float least_fare = 1.5f;

// The lookup that names the zone of each row, and its name. Other tools have their own names for "taz", so that one
// that lists all zones, in any order, is taken for it.
std::pair<std::string, std::vector<int>> zone_lookup(OMXMatrix& file, std::span<Zone* const> zones) {
  if (auto ids = file.getMapping("taz")) return {"taz", *std::move(ids)};
  for (auto& [name, ids] : file.getMappings())
    if (std::ranges::is_permutation(ids, zones, {}, {}, &Zone::_uuid)) return {name, std::move(ids)};
  // No name and no ids: `check_columns_and_zones` then has nothing to compare.
  return {};
}

// Rows and columns have to stand for the zones in the network's order. Where the lookup that names them is missing or
// was never filled, that can't be checked.
void check_columns_and_zones(OMXMatrix& file, const std::filesystem::path& path, std::span<Zone* const> zones) {
  if (file.getCols() != file.getRows())
    THROW_FATAL_ERROR("Skim file " << path << " has " << file.getRows() << " rows but " << file.getCols()
                                   << " columns.");
  const auto [lookup, ids] = zone_lookup(file, zones);
  // An empty lookup has 0 zeros among 0 ids, so it ends here too, before the loop below would
  // index it.
  if (std::ranges::count(ids, 0) == std::ssize(ids)) return;
  for (const Zone* zone : zones)
    if (const int id = ids[zone->_internal_id]; id != zone->_uuid)
      THROW_FATAL_ERROR("Skim file " << path << " has zone " << id << " in row " << zone->_internal_id + 1 << " of \""
                                     << lookup << "\", where the network has zone " << zone->_uuid
                                     << ". Its rows and columns have to be in the order of the Zone table.");
}

std::vector<float> read_period_ends(OMXMatrix& file, const std::filesystem::path& path) {
  const int count = file.getAttributeInt(_count_attribute, 1, OMXMatrix::ROOT).front();
  if (count < 0) THROW_FATAL_ERROR("Skim file " << path << " has " << count << " in \"interval_count\".");
  // Names no periods, which is allowed: `Network_Skimmer` then makes a single one for the whole
  // run.
  if (count == 0) return {};
  std::vector<float> ends = file.getAttributeFloat(_intervals_attribute, count, OMXMatrix::ROOT);
  check_period_ends(ends, "\"update_intervals\" of " + path.string());
  return ends;
}

Auto_LOS road_values(float minutes, float metres, float cost, float least_speed) {
  // The distance alone decides whether there is a road. NaN, infinite and negative ones mean that
  // there is none, whatever the time and cost say.
  if (!std::isfinite(metres) || metres < 0) return no_road;
  const float longest = minutes_at_least_speed(metres, least_speed);
  // A time that is NaN, negative or too long becomes the longest one allowed. For 16093.44 m at a
  // least speed of 10 miles per hour that is 60 minutes, so both 75 and NaN give 3600 s, while 20
  // gives 1200 s. The distance becomes 10 miles, as 201168 / 125 is the 1609.344 m of a mile.
  return {._auto_ttime = (minutes >= 0 && minutes <= longest ? minutes : longest) * 60.0f,
          ._auto_cost = std::isnan(cost) ? no_road._auto_cost : cost,
          ._auto_distance = 125.0f * metres / 201168.0f};
}

// Metres a second over all pairs of zones with a way; NaN without any.
double mean_speed(std::span<const float> metres, std::span<const float> minutes) {
  constexpr float no_way = 1e30f;  // files have several values for it, all of them huge
  // Sums first and divides once, so that long trips weigh more: 1000 m in 1 minute and 3000 m in 1
  // minute give 4000 / 120, or 33.3 m/s. Without a usable pair this is 0 / 0, the NaN that the
  // caller tests for.
  double distance = 0, time = 0;
  for (std::size_t i = 0; i < metres.size(); ++i) {
    // Asks for what is wanted and negates it, because NaN fails every comparison and has to be
    // skipped too.
    if (!(metres[i] > 0 && metres[i] < no_way && minutes[i] > 0 && minutes[i] < no_way)) continue;
    distance += metres[i];
    time += minutes[i] * 60.0;
  }
  return distance / time;
}

// The greater of the two; `least` if `value` is NaN.
float at_least(float least, float value) { return value > least ? value : least; }

}  // namespace

Skim_File_Reader::Skim_File_Reader(const std::filesystem::path& highway_file, const std::filesystem::path& transit_file,
                                   std::span<Zone* const> zones, float least_speed)
    : zones_(zones), zone_count_(static_cast<int>(zones.size())), least_speed_(least_speed) {
  highway_.openFile(highway_file);
  // Rows are compared with the network here and columns with rows in the check below. Together
  // they make each matrix `zone_count_` squared, the size that `read_matrix` gives its buffers.
  if (highway_.getRows() != zone_count_)
    THROW_FATAL_ERROR("Number of zones in skim (" << highway_.getRows() << ") doesn't match global_network ("
                                                  << zone_count_ << ")");
  check_columns_and_zones(highway_, highway_file, zones);
  // Only the highway file is asked for its periods. The transit matrices are looked up by the same
  // ends.
  period_ends_ = read_period_ends(highway_, highway_file);

  if (transit_file.empty()) return;
  // That `transit_` has a value is what makes `read` load transit at all.
  transit_.emplace().openFile(transit_file);
  if (transit_->getRows() != zone_count_)
    THROW_FATAL_ERROR("Number of zones dont match, highway_skims zones == "
                      << zone_count_ << "     and transit_skims zones == " << transit_->getRows());
  check_columns_and_zones(*transit_, transit_file, zones);
}

Skim_Rows Skim_File_Reader::read(int end_minute) {
  Log::infoStream() << "Reading skims for time period ending at " << end_minute << " mins";
  const std::string period = '_' + std::to_string(end_minute);
  Skim_Rows rows(zones_.size());
  // Without roads the whole period counts as missing, and its transit matrices aren't even looked
  // at.
  if (!read_roads("auto" + period, rows)) return {};
  if (transit_)
    for (const Vehicle_Type_Keys mode : skimmed_transit_modes)
      read_transit(Get_Vehicle_Mode_String(mode) + period, mode, rows);
  return rows;
}

bool Skim_File_Reader::read_roads(const std::string& prefix, Skim_Rows& rows) {
  // The distance comes first because it tells whether the period was written: `_Write_LOS` writes
  // it last, over the NaN that the file was created with. The three buffer numbers have to differ,
  // since all three spans are in use together below.
  const std::span distance = read_matrix(highway_, prefix + "_distance", 1);
  if (std::ranges::all_of(distance, [](float metres) { return std::isnan(metres); })) return false;
  const std::span time = read_matrix(highway_, prefix + "_time", 0);
  const std::span cost = read_matrix(highway_, prefix + "_cost", 2);
  warn_of_other_units(prefix, mean_speed(distance, time));

  // Runs on through both loops, as the matrices are stored row by row: with 100 zones, the third
  // origin's values start at 200.
  std::size_t i = 0;
  for (const Zone* origin : zones_) {
    std::vector<Auto_LOS> roads(zones_.size());
    for (int destination = 0; destination < zone_count_; ++destination, ++i)
      roads[destination] = road_values(time[i], distance[i], cost[i], least_speed_);
    rows[origin->_internal_id].set_roads(*origin, std::move(roads));
  }
  return true;
}

// One warning is enough: all periods come from the same tool.
void Skim_File_Reader::warn_of_other_units(const std::string& prefix, double speed) {
  constexpr double fastest = 60;
  // Time in seconds would make cars 60 times too slow: 15 m/s would show as 0.25, below the 4.47
  // m/s of a least speed of 10 miles per hour. With a least speed of 0, only speeds above
  // `fastest` are reported.
  if (has_odd_units_ || std::isnan(speed) || (speed >= miles_to_meters(least_speed_) / 3600 && speed <= fastest))
    return;
  has_odd_units_ = true;
  Log::warnStream() << "The skims have cars drive at " << speed << " m/s on average: \"" << prefix
                    << "_time\" has to be minutes, and \"" << prefix << "_distance\" metres.";
}

void Skim_File_Reader::read_transit(const std::string& prefix, Vehicle_Type_Keys mode, Skim_Rows& rows) {
  // Takes all six buffers, and so overwrites the road matrices, which `read_roads` has converted
  // by now.
  const std::span ride = read_matrix(*transit_, prefix + "_time", 0);
  const std::span walk = read_matrix(*transit_, prefix + "_walk_access_time", 1);
  const std::span drive = read_matrix(*transit_, prefix + "_auto_access_time", 2);
  const std::span wait = read_matrix(*transit_, prefix + "_wait_time", 3);
  const std::span transfers = read_matrix(*transit_, prefix + "_transfers", 4);
  const std::span fare = read_matrix(*transit_, prefix + "_fare", 5);

  std::size_t i = 0;
  std::vector<Skim_Row::Transit_Trip> trips;
  for (Skim_Row& row : rows) {
    trips.clear();
    // `i` moves on for pairs without a trip too, or all later values would belong to the wrong
    // destination. The check gets the file's own minutes; only what passes is turned into seconds,
    // with NaN and negative values raised to 0, so that a ride of 12.5 becomes 750 s.
    for (int destination = 0; destination < zone_count_; ++destination, ++i)
      if (LOS_Value::_valid_mode_values(mode, ride[i], wait[i], walk[i], drive[i], transfers[i]))
        trips.push_back({destination,
                         {.ivttime = at_least(0, ride[i]) * 60.0f,
                          .walk_acc_egr_time = at_least(0, walk[i]) * 60.0f,
                          .auto_acc_egr_time = at_least(0, drive[i]) * 60.0f,
                          .wait_time = at_least(0, wait[i]) * 60.0f,
                          .fare = at_least(least_fare, fare[i]),
                          .transfers = at_least(0, transfers[i])}});
    row.set_transit(mode, trips);
  }
}

std::span<const float> Skim_File_Reader::read_matrix(OMXMatrix& file, const std::string& name, std::size_t buffer) {
  Log::debug("Getting " + name);
  // Wider than int on purpose: 50000 zones make 2.5 billion values, more than a 32-bit int can
  // count.
  const std::size_t size = zone_count_;
  std::vector<float>& values = buffers_[buffer];
  values.resize(size * size);
  // The file counts rows from 1 and the buffer from 0: with 100 zones, row 3 of the file fills the
  // values from 200 to 299.
  for (int row = 0; row < zone_count_; ++row) file.getRow(name, row + 1, std::span(values).subspan(row * size, size));
  return values;
}

}  // namespace velmora
