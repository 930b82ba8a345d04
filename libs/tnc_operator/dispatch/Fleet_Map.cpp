#include "tnc_operator/dispatch/Fleet_Map.h"

#include <utility>

#include "traffic_simulator/places/Zone.h"

namespace TNC_Operator_Components::Implementations {
namespace {

using velmora::ScopedLock;

// The cars that are offered of each kind, the zones that are searched at first, and the factor by which a search
// widens.
constexpr std::size_t few = 4;
constexpr std::size_t zone_and_neighbours = 5;

}  // namespace

Fleet_Map::Fleet_Map(Idle_Structure structure, std::span<Zone* const> zones)
    : structure_(structure), _current_by_zone(zones.size()), _idle_by_zone(zones.size()) {
  for (const Zone* zone : zones) centroids_.insert({{zone->_x, zone->_y}, zone->_internal_id});
  for (const Zone* zone : zones)
    nearest_zones_.push_back(centroids_.nearest({zone->_x, zone->_y}, zone_and_neighbours));
}

void Fleet_Map::_insert_tnc_into_current_structure(Car car, Types::Place place) {
  const int zone = place.zone_index();
  const ScopedLock guard(_lock);
  Entry& entry = car == std::ssize(entries_) ? entries_.emplace_back() : entries_.at(car);
  entry.point = place.point();
  if (zone < 0 || zone == entry.zone) return;
  if (entry.zone >= 0) std::erase(_current_by_zone[entry.zone], car);
  entry.zone = zone;
  _current_by_zone[zone].push_back(car);
}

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

std::vector<Fleet_Map::Car> Fleet_Map::idle_near(Types::Point point, const Test& test) const {
  if (idle_count_ == 0) return {};
  const bool by_place = structure_ == Idle_Structure::rtree;
  const By_Zone& lists = structure_ == Idle_Structure::by_zone ? _idle_by_zone : _current_by_zone;
  for (std::size_t count = few;; count *= few) {
    std::vector<Car> cars =
        by_place ? _idle_rtree.nearest(point, count) : cars_in(lists, centroids_.nearest(point, count));
    std::erase_if(cars, [&](Car car) { return !entries_[car].is_idle || !test(car); });
    if (!cars.empty() || count >= (by_place ? idle_count_ : lists.size())) return cars;
  }
}

std::vector<Fleet_Map::Car> Fleet_Map::busy_near(Types::Point point, int zone, const Test& test) const {
  std::vector<Car> busy = cars_in(_current_by_zone, nearest_zones_[zone]);
  std::erase_if(busy, [&](Car car) { return entries_[car].is_idle; });
  std::ranges::sort(busy, {},
                    [&](Car car) { return std::pair(Types::squared_distance(point, entries_[car].point), car); });

  std::vector<Car> cars;
  for (auto car = busy.begin(); car != busy.end() && cars.size() < few; ++car)
    if (test(*car)) cars.push_back(*car);
  return cars;
}

std::vector<Fleet_Map::Car> Fleet_Map::cars_in(const By_Zone& cars, std::span<const std::int32_t> zones) {
  std::vector<Car> found;
  for (const int zone : zones) found.insert(found.end(), cars[zone].begin(), cars[zone].end());
  return found;
}

}  // namespace TNC_Operator_Components::Implementations
