/*
 * Turns the description of one direction of a road into a link: checks its values, enters it in
 * the network, sets its capacity and speeds, and stretches it where it is too short for the
 * simulation. Along the way it sums speeds, lengths and the miles open to micromobility and
 * pedestrians. Those sums cover what has been built so far, so the averages and the warning about
 * stretched links have to wait for the last call of build.
 */
#include "network_reader/roads/Link_Builder.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"

namespace velmora {
namespace {

using namespace Link_Components::Types;

// Metres a second: far beyond any car, and small enough for the arithmetic.
constexpr double highest_speed = 1e4;

// People drive some 5 to 10 mph above the limit, which is a multiple of 5. In single precision 8.9408 m/s are 20 mph;
// in double precision they are less, and the limit would be 15.
float posted_speed(float free_flow_mph) {
  // The integer division cuts down to a multiple of 5, and the 5 is added back. 65 mph less 10 is
  // 55, which gives 60; 33 less 5 is 28, cut to 25, which gives 30. Even 3 mph gives 5, as -2 / 5
  // is cut to 0.
  const float excess = free_flow_mph >= 57 ? 10 : free_flow_mph >= 47 ? 7 : 5;
  return static_cast<float>(static_cast<int>(free_flow_mph - excess) / 5 * 5 + 5);
}

// The least that a lane carries, in vehicles an hour.
double base_capacity(Link_Type_Keys type, float speed, const Scenario& scenario) {
  if (is_highway(type)) return scenario.capacity_expressway;
  if (type == ARTERIAL) return scenario.capacity_arterial;
  if (type == LOCAL) return scenario.capacity_local;
  // Zero means that this type has no least capacity, and the table's value stands as it is.
  if (!is_ramp(type)) return 0;

  // Above 50, 40, 30 and 20 mph.
  constexpr std::pair<float, double> ramp_losses[] = {{22.352f, 0}, {17.8816f, 100}, {13.4112f, 200}, {8.9408f, 300}};
  // The limits fall, and the first one exceeded decides: 15 m/s is above 13.4112 but not above
  // 17.8816, so a ramp loses 200. At 8.9408 m/s or less it counts as an arterial.
  for (const auto& [above, loss] : ramp_losses)
    if (speed > above) return scenario.capacity_expressway - loss;
  return scenario.capacity_arterial;
}

// Whether not even a jammed lane carries `capacity` at this speed, so that no capacity in the table would do.
bool is_too_slow(float speed, float capacity, const Scenario& scenario) {
  const float stretch = scenario.piecewise_linear_fd ? scenario.beta_piecewise_linear_fd : 1;
  // Speed times density is a flow in vehicles a second, hence the 3600. At 10 m/s and 0.125
  // vehicles a metre it is 1.25 a second, or 4500 an hour; without the stretch, a capacity of 4500
  // or more is then out of reach.
  return speed * to_per_meter(scenario.jam_density) <= stretch * capacity / 3600;
}

}  // namespace

Link_Builder::Link_Builder(Network& network, std::map<int, float>& micromobility_miles,
                           std::map<int, float>& pedestrian_miles)
    : network_(network),
      scenario_(the_scenario()),
      micromobility_miles_(micromobility_miles),
      pedestrian_miles_(pedestrian_miles) {}

// The order matters: counting reads the lanes, the speed limit and the final length, which size
// sets.
Link& Link_Builder::build(const Link_Description& description) {
  Link& link = enter(description);
  size(link, description);
  count_speed(link);
  if (scenario_.use_TNC_pooling_model) count_active_mode_miles(link, description.type);
  return link;
}

// Each link counts once, whatever its length, and both directions of a road count separately.
void Link_Builder::store_average_speeds() const {
  network_._average_highway_free_flow_speed_mph = highway_speed_.value();
  network_._average_arterial_free_flow_speed_mph = arterial_speed_.value();
}

void Link_Builder::warn_of_stretched_links() const {
  double added = 0;
  std::pair<double, std::string_view> most;
  for (const auto& [key, metres] : added_by_key_) {
    added += metres;
    // Pairs compare by metres first, so this keeps the key that added the most.
    most = std::max(most, {metres, key});
  }
  // With 1000 km given, up to 50 km more pass without a word. With no links both sides are 0, so
  // below here at least one key has added something.
  if (added <= given_length_ / 20) return;
  const auto km = [](double metres) { return std::round(metres / 100) / 10; };
  const std::string join = "join the pieces of streets that are cut between junctions";
  std::string reason = "by \"" + std::string(most.second) + '"', remedy;
  if (most.second != "traffic_scale_factor") {
    remedy = join + ", or lower both \"minimum_link_length_meters\" and \"simulation_interval_length_in_second\"";
  } else if (scenario_.traffic_scale_factor < 1) {
    remedy = "choose a larger one";
  } else {
    // With a factor of 1 or more, a larger one is no sensible advice, so the message gives the
    // reason in words and names no key.
    reason = "so that each holds a vehicle";
    remedy = join;
  }
  Log::warnStream() << "The roads, " << km(given_length_) << " km in all directions, are stretched to "
                    << km(given_length_ + added) << " km, most of all " << reason << ". Drives take longer: " << remedy
                    << '.';
}

Link& Link_Builder::enter(const Link_Description& description) {
  const Table_Row& row = description.row;
  // The id comes in 64 bits because restricted lanes add an offset to it. It has to be checked
  // before it is narrowed to int below.
  if (description.id < 0 || description.id > Network_Components::Types::Link_ID_Dir::largest_id)
    THROW_FATAL_ERROR(row.at("link") << "the link id " << description.id << " is outside 0 to "
                                     << Network_Components::Types::Link_ID_Dir::largest_id << '.');
  const auto type = find_link_type(description.type);
  if (!type) THROW_FATAL_ERROR(row.at("type") << unknown_link_type(description.type));

  Link& link = *network_.make<Link>();
  link.dbid = static_cast<int>(description.id);
  link.direction = description.direction;
  link.link_type = *type;
  link.traffic_flow_model = scenario_.traffic_model;
  link.use_code = general_purpose_use;
  link.bearing = description.bearing;
  link.upstream_intersection = description.from;
  link.downstream_intersection = description.to;
  link.zone = description.from->zone;
  // Each link sets this anew on its downstream node, so the last one built into a node decides.
  description.to->area_type = description.area_type;
  // The link joins the network before size runs, so it has no lanes, speed limit or final length
  // yet at this point.
  row.blaming("link", [&] { network_._add_link(&link); });
  return link;
}

void Link_Builder::size(Link& link, const Link_Description& description) {
  const Table_Row& row = description.row;
  const Link_Columns& columns = description.columns;
  if (description.speed <= 0)
    THROW_FATAL_ERROR(row.at(columns.speed) << "Speed cannot be 0 or negative (" << description.speed << " mps)");
  const float speed = row.number(columns.speed, description.speed, 0, highest_speed);
  const float lanes = row.number(columns.lanes, description.lanes, 1, most_lanes);
  const float length = row.number("length", description.length, 0, longest_link);
  const auto least_capacity = static_cast<float>(base_capacity(link.link_type, speed, scenario_));
  // The table counts over all lanes, the link per lane: 3600 on 2 lanes are 1800, which a least
  // capacity of 2000 would raise to 2000.
  const float capacity = std::max(row.number(columns.capacity, description.capacity) / lanes, least_capacity);

  link.num_lanes = link.base_num_lanes = description.lanes;
  link.speed_limit = link.base_speed_limit = posted_speed(to_mph(speed));
  // Picks the column to blame. If even the least capacity is too much for this speed, no other
  // capacity would help and the speed is at fault; otherwise the capacity is.
  row.blaming(is_too_slow(speed, least_capacity, scenario_) ? columns.speed : columns.capacity, [&] {
    link._set_traffic_parameters(scenario_, capacity / 3600, to_per_meter(scenario_.jam_density), speed);
  });

  // No vehicle may cross a link within one simulation interval, and at capacity a link holds at least one.
  const float one_interval = speed * static_cast<float>(scenario_.simulation_interval_length_in_second);
  // Metres an hour over vehicles an hour give the metres per vehicle at capacity, which the lanes
  // share. 30 mph are 48,280 m an hour; with 1800 vehicles an hour, a factor of 1 and 2 lanes that
  // makes 13.4 m. A factor of 0.25 makes it four times as long.
  const auto one_vehicle = static_cast<float>(miles_to_meters(link.free_flow_speed) /
                                              (link.maximum_flow_rate * scenario_.traffic_scale_factor) / lanes);
  // The key travels with its length, so that the warning can name what stretched the links. On a
  // tie the earlier entry wins.
  const auto [least, key] = std::max({std::pair{scenario_.minimum_link_length_meters, "minimum_link_length_meters"},
                                      {one_interval, "simulation_interval_length_in_second"},
                                      {one_vehicle, "traffic_scale_factor"}},
                                     [](const auto& a, const auto& b) { return a.first < b.first; });
  link.length = std::max(length, least);
  // The given length was checked above, but the least length may exceed the limit by itself.
  if (link.length > longest_link)
    THROW_FATAL_ERROR(row.at("length") << "\"minimum_link_length_meters\", \"simulation_interval_length_in_second\" or "
                                          "\"traffic_scale_factor\" stretches the link to "
                                       << link.length << " m.");
  given_length_ += length;
  link.is_stretched = link.length > length;
  // A link of 50 m that needs 90 m adds 40 to its key. The keys are string literals, so the views
  // in the map stay valid.
  if (link.is_stretched) added_by_key_[key] += link.length - length;
}

void Link_Builder::count_speed(const Link& link) {
  // The maximum covers each link built, even ramps and links that are no roads, which the averages
  // below leave out.
  network_._max_free_flow_speed_mph = std::max(network_._max_free_flow_speed_mph, link.free_flow_speed);
  if (!link.is_road() || is_ramp(link.link_type)) return;
  (is_highway(link.link_type) ? highway_speed_ : arterial_speed_).add(link.free_flow_speed);
}

void Link_Builder::count_active_mode_miles(const Link& link, std::string_view type) {
  if (type == "FREEWAY" || type == "RAMP" || type == "EXPRESSWAY") return;
  const float miles = meters_to_miles(link.length);
  // Limits are multiples of 5, so micromobility gets streets up to 50 mph with at most 3 lanes in
  // this direction, and pedestrians get those up to 25 mph.
  if (link.speed_limit < 54 && link.num_lanes < 4) micromobility_miles_[link.zone] += miles;
  if (link.speed_limit < 30 && type != "MAJOR") pedestrian_miles_[link.zone] += miles;
}

}  // namespace velmora
