/*
 * Finds the activity location or the parking facilities nearest to a point. The first search of
 * each kind builds its indexes from the network's containers, and later searches share them. An
 * index returns internal ids, which serve as subscripts into those containers, so ids and
 * positions must agree. Places added after the first search aren't found, because nothing here
 * rebuilds an index.
 */
#include "traffic_simulator/places/Place_Search.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"

using namespace Network_Components::Implementations;
using Parking_Components::Types::PARKING_TYPE;
using namespace velmora;

namespace {

[[noreturn]] void fail_without_position() { THROW_FATAL_ERROR("Vehicle does not have position information."); }

void index_locations(const std::vector<Activity_Location*>& locations, Place_Indexes& indexes) {
  std::vector<Point_Index::Entry> entries;
  entries.reserve(locations.size());
  for (const Activity_Location* location : locations) entries.push_back({location->position(), location->_internal_id});
  indexes.locations.emplace(entries);
}

// Fills one index with all facilities and one for each type that occurs. A type without facilities
// gets no index, which the search has to allow for.
void index_parking(const std::vector<Parking*>& facilities, Place_Indexes& indexes) {
  std::vector<Point_Index::Entry> all;
  std::map<PARKING_TYPE, std::vector<Point_Index::Entry>> by_type;
  for (const Parking* parking : facilities) {
    all.push_back({parking->position(), parking->_internal_id});
    by_type[parking->_parking_type].push_back(all.back());
  }
  indexes.parking.emplace(all);
  for (const auto& [type, entries] : by_type) indexes.parking_by_type.emplace(type, Point_Index(entries));
}

}  // namespace

// Both coordinates are logged before the fatal error, whose text doesn't contain them.
Point Network_Components::Implementations::cartesian_from_x(const XYZone* position) {
  if (std::isfinite(position->x) && std::isfinite(position->y)) return {position->x, position->y};
  Log::errorStream() << "x position: " << position->x << ", y position: " << position->y;
  THROW_FATAL_ERROR("All objects here should have geo-location information to obtain cartesian_from_x");
}

Activity_Location* Network::get_nearest_location(const XYZone* position) const {
  const Point point = cartesian_from_x(position);
  // Threads that arrive while the index is being built wait here until it is complete. The same
  // holds for the parking indexes.
  std::call_once(place_indexes_.locations_built,
                 [&] { index_locations(_activity_locations_container, place_indexes_); });
  const std::vector<std::int32_t> nearest = place_indexes_.locations->nearest(point, 1);
  return nearest.empty() ? nullptr : _activity_locations_container[nearest.front()];
}

void Network::find_nearest_parking(const Activity_Location* origin, PARKING_TYPE type, std::vector<Parking*>& out,
                                   std::vector<float>& distances, int k, bool type_only) const {
  if (!origin) fail_without_position();
  find_nearest_parking_to_xy(origin->_x, origin->_y, type, out, distances, k, type_only);
}

// A link is represented by the intersection at its upstream end.
void Network::find_nearest_parking(const Link* origin, PARKING_TYPE type, std::vector<Parking*>& out,
                                   std::vector<float>& distances, int k, bool type_only) const {
  if (!origin) fail_without_position();
  const Intersection& start = *origin->upstream_intersection;
  find_nearest_parking_to_xy(start.x, start.y, type, out, distances, k, type_only);
}

// Appends facilities and their distances in matching order. `out` should be empty on entry,
// because the fallback to all types depends on it. Room is checked only after the k nearest are
// chosen, so with k = 5 and two of them full, three are returned.
void Network::find_nearest_parking_to_xy(float x, float y, PARKING_TYPE type, std::vector<Parking*>& out,
                                         std::vector<float>& distances, int k, bool type_only) const {
  constexpr float nowhere = std::numeric_limits<float>::max();
  // The negated comparison turns away NaN and infinity as well as the largest float.
  if (!(std::abs(x) < nowhere && std::abs(y) < nowhere)) fail_without_position();
  std::call_once(place_indexes_.parking_built, [&] { index_parking(_parking_container, place_indexes_); });

  const auto add_those_with_room = [&](const Point_Index& index) {
    // A negative k would become a huge count when converted to an unsigned size, so it is raised
    // to 0 and finds nothing.
    for (const std::int32_t number : index.nearest({x, y}, std::max(k, 0))) {
      Parking* const parking = _parking_container[number];
      if (!parking->has_room()) continue;
      out.push_back(parking);
      distances.push_back(static_cast<float>(distance({x, y}, parking->position())));
    }
  };
  if (const auto of_type = place_indexes_.parking_by_type.find(type); of_type != place_indexes_.parking_by_type.end())
    add_those_with_room(of_type->second);
  // Reached with an empty list when the type has no facilities or its k nearest lack room. This
  // search also looks at just k facilities, and full ones of the wanted type can be among them.
  if (out.empty() && !type_only) add_those_with_room(*place_indexes_.parking);
}
