#include "city/Vehicle_Trips.h"

#include "database_schema/Rows.h"
#include "database_schema/demand/Trips.h"
#include "repository/Keyed_Random.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace city {
namespace {

constexpr double hour = 3600;
constexpr int all_day_trips_a_node = 60;
constexpr int peak_trips_a_node = 70;

// A location in the square around the city's middle that has this share of its side.
int location_within(const Grid& grid, double share, velmora::Keyed_Random& random) {
  const auto coordinate = [&] {
    const auto node = static_cast<int>(grid.size * (0.5 + share * (random.get_rand() - 0.5)));
    return node - node % grid.location_spacing;
  };
  const int x = coordinate();
  return grid.location(x, coordinate());
}

void store_trips(odb::database& database, const Grid& grid) {
  velmora::Keyed_Random random(1);
  const auto store = [&](double start, double destination_share, Vehicle_Type_Keys mode) {
    io::Trip trip = {.start = start,
                     .origin = location_within(grid, 1, random),
                     .destination = location_within(grid, destination_share, random),
                     .mode = static_cast<int>(mode),
                     .type = static_cast<int>(Trip_Types::EXTERNAL)};
    io::insert_row(database, trip);
  };
  // The sum of two draws rises to a peak and falls again.
  const auto around = [&](double peak, double reach) {
    const double first = random.get_rand();
    return (peak + reach * (first - random.get_rand())) * hour;
  };
  const int nodes = grid.size * grid.size;
  for (int i = 0; i < all_day_trips_a_node * nodes; ++i)
    store(around(14, 9), 1, i % 20 == 0 ? Vehicle_Type_Keys::MD_TRUCK : Vehicle_Type_Keys::SOV);
  for (int i = 0; i < peak_trips_a_node * nodes; ++i) store(around(8, 0.6), 0.3, Vehicle_Type_Keys::SOV);
}

}  // namespace

void add_vehicle_trips(City& city) {
  city.demand.push_back([grid = city.grid](odb::database& database) { store_trips(database, grid); });
}

}  // namespace city
