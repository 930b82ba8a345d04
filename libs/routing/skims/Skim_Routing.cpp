#include "routing/skims/Skim_Routing.h"

#include <cstdint>

#include "core/Sub_Iterations.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace Routing_Components::Implementations {
namespace {

using Link_Codes = std::unordered_set<int>;
using Network_Skimming_Components::Implementations::Skim_Locations;

// A trip with ride-hailing ends on foot, or by car where an operator offers the last mile.
Link_Codes ride_hailing_destinations(const Network& network, const Skim_Locations& locations) {
  Link_Codes codes = locations._transit_walk_destination_links;
  for (const int code : locations._transit_destination_links) {
    const Link& link = *network.get_link_ptr(Network_Components::Types::Link_ID_Dir::from_code(code));
    if (TNC_Operator_Components::Implementations::_Evaluate_FMLM_Availability(link)) codes.insert(code);
  }
  return codes;
}

}  // namespace

// A run doesn't recompute its skims yet, so nobody would read the tree.
void Skim_Router::Compute_Route_Event_Controller(Skim_Router*, velmora::Event_Response&) {}

void schedule_skim_routers(Network& network) {
  Network_Skimmer* const skimmer = network._skimming_faculty;
  const Skim_Locations& locations = skimmer->_locations;
  const Link_Codes* const with_ride_hailing = network.make<Link_Codes>(ride_hailing_destinations(network, locations));
  const auto destinations = [&](Vehicle_Type_Keys mode) {
    if (mode == Vehicle_Type_Keys::SOV) return &locations._skim_destination_links;
    if (is_drive_from_transit(mode)) return &locations._transit_destination_links;
    return is_tnc_and_transit(mode) ? with_ride_hailing : &locations._transit_walk_destination_links;
  };

  for (const auto& [mode, origin, departure] : skimmer->_Allocate_Skim_Trees()) {
    Skim_Router* const router = mode == Vehicle_Type_Keys::SOV ? static_cast<Skim_Router*>(network.make<Skim_Routing>())
                                                               : network.make<Multimodal_Skim_Routing>();
    router->_skimmer = skimmer;
    router->_origin = origin;
    router->_skim_mode = mode;
    router->_destination_links = destinations(mode);
    router->_departure_time = departure;
    router->Load_Event(&Skim_Router::Compute_Route_Event_Controller,
                       velmora::Revision::raw(velmora::Time_To_Timestep(velmora::Seconds(departure)),
                                              velmora::sub_iteration::skim_tree));
  }
}

}  // namespace Routing_Components::Implementations
