#pragma once

#include <algorithm>
#include <vector>

#include "loaded_city/Loaded_City.h"
#include "routing/Routable_Network.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace city {

// A loaded city, with its links by code and its first routable network at hand.
class Roads : public Loaded_City {
 public:
  using Loaded_City::Loaded_City;

  Routable_Network& routable() const { return *network()._routable_networks.front(); }
  Link* link(int code) const { return network().get_link_ptr(Network_Components::Types::Link_ID_Dir::from_code(code)); }

  std::vector<Link*> links(const std::vector<int>& codes) const {
    std::vector<Link*> found;
    for (const int code : codes) found.push_back(link(code));
    return found;
  }

  // Sets the penalty of the turn from one link into another, which have to meet.
  void set_turn_penalty(int from, int to, float penalty) const {
    const Link& inbound = *link(from);
    const auto turns = inbound.outbound_turn_movements;
    const auto turn = std::ranges::find(turns, Network::find_turn_movement(inbound, *link(to)));
    routable()._update_edge_turn_cost(inbound, inbound.travel_time, turn - turns.begin(), penalty, {});
  }
};

inline std::vector<int> codes_of(const velmora::Road_Path& path) {
  std::vector<int> codes;
  for (const velmora::Path_Step& step : path.steps) codes.push_back(step.link->uuid);
  return codes;
}

}  // namespace city
