/*
 * Makes up a delay for each turn and time of day from the place and direction of the link that the
 * turn leaves. The constructor reduces each link to a morning and an evening share, and `delay`
 * blends these over the day. `publish` and `write` both take their values from `delay`, one for a
 * single moment and the other for the whole day. The shares are found by `internal_id`, so the
 * links must stand in the container in that order. `write` also changes the scenario of the city,
 * so it has to come before that city is loaded.
 */
#include "Rush_Hours.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <fstream>

#include "repository/HDF5_Read_Write.h"
#include "routing/Routable_Network.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace {

// That makes 288 steps.
constexpr int seconds_a_step = 300, steps = 24 * 3600 / seconds_a_step;

// How near a time is to a peak: 1 at its height, and next to nothing three widths away.
float nearness(float clock, float height, float width) {
  // A bell curve: one width away it gives 0.37, three widths away 0.0001. It doesn't wrap round at
  // midnight.
  const float distance = (clock - height) / width;
  return std::exp(-distance * distance);
}

// A random factor from 0.85 to 1.15, always the same for the same turn and step.
float noise(std::uint32_t turn, std::uint32_t step) {
  // The products wrap at 32 bits, which is well defined for unsigned numbers. The upper 24 bits
  // fit a float exactly and become a share from 0 to 1; a share of 0.5 gives the factor 1.
  const std::uint32_t mixed = (turn * 2654435761u ^ step * 2246822519u) * 3266489917u;
  return 0.85f + 0.3f * static_cast<float>(mixed >> 8) / (1 << 24);
}

}  // namespace

Rush_Hours::Rush_Hours(const Network& network) : network_(network) {
  float width = 0, height = 0;
  for (const Link* link : network._links_container) {
    width = std::max<float>(width, link->downstream_intersection->x);
    height = std::max<float>(height, link->downstream_intersection->y);
  }
  for (const Link* link : network._links_container) {
    const auto &from = *link->upstream_intersection, &to = *link->downstream_intersection;
    // Maps the coordinates to -1 to 1 with the centre at 0: a quarter of the width becomes -0.5.
    const auto x = static_cast<float>(2 * to.x / width - 1), y = static_cast<float>(2 * to.y / height - 1);
    const auto east = static_cast<float>(to.x - from.x), north = static_cast<float>(to.y - from.y);
    const float radius = std::hypot(x, y) + 1e-3f;
    // The cosine between the link and the way to the centre: near 1 straight in, -1 straight out,
    // 0 across. The small terms prevent a division by zero at the centre and for links without
    // length.
    const float inward = -(x * east + y * north) / (radius * std::hypot(east, north) + 1e-3f);
    const float busy = std::exp(-radius * radius) * (1 + 0.4f * std::sin(23 * x) * std::cos(19 * y));
    // A link straight in gets 1.1 times `busy` in the morning and 0.3 times in the evening; one
    // straight out gets the reverse.
    peaks_.push_back({busy * (0.7f + 0.4f * inward), busy * (0.7f - 0.4f * inward)});
  }
}

float Rush_Hours::delay(const Turn_Movement& turn, float clock) const {
  const auto& [morning, evening] = peaks_[turn.inbound_link->internal_id];
  // With shares of 1.1 and 0.3, 8:15 gives 0.05 + 1.1 + about 0.01 from the midday term, or 1.16
  // times the free-flow time before noise.
  const float share = 0.05f + morning * nearness(clock, 8.25f * 3600, 4500) +
                      evening * nearness(clock, 17.25f * 3600, 5400) +
                      0.25f * std::min(morning, evening) * nearness(clock, 13 * 3600.0f, 12000);
  return turn.inbound_link->link_fftt * share *
         noise(turn.internal_id, static_cast<std::uint32_t>(clock) / seconds_a_step);
}

void Rush_Hours::publish(float clock) const {
  for (const Link* link : network_._links_container) {
    // Numbers the turns of each link from 0, in the order of its outbound turns.
    std::uint32_t index = 0;
    for (const Turn_Movement* turn : link->outbound_turn_movements)
      network_._routable_networks.front()->_update_edge_turn_cost(*link, link->travel_time, index++,
                                                                  delay(*turn, clock), {});
  }
}

void Rush_Hours::write(city::City& city, const std::filesystem::path& folder) const {
  using File = velmora::HDF5_Read_Write;
  velmora::h5::File file(folder / "earlier.h5", velmora::h5::File::truncate);
  const auto write_group = [&](const char* group, const char* ids_name, const std::vector<int>& ids) {
    File::Create_Array(file, group, ids_name, ids, ids.size(), 0);
    for (const auto& [name, value] : {std::pair{"num_records", static_cast<int>(ids.size())},
                                      {"num_timesteps", steps},
                                      {"timestep", seconds_a_step},
                                      {"start_time", 0}})
      File::Write_Attribute(file, group, name, value);
  };
  std::vector<int> links, turns;
  for (const Link* link : network_._links_container) links.push_back(link->uuid);
  for (const Turn_Movement* turn : network_._turn_movements_container) turns.push_back(turn->dbid);
  write_group("link_moe", "link_uids", links);
  write_group("turn_moe", "turn_uids", turns);
  File::Create_Matrix(file, "link_moe", "link_travel_time", std::vector<float>(links.size()), 1, links.size(), 0);

  std::vector<float> row(turns.size());
  for (int step = 0; step < steps; ++step) {
    // Goes through the same container as `turns` above, so each column belongs to the id at the
    // same place. Step 99 holds the delays of 8:15.
    std::ranges::transform(network_._turn_movements_container, row.begin(), [&](const Turn_Movement* turn) {
      return delay(*turn, static_cast<float>(step * seconds_a_step));
    });
    File::Write_Matrix(file, "turn_moe", "turn_penalty_by_entry", row, step, steps, row.size(), 0);
  }
  std::ofstream{folder / "earlier.sqlite"};  // an empty file is an empty database
  city.scenario["time_dependent_routing"] = "true";
  // The path brings its own quotation marks, whereas `true` above has none: the values are put
  // down as JSON text.
  city.scenario["input_result_database_name"] = '"' + (folder / "earlier.sqlite").string() + '"';
}
