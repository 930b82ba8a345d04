#include "traffic_simulator/Road_Parts.h"

#include <algorithm>
#include <numeric>

#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace velmora {

Road_Parts::Road_Parts(const Network& network, bool (*is_missing)(const Link& road))
    : parts_(network._links_container.size()) {
  std::iota(parts_.begin(), parts_.end(), 0);
  for (const Turn_Movement* turn : network._turn_movements_container)
    if (!is_missing(*turn->inbound_link) && !is_missing(*turn->outbound_link))
      parts_[find_part(turn->inbound_link->internal_id)] = find_part(turn->outbound_link->internal_id);
  for (int& part : parts_) part = find_part(part);

  std::vector<int> locations(parts_.size());
  for (const Activity_Location* location : network._activity_locations_container)
    if (!location->_origin_links().empty()) ++locations[parts_[location->_origin_links().front()->internal_id]];
  main_part_ = static_cast<int>(std::ranges::max_element(locations) - locations.begin());
}

bool Road_Parts::main_part_has(const Activity_Location& location) const {
  return std::ranges::any_of(location._origin_links(),
                             [this](const Link* road) { return parts_[road->internal_id] == main_part_; });
}

// A part is named after the one link in it that names itself. Each look halves the way there.
int Road_Parts::find_part(int link) {
  while (parts_[link] != link) link = parts_[link] = parts_[parts_[link]];
  return link;
}

}  // namespace velmora
