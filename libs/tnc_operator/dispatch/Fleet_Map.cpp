/*
 * Keeps track of where the cars of a fleet are and which are idle, and offers the nearest few that
 * pass a caller's test. Every car has an entry with its point, zone and idle flag, and is listed
 * under its zone; idle cars may also be kept in lists by zone or in an R-tree, as the chosen
 * structure says. Changes to these are made under one lock. Searches start close by and, for idle
 * cars, widen until one is found or all have been considered.
 */
#include "tnc_operator/dispatch/Fleet_Map.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

constexpr std::size_t few = 3;       // the most idle cars, and the most others, that are offered for a request
constexpr std::size_t widening = 4;  // a search that has found no car looks at so many times as much
constexpr std::size_t zone_and_neighbours = 5;

}  // namespace

Fleet_Map::Fleet_Map(Idle_Structure structure, std::span<Zone* const> zones)
    : structure_(structure), _current_by_zone(zones.size()), _idle_by_zone(zones.size()) {
  for (const Zone* zone : zones) centroids_.insert({{zone->_x, zone->_y}, zone->_internal_id});
  // A second loop, since the neighbours can only be found once all centroids are in the tree.
  for (const Zone* zone : zones)
    nearest_zones_.push_back(centroids_.nearest({zone->_x, zone->_y}, zone_and_neighbours));
}

// New cars have to come in the order of their index, each one next after the last entry.
void Fleet_Map::_insert_tnc_into_current_structure(Car car, Place place) {
  const int zone = place.zone_index();
  const ScopedLock guard(_lock);
  Entry& entry = car == std::ssize(entries_) ? entries_.emplace_back() : entries_.at(car);
  entry.point = place.point();
  // Without a valid zone the car stays listed under its last one, but with its new point.
  if (zone < 0 || zone == entry.zone) return;
  if (entry.zone >= 0) std::erase(_current_by_zone[entry.zone], car);
  entry.zone = zone;
  _current_by_zone[zone].push_back(car);
}

// The car needs an entry already. Marking it idle twice changes nothing, so that it is listed and
// counted once.
void Fleet_Map::_insert_tnc_into_idle_structure(Car car) {
  const ScopedLock guard(_lock);
  Entry& entry = entries_.at(car);
  if (std::exchange(entry.is_idle, true)) return;
  ++idle_count_;
  if (structure_ == Idle_Structure::by_zone) _idle_by_zone[entry.zone].push_back(car);
  if (structure_ == Idle_Structure::rtree) _idle_rtree.insert({entry.point, car});
}

void Fleet_Map::_remove_tnc_from_idle_structure(Car car) {
  const ScopedLock guard(_lock);
  Entry& entry = entries_.at(car);
  if (!std::exchange(entry.is_idle, false)) return;
  --idle_count_;
  if (structure_ == Idle_Structure::by_zone) std::erase(_idle_by_zone[entry.zone], car);
  if (structure_ == Idle_Structure::rtree) _idle_rtree.remove({entry.point, car});
}

std::vector<Fleet_Map::Car> Fleet_Map::idle_near(Point point, int zone, const Test& test) const {
  if (idle_count_ == 0) return {};
  if (structure_ == Idle_Structure::rtree) return idle_in_rtree(point, test);
  // Without a structure for idle cars, the lists of all cars serve, and nearest_few picks out the
  // idle ones.
  const By_Zone& lists = structure_ == Idle_Structure::by_zone ? _idle_by_zone : _current_by_zone;
  std::vector<Car> cars = nearest_few(lists, nearest_zones_[zone], /*idle=*/true, point, test);
  // With 50 zones, the search goes from 5 to 20 and then to 80, which covers them all, and ends.
  for (std::size_t zones = zone_and_neighbours; cars.empty() && zones < lists.size();) {
    zones *= widening;
    cars = nearest_few(lists, centroids_.nearest(point, zones), /*idle=*/true, point, test);
  }
  return cars;
}

// Doesn't widen: if nothing suits in the zone and its neighbours, the result is empty.
std::vector<Fleet_Map::Car> Fleet_Map::busy_near(Point point, int zone, const Test& test) const {
  return nearest_few(_current_by_zone, nearest_zones_[zone], /*idle=*/false, point, test);
}

std::vector<Fleet_Map::Car> Fleet_Map::idle_in_rtree(Point point, const Test& test) const {
  // Asks for 3, 12, 48 and so on, starting afresh each time, and gives up once the count covers
  // all idle cars. The result can hold more than three.
  for (std::size_t count = few;; count *= widening) {
    std::vector<Car> cars = _idle_rtree.nearest(point, count);
    std::erase_if(cars, std::not_fn(test));
    if (!cars.empty() || count >= idle_count_) return cars;
  }
}

// Tests the nearest cars first, and stops when a few have passed: a test is slow, as it reads the car and its requests.
std::vector<Fleet_Map::Car> Fleet_Map::nearest_few(const By_Zone& lists, std::span<const std::int32_t> zones, bool idle,
                                                   Point point, const Test& test) const {
  std::vector<std::pair<float, Car>> heap;
  heap.reserve(std::transform_reduce(zones.begin(), zones.end(), std::size_t{0}, std::plus(),
                                     [&](int zone) { return lists[zone].size(); }));
  for (const int zone : zones)
    for (const Car car : lists[zone])
      if (entries_[car].is_idle == idle) heap.emplace_back(squared_distance(point, entries_[car].point), car);
  // With std::greater the nearest car is in front. Building the heap is cheaper than sorting, as
  // often just a few cars are taken out.
  std::ranges::make_heap(heap, std::greater());

  std::vector<Car> cars;
  cars.reserve(few);
  for (; !heap.empty() && cars.size() < few; heap.pop_back()) {
    // Moves the nearest car to the back, where it is tested and then dropped by the loop's
    // pop_back.
    std::ranges::pop_heap(heap, std::greater());
    if (test(heap.back().second)) cars.push_back(heap.back().second);
  }
  return cars;
}

}  // namespace velmora
