/*
 * Makes up a tour for each truck and allocates a vehicle with it. The locations with a freight
 * land use and a way out are gathered once; each truck then draws a start time, and from that list
 * a depot and its stops. A truck has a random generator of its own, so the order of the draws
 * within a tour decides what comes out.
 */
#include "Freight.h"

#include <algorithm>
#include <cstdint>
#include <stdexcept>
#include <vector>

#include "core/Clock.h"
#include "core/Day_Length.h"
#include "freight/Freight_Vehicle.h"
#include "repository/Keyed_Random.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace day {
namespace {

using velmora::Freight_Tour;

// Above the ids of all other vehicles.
constexpr std::int32_t first_id = 2'000'000'000;
constexpr velmora::Vehicle_Characteristics truck = {
    .operating_cost_per_mile = 0.6f, .epa_class = Vehicle_Components::Types::EPA_Vehicle_Class_Keys::TRUCK6};

constexpr int deliveries_a_tour = 4;
constexpr float delivery_seconds = 15 * 60;
constexpr float shift_seconds = 8 * 3600;

std::vector<std::int32_t> places_for_freight() {
  std::vector<std::int32_t> ids;
  for (const Activity_Location* location : the_network()._activity_locations_container)
    if (std::ranges::count(Freight_Components::Types::all_freight_landuses, location->_land_use) > 0 &&
        !location->_origin_links().empty())
      ids.push_back(location->_uuid);
  if (ids.empty()) throw std::runtime_error("No location takes freight.");
  return ids;
}

// It starts in the second quarter of the day, or of a shorter run.
Freight_Tour draw_tour(const std::vector<std::int32_t>& places, velmora::Keyed_Random random) {
  Freight_Tour tour;
  // With a full day, a draw of 0.5 gives 86400 / 4 * 1.5 = 32400 seconds, and the shift then ends
  // at 61200.
  tour.start_time =
      std::min<float>(velmora::End_Time_t().value(), velmora::seconds_per_day) / 4 * (1 + random.get_float());
  tour.end_time = tour.start_time + shift_seconds;

  const std::int32_t depot = places[random() % places.size()];
  std::int32_t here = depot;
  for (int delivery = 0; delivery < deliveries_a_tour; ++delivery) {
    // Each leg starts where the one before ended. The same place may be drawn twice in a row, and
    // so may the depot.
    tour.legs.push_back(
        {.origin = here, .destination = places[random() % places.size()], .stop_duration = delivery_seconds});
    here = tour.legs.back().destination;
  }
  tour.legs.push_back({.origin = here, .destination = depot});
  return tour;
}

}  // namespace

void add_freight_vehicles(int count) {
  if (count == 0) return;
  const std::vector<std::int32_t> places = places_for_freight();
  // The key is the seed and the id, so a truck keeps its tour when the count grows. Ids fit 32
  // bits up to 147,483,647 trucks.
  for (std::int32_t id = first_id; id < first_id + count; ++id)
    velmora::Allocate<Freight_Vehicle>(id, truck, draw_tour(places, velmora::Keyed_Random(the_scenario().seed, id)));
}

}  // namespace day
