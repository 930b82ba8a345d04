/*
 * Keeps an agency's free e-scooters in two places at once, a spatial index for the nearest search
 * and a list for each zone, and changes both under one lock. `add_escooter` makes a vehicle and
 * parks it, `claim_nearest` takes it out of both, and `park` puts it back wherever its `_location`
 * then points. The agency owns claimed vehicles too, since claiming leaves `_vehicles` alone.
 * Removal works out the index entry and the zone from `_location` again, so that must not change
 * while an e-scooter is free.
 */
#include "micromobility_operations/Micromobility_Agency.h"

#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "micromobility_operations/Micromobility_Vehicle.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace Micromobility_Agency_Components::Implementations {
namespace {

Point_Index::Entry entry_of(const Micromobility_Vehicle& escooter) {
  if (!escooter._location) THROW_FATAL_ERROR("Add code to use links instead of locations");
  return {{escooter._location->_x, escooter._location->_y}, escooter._internal_id};
}

int zone_of(const Activity_Location& location) { return location._zone->_internal_id; }

}  // namespace

Micromobility_Agency::Micromobility_Agency_Implementation() : _escooter_rtree(std::span<const Point_Index::Entry>()) {}

Micromobility_Agency::~Micromobility_Agency_Implementation() = default;

Micromobility_Vehicle& Micromobility_Agency::add_escooter(std::shared_ptr<io::Vehicle> row,
                                                          Activity_Location& location) {
  Network& network = the_network();
  // Both arrays are indexed by zone and need their full size before the next write. Later calls
  // with the same number of zones keep what is there.
  zones_.resize(network._zones_by_index.size());
  network._escooter_service_zones.resize(zones_.size());
  network._escooter_service_zones[zone_of(location)] = true;

  // Taken before the push, so that it equals the position in `_vehicles`: 0 for the first.
  // `claim_nearest` uses the ids from the index as positions, so the vector must not be reordered.
  const auto number = static_cast<std::int32_t>(_vehicles.size());
  _vehicles.push_back(std::make_unique<Micromobility_Vehicle>(*this, number, std::move(row), location));
  park(*_vehicles.back());
  return *_vehicles.back();
}

Micromobility_Vehicle* Micromobility_Agency::claim_nearest(const Activity_Location& origin, double reach) {
  // One hold of the lock covers search and removal, or two threads could find the same e-scooter
  // and both take it.
  const ScopedLock guard(_lock);
  const Point place = origin.position();
  const std::vector<std::int32_t> nearest = _escooter_rtree.nearest(place, 1);
  if (nearest.empty()) return nullptr;
  Micromobility_Vehicle& escooter = *_vehicles[nearest.front()];
  // The search itself has no limit. With a reach of 500, an e-scooter at 499 is taken and one at
  // exactly 500 refused; it then stays free, as nothing has been removed yet.
  if (distance(place, entry_of(escooter).point) >= reach) return nullptr;
  _remove_escooter_from_rtree(escooter);
  _remove_from_current_structure(escooter, zone_of(*escooter._location));
  // Counted where the traveller is: one in zone 3 who takes an e-scooter from zone 4 shortens the
  // list of 4 but raises the pickups of 3.
  ++zones_[zone_of(origin)].pickups;
  return &escooter;
}

void Micromobility_Agency::park(Micromobility_Vehicle& escooter) {
  const ScopedLock guard(_lock);
  // This comes first because `entry_of` stops on a missing `_location`, which the next line
  // dereferences.
  _insert_escooter_into_rtree(escooter);
  _add_to_current_structure(escooter, zone_of(*escooter._location));
}

void Micromobility_Agency::_insert_escooter_into_rtree(const Micromobility_Vehicle& escooter) {
  _escooter_rtree.insert(entry_of(escooter));
}

void Micromobility_Agency::_remove_escooter_from_rtree(const Micromobility_Vehicle& escooter) {
  _escooter_rtree.remove(entry_of(escooter));
}

void Micromobility_Agency::_add_to_current_structure(Micromobility_Vehicle& escooter, int zone) {
  zones_[zone].vehicles.push_back(&escooter);
  Log::infoStream() << "MM: " << escooter._internal_id << ", added to zone: " << zone;
}

void Micromobility_Agency::_remove_from_current_structure(const Micromobility_Vehicle& escooter, int zone) {
  if (std::erase(zones_[zone].vehicles, &escooter) == 0)
    THROW_FATAL_ERROR(
        " Vehicle not found in zone structure? Not using current structure well in Micromobility_Agency.");
  Log::infoStream() << "MM: " << escooter._internal_id << ", removed from zone: " << zone;
}

}  // namespace Micromobility_Agency_Components::Implementations
