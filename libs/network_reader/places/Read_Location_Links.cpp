/*
 * Ties activity locations to the roads near them, in both directions and nearest first.
 * read_pairings turns a table row into one pairing per existing road direction; for_each_group
 * then deals the pairings out by location, where repeats are dropped, and the remaining ones by
 * link. The pairings hold positions, not pointers, so the locations and links must already be in
 * the network, each at the position its internal id gives.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <span>
#include <tuple>
#include <utility>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/Grouped.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Locations.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

using namespace velmora;

namespace {

// One direction of a road near a location.
struct Pairing {
  // Minus infinity stands for NULL. NaN must not get in here, since it would break the ordering
  // that the sort needs.
  double distance;
  int location;  // positions in the network's lists
  int link;
  int location_id;
  int link_code;
};

// Calls `visit` with the pairings of each location, or each link, nearest first and then by `tie`.
template <class Visit>
void for_each_group(const std::vector<Pairing>& pairings, std::size_t groups, int Pairing::*group, int Pairing::*tie,
                    Visit visit) {
  auto dealt = Grouped<Pairing>::sorted_from(groups, pairings, std::mem_fn(group), std::identity());
  for (std::uint32_t i = 0; i < groups; ++i) {
    const std::span members = dealt.group(i);
    // Equal distances fall back on the id, so the order of the rows doesn't matter: ids 9 and 2 at
    // distance 5 and id 7 at 3 come out as 7, 2, 9.
    std::ranges::sort(members, {}, [&](const Pairing& pairing) { return std::tuple(pairing.distance, pairing.*tie); });
    if (!members.empty()) visit(i, members);
  }
}

std::vector<Pairing> read_pairings(const io::Database& db, const Network& network) {
  std::vector<Pairing> pairings;
  LogarithmicCountingLogger progress(100000, 0);
  io::for_each_row<io::Location_Links>(db, "Location_Links", [&](const io::Location_Links& row) {
    const Table_Row place = {"Location_Links", row.location};
    const Activity_Location& location = place.location(network, row.location);
    const std::array directions = {network.get_link_ptr({row.link, 0}, true),
                                   network.get_link_ptr({row.link, 1}, true)};
    // One direction is enough. A link that exists but isn't a road passes this check and then
    // gives no pairing.
    if (!directions[0] && !directions[1])
      THROW_FATAL_ERROR(
          place.at("link") << "Neither direction of link " << row.link << " exist for location " << row.location
                           << " (directions without lanes, and ways that aren't for cars, are passed over)");

    // NULL comes first, as it does in the database's own order.
    const double distance = std::isnan(row.distance) ? -std::numeric_limits<double>::infinity() : row.distance;
    for (const Link* link : directions)
      if (link && link->is_road())
        pairings.push_back({distance, location._internal_id, link->internal_id, row.location, link->uuid});
    progress.increment();
  });
  return pairings;
}

}  // namespace

void Network_DB_Reader::_read_location_links(Database& db) {
  const std::vector<Activity_Location*>& locations = _network_reference->_activity_locations_container;
  const std::vector<Link*>& links = _network_reference->_links_container;
  const std::vector<Pairing> listed = read_pairings(db, *_network_reference);

  // A link that is listed twice for a location counts at its shorter distance.
  std::vector<Pairing> distinct;
  distinct.reserve(listed.size());
  // Locations are visited one after another, so one mark per link is enough. If location 4 lists
  // link 7 at 12 and at 30, the first sets the mark to 4 and is kept, the second finds 4 there and
  // is skipped. The initial -1 matches no location.
  std::vector<int> last_location_of_link(links.size(), -1);
  for_each_group(listed, locations.size(), &Pairing::location, &Pairing::link_code, [&](std::size_t i, auto group) {
    locations[i]->_drive_links.reserve(group.size());
    for (const Pairing& pairing : group) {
      if (std::exchange(last_location_of_link[pairing.link], pairing.location) == pairing.location) continue;
      locations[i]->_drive_links.push_back(links[pairing.link]);
      distinct.push_back(pairing);
    }
  });

  for_each_group(distinct, links.size(), &Pairing::link, &Pairing::location_id, [&](std::size_t i, auto group) {
    std::vector<Activity_Location*>& served = links[i]->activity_locations;
    // The list is extended, not replaced, so what it already holds stays in front.
    served.reserve(served.size() + group.size());
    for (const Pairing& pairing : group) served.push_back(locations[pairing.location]);
  });
}
