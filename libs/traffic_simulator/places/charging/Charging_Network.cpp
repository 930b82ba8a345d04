/*
 * Keeps stations in one list, where a station's position is its number, and files these numbers in
 * spatial indexes that searches go through. Adding a station or drawing an id locks out everyone
 * else, while lookups share the lock.
 */
#include "traffic_simulator/places/charging/Charging_Network.h"

#include <algorithm>
#include <limits>
#include <mutex>
#include <utility>

#include "core/Fatal_Error.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"

namespace velmora {

Charging_Network::Charging_Network() = default;
Charging_Network::~Charging_Network() = default;

EV_Charging_Station& Charging_Network::add(Owned<EV_Charging_Station> station,
                                           const std::vector<Station_Index>& indexes) {
  const std::unique_lock lock(mutex_);
  highest_id_ = std::max(highest_id_, station->_uuid);
  // Has to be read before the station is appended, so that it equals the position the station is
  // about to take.
  station->_internal_id = static_cast<std::int32_t>(_ev_charging_stations_container.size());
  for (const Station_Index index : indexes)
    indexes_[static_cast<std::size_t>(index)].insert(
        {{station->location->_x, station->location->_y}, station->_internal_id});
  return *_ev_charging_stations_container.emplace_back(std::move(station));
}

std::int32_t Charging_Network::new_id() {
  const std::unique_lock lock(mutex_);
  // Checked before the increment, because overflow of a signed integer is undefined.
  if (highest_id_ == std::numeric_limits<std::int32_t>::max())
    THROW_FATAL_ERROR("No id is left for a new charging station: one has the \"ID\" " << highest_id_ << '.');
  // The id counts as taken at once, even if its station is added later, so two threads can't draw
  // the same one.
  return ++highest_id_;
}

std::size_t Charging_Network::size() const {
  const std::shared_lock lock(mutex_);
  return _ev_charging_stations_container.size();
}

std::size_t Charging_Network::size(Station_Index index) const {
  const std::shared_lock lock(mutex_);
  return indexes_[static_cast<std::size_t>(index)].size();
}

EV_Charging_Station& Charging_Network::at(std::size_t internal_id) const {
  const std::shared_lock lock(mutex_);
  // The reference outlives the lock: when the list grows, it moves the owning pointers and not the
  // stations.
  return *_ev_charging_stations_container.at(internal_id);
}

std::vector<EV_Charging_Station*> Charging_Network::nearest(Station_Index index, Point point, std::size_t count) const {
  const std::shared_lock lock(mutex_);
  std::vector<EV_Charging_Station*> stations;
  for (const std::int32_t number : indexes_[static_cast<std::size_t>(index)].nearest(point, count))
    stations.push_back(_ev_charging_stations_container[number].get());
  return stations;
}

void Charging_Network::end_all_visits() const {
  // `size` and `at` each lock and let go, so the mutex is free while a station ends its visits,
  // and stations added meanwhile are reached too.
  for (std::size_t number = 0; number < size(); ++number) at(number).end_all_visits();
}

}  // namespace velmora
