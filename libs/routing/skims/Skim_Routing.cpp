/*
 * Picks the second at which a skim tree departs and grows the trees by road. The event handler
 * calls `_Compute_Tree`, which checks the router's input, searches the network and stores one
 * drive for each destination until they are taken.
 */
#include "routing/skims/Skim_Routing.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "repository/Random_Engine.h"
#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace velmora {
namespace {

// The start of a period still shows the traffic of the one before.
constexpr double skipped_share_of_period = 0.05;

// Seeded by origin, scenario and period start, so the share is the same whichever thread asks, and
// in whatever order. A draw of 0.5 gives 0.5 * 0.95 + 0.05 = 0.525.
double random_share_of_period(const Activity_Location& origin, float start) {
  RNG_Components::Implementations::RandomEngine engine(origin._uuid, the_scenario().skim_seed,
                                                       static_cast<std::uint64_t>(start));
  return engine.get_rand() * (1 - skipped_share_of_period) + skipped_share_of_period;
}

// Takes the first listed road that the tree has, even if a later one is quicker. The search needs
// the entries sorted by `internal_id`; where the road is missing it stops at another link, hence
// the comparison.
std::optional<Skimmed_Drive> drive_to(const Activity_Location& destination, const Road_Tree& tree) {
  for (const Link* road : destination._destination_links()) {
    const auto entry = std::ranges::lower_bound(tree.entries, road->internal_id, {},
                                                [](const auto& reached) { return reached.link->internal_id; });
    if (entry != tree.entries.end() && entry->link == road)
      return Skimmed_Drive{entry->time, entry->monetary_cost, entry->distance};
  }
  return std::nullopt;
}

}  // namespace

float Skim_Router::departure_between(float start, float end) const {
  const Scenario& scenario = the_scenario();
  const double step = static_cast<double>(scenario.simulation_interval_length_in_second) *
                      scenario.num_simulation_intervals_per_assignment_interval;
  const double share = _skim_mode == Vehicle_Type_Keys::SOV ? random_share_of_period(*_origin, start) : 0.5;
  // Rounding down can land before the period, which the maximum prevents. From 1000 to 2000 with a
  // step of 900 and a share of 0.5, 1500 becomes 900 and then 1000.
  return std::max(start, static_cast<float>(std::floor((start + (end - start) * share) / step) * step));
}

void Skim_Router::Compute_Route_Event_Controller(Skim_Router* router, Event_Response&) {
  if (World::Instance().sub_iteration() != sub_iteration::skim_tree)
    THROW_FATAL_ERROR("Should never reach here in routing conditional!");
  if (!World::Instance().is_stopping()) router->_Compute_Tree();
}

Routable_Network& Skim_Router::checked_network() const {
  _Standard_Routing_Input_Sanity_Checks();
  if (!_origin) THROW_FATAL_ERROR("Origin is undefined.");
  return routable_network();
}

}  // namespace velmora

namespace Routing_Components::Implementations {

void Skim_Routing::_Compute_Tree() {
  Routable_Network& network = checked_network();
  const Road_Tree tree = network._compute_static_network_tree(
      {.origins = _origin->_origin_links(), .targets = &locations_._skim_destination_links});
  // Drives that nobody took would shift the new ones. Each destination gets an entry, reached or
  // not, because the reader matches them by position and takes an empty list to mean that no tree
  // has grown.
  drives_.clear();
  drives_.reserve(locations_._skim_origins.size());
  for (const Activity_Location* destination : locations_._skim_origins) drives_.push_back(drive_to(*destination, tree));
}

}  // namespace Routing_Components::Implementations
