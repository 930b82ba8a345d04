#include "traffic_simulator/Road_Parts.h"

#include <algorithm>
#include <cstddef>
#include <span>
#include <utility>

#include "core/Grouped.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"

namespace velmora {
namespace {

// By link, those to which a car can go on.
using Ways = Grouped<std::int32_t>;

Ways ways_onward(const Network& network, bool (*is_missing)(const Link& road)) {
  std::vector<std::pair<std::int32_t, std::int32_t>> ways;
  ways.reserve(network._turn_movements_container.size() + 2 * network._activity_locations_container.size());
  const auto add = [&ways](const Link& from, const Link& to) { ways.emplace_back(from.internal_id, to.internal_id); };
  for (const Turn_Movement* turn : network._turn_movements_container)
    if (!is_missing(*turn->inbound_link) && !is_missing(*turn->outbound_link))
      add(*turn->inbound_link, *turn->outbound_link);
  const auto join = [&](std::span<Link* const> roads) {
    const Link* last = nullptr;
    for (const Link* road : roads) {
      if (is_missing(*road)) continue;
      if (last) {
        add(*last, *road);
        add(*road, *last);
      }
      last = road;
    }
  };
  for (const Activity_Location* location : network._activity_locations_container) join(location->_origin_links());
  for (const Parking* facility : network._parking_container) join(facility->_links);
  return Ways::sorted_from(
      network._links_container.size(), ways, [](const auto& way) { return way.first; },
      [](const auto& way) { return way.second; });
}

// Tarjan's search for strongly connected components. It follows all ways, depth first. A link from which no way leads
// back to one found earlier completes a part: itself and the links found since.
class Part_Search {
 public:
  explicit Part_Search(const Ways& ways)
      : parts(ways.size(), none), ways_(ways), number_(ways.size()), earliest_(ways.size()) {
    for (std::size_t link = 0; link < ways.size(); ++link)
      if (number_[link] == 0) follow_from(static_cast<std::int32_t>(link));
  }

  std::vector<std::int32_t> parts;    // by link
  std::vector<std::ptrdiff_t> sizes;  // by part

 private:
  static constexpr std::int32_t none = -1;

  struct Step {
    std::int32_t link;
    std::size_t ways_taken = 0;
  };

  void follow_from(std::int32_t start) {
    for (enter(start); !path_.empty();) {
      const std::int32_t link = path_.back().link;
      const std::span<const std::int32_t> onward = ways_.group(link);
      if (path_.back().ways_taken == onward.size()) {
        leave(link);
        continue;
      }
      const std::int32_t next = onward[path_.back().ways_taken++];
      if (number_[next] == 0)
        enter(next);
      else if (parts[next] == none)
        earliest_[link] = std::min(earliest_[link], number_[next]);
    }
  }

  void enter(std::int32_t link) {
    number_[link] = earliest_[link] = ++count_;
    found_.push_back(link);
    path_.push_back({link});
  }

  void leave(std::int32_t link) {
    path_.pop_back();
    if (!path_.empty()) earliest_[path_.back().link] = std::min(earliest_[path_.back().link], earliest_[link]);
    if (earliest_[link] < number_[link]) return;
    const std::size_t found_before = found_.size();
    do {
      parts[found_.back()] = static_cast<std::int32_t>(sizes.size());
      found_.pop_back();
    } while (parts[link] == none);
    sizes.push_back(static_cast<std::ptrdiff_t>(found_before - found_.size()));
  }

  const Ways& ways_;
  std::int32_t count_ = 0;
  std::vector<std::int32_t> number_;    // in the order in which links are found, from 1
  std::vector<std::int32_t> earliest_;  // the lowest number of a link, not yet in a part, to which this one leads
  std::vector<std::int32_t> found_;     // those that aren't in a part yet
  std::vector<Step> path_;
};

}  // namespace

Road_Parts::Road_Parts(const Network& network, bool (*is_missing)(const Link& road)) {
  Part_Search search(ways_onward(network, is_missing));
  parts_ = std::move(search.parts);
  largest_ = static_cast<std::int32_t>(std::ranges::max_element(search.sizes) - search.sizes.begin());
}

bool Road_Parts::largest_has(const Activity_Location& location) const {
  return std::ranges::any_of(location._origin_links(), [this](const Link* road) { return part_of(*road) == largest_; });
}

bool Road_Parts::is_cut_off(const Link& from, const Link& to) const {
  return part_of(from) != largest_ && part_of(from) < part_of(to);
}

std::int32_t Road_Parts::part_of(const Link& road) const { return parts_[road.internal_id]; }

}  // namespace velmora
