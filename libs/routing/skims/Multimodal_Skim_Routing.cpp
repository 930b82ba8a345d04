#include "routing/skims/Multimodal_Skim_Routing.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "core/Clock.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "routing/skims/Transit_Skim_Search.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Skim_Table.h"
#include "transit_agencies_operations/Transit_Pattern.h"

namespace velmora {
namespace {
using Mode = Vehicle_Type_Keys;

// A link that two locations share comes twice.
std::vector<const Link*> origin_links(const Zone& zone, Mode mode) {
  std::vector<const Link*> roads, walkways;
  for (const Activity_Location* location : zone._activity_locations) {
    if (!is_valid_for_skims(location)) continue;
    for (const Link* road : location->_origin_links())
      if (is_drive_to_transit(mode) || (is_tnc_and_transit(mode) && _Evaluate_FMLM_Availability(*road)))
        roads.push_back(road);
    if (!is_drive_to_transit(mode)) std::ranges::copy(location->_origin_walk_links(), std::back_inserter(walkways));
  }
  roads.insert(roads.end(), walkways.begin(), walkways.end());
  return roads;
}

// In a skim, people walk as they do to a bus also where a hailed car may take them, and as to a train on the way back
// to their own. They drive at the times by which the road skims are made.
Routing_Data data_for_skim(const Graph_Pool& graphs, Mode mode, float departure) {
  const Routing_Parameters& parameters = the_routing_parameters();
  const Routable_Agent agent = {.value_of_time = parameters.VOT_sov};
  Routing_Data data(parameters, agent, mode, departure);
  const bool like_bus = mode == Mode::BUS || is_tnc_and_transit(mode);
  data.walk_weight = like_bus ? parameters._walkWeight : parameters._rail_walkWeight;
  data.walk_time_threshold =
      (like_bus ? parameters.walkThreshold : parameters.rail_walkThreshold) / parameters.walkSpeed;
  data.look_at_roads(graphs, agent, /*history_only=*/true);
  return data;
}

Transit_LOS in_minutes(const Skimmed_Trip& trip) {
  return {.ivttime = trip.transit_time() / 60,
          .walk_acc_egr_time = trip.walk_time / 60,
          .auto_acc_egr_time = trip.car_time / 60,
          .wait_time = (trip.transit_wait() + trip.hailed_wait) / 60,
          .fare = trip.money,
          .transfers = static_cast<float>(trip.pick_ups + trip.boardings - 1)};
}

// The cheapest trips by one mode from a zone to everywhere. While it lives, the thread's tree labels are its own.
class Transit_Tree {
 public:
  Transit_Tree(Routable_Network& network, const Transit_Skim_Graph& graph, const Skim_Timetable& timetable,
               const Skim_Table& drives, const Zone& zone, Mode mode, float departure)
      : drives_(drives),
        graph_(graph),
        data_(data_for_skim(network._graph_pool(), mode, departure)),
        search_(*network._graph_pool().multimodal_graph, graph, timetable, data_, network.skim_memory()) {
    std::vector<Transit_Skim_Graph::Vertex> origins;
    const Link* start = nullptr;
    for (const Link* link : origin_links(zone, mode)) {
      const auto vertex = graph.vertex_of(network._graph_pool().multimodal_graph->links().edge_of(link));
      if (vertex == Transit_Skim_Graph::no_vertex || std::ranges::count(origins, vertex) > 0) continue;
      origins.push_back(vertex);
      if (start && link->zone_index != zone._internal_id) continue;
      start = link;
      start_ = {vertex, link->zone_index};
    }
    search_.run(origins);
  }

  // In minutes, to the location at this position among the destinations; nothing where the cheapest way there is no
  // trip by this mode.
  std::optional<Transit_LOS> trip_to(std::uint32_t location) {
    // A trip with ride-hailing ends by car where an operator offers the last mile, and else on foot.
    std::optional<Skimmed_Trip> found = trip_over(graph_.endings_by_car(location));
    if (!found) found = trip_over(graph_.endings_on_foot(location));
    if (!found) return std::nullopt;
    const Transit_LOS trip = in_minutes(*found);
    const bool valid = LOS_Value::_valid_mode_values(data_.mode, trip.ivttime, trip.wait_time, trip.walk_acc_egr_time,
                                                     trip.auto_acc_egr_time, trip.transfers);
    return valid ? std::optional(trip) : std::nullopt;
  }

 private:
  using Ending = Transit_Skim_Graph::Ending;

  // To the end of the first of the links that is reached at all.
  std::optional<Skimmed_Trip> trip_over(std::span<const Ending> endings) {
    for (const Ending& last : endings) {
      if (!search_.is_reached(last.vertex)) continue;
      if (!graph_.link(last.vertex).is_destination) return std::nullopt;
      const Skimmed_Trip trip = search_.trip_to(last.vertex);
      return counts(trip, last) ? std::optional(trip) : std::nullopt;
    }
    return std::nullopt;
  }

  bool counts(const Skimmed_Trip& trip, const Ending& last) {
    const bool needs_car = is_tnc_and_transit(data_.mode) || is_drive_from_transit(data_.mode);
    return trip.transit_time() > 0 && trip.transit_wait() < 2 * data_.wait_threshold &&
           (trip.car_time > 0 || !needs_car) && trip.car_time < 0.5f * seconds_by_car_to(last);
  }

  float seconds_by_car_to(const Ending& last) {
    if (last.vertex == start_.vertex) return 0;
    if (start_.zone < 0 || last.zone < 0) return unavailable;
    if (last.zone != driven_to_) {
      driven_to_ = last.zone;
      drive_ = drives_.by_car(start_.zone, last.zone)._auto_ttime;
    }
    return drive_;
  }

  const Skim_Table& drives_;
  const Transit_Skim_Graph& graph_;
  const Routing_Data data_;
  Transit_Skim_Search search_;
  std::int32_t driven_to_ = -1;  // the zone of the latest drive that was looked up: most locations share theirs
  float drive_ = 0;
  Ending start_ = {};  // the origin from which a drive all the way is timed; one within the zone if any is
};

void add(Transit_Sums& total, const Transit_LOS& trip) {
  ++total.count;
  total.sums.ivttime += trip.ivttime;
  total.sums.walk_acc_egr_time += trip.walk_acc_egr_time;
  total.sums.auto_acc_egr_time += trip.auto_acc_egr_time;
  total.sums.wait_time += trip.wait_time;
  total.sums.fare += trip.fare;
  total.sums.transfers += trip.transfers;
}

const Multimodal_Graph& global_graph() {
  return *the_network()._routable_networks.front()->_graph_pool().multimodal_graph;
}

std::vector<int> starts_of_trips() {
  std::vector<int> starts;
  for (const Transit_Hop& hop : global_graph().hops())
    if (hop.stop == 0) std::ranges::copy(hop.pattern->_timetable.departures_at(0), std::back_inserter(starts));
  return starts;
}

}  // namespace
}  // namespace velmora

namespace Routing_Components::Implementations {

// The destinations of a zone stand together. Nobody takes transit within a zone.
void Multimodal_Skim_Routing::_Compute_Tree() {
  Routable_Network& network = checked_network();
  const Transit_Skim_Graph& graph = graphs_.of(_skim_mode, locations_._transit_destinations);
  Transit_Tree tree(network, graph, graphs_.timetable(), *_drives, *_origin->_zone, _skim_mode,
                    std::max(velmora::now(), _departure_time));
  std::vector<Transit_Sums> sums;
  for (std::uint32_t position = 0; const Activity_Location* destination : locations_._transit_destinations) {
    const std::uint32_t location = position++;
    if (destination->_zone == _origin->_zone) continue;
    const std::optional<Transit_LOS> trip = tree.trip_to(location);
    if (!trip) continue;
    const std::int32_t zone = destination->_zone->_internal_id;
    if (sums.empty() || sums.back().zone != zone)
      sums.push_back({zone, 1, *trip});
    else
      add(sums.back(), *trip);
  }
  sums.shrink_to_fit();
  sums_ = std::move(sums);
}

}  // namespace Routing_Components::Implementations

namespace velmora {

bool is_worth_skimming(Mode mode) {
  if (is_tnc_and_transit(mode) &&
      std::ranges::none_of(services_of(TNC_Operator_Delivery_Types::person), &Ride_Hailing_Service::_log_tnc_and_ride))
    return false;
  const Multimodal_Graph& graph = global_graph();
  const Mode_Rules rules = Mode_Rules::for_skims(mode);
  return std::ranges::any_of(graph.hops(), [&](const Transit_Hop& hop) {
    const Link& link = *graph.links().link(hop.edge);
    return rules.rides(link.link_type) && rules.boards_first(link.link_type, link._has_parking);
  });
}

void Transit_Skim_Graphs::renew_timetable() {
  const Graph_Pool& pool = the_network()._routable_networks.front()->_graph_pool();
  timetable_.emplace(*pool.multimodal_graph, data_for_skim(pool, Mode::BUS, 0));
}

const Transit_Skim_Graph& Transit_Skim_Graphs::of(Mode mode, Transit_Skim_Graph::Locations locations) {
  auto& [made, graph] = graphs_[transit_slot(mode)];
  std::call_once(made, [&] {
    const Graph_Pool& pool = the_network()._routable_networks.front()->_graph_pool();
    graph.emplace(*pool.multimodal_graph, mode, locations, data_for_skim(pool, mode, 0).walk_time_threshold);
  });
  return *graph;
}

float middle_of_timetable() {
  std::vector<int> starts = starts_of_trips();
  if (starts.empty()) return 0;
  const auto middle = starts.begin() + std::ssize(starts) / 2;
  std::ranges::nth_element(starts, middle);
  return static_cast<float>(*middle);
}

std::size_t trips_missed_by_skims(float start, float middle, float end) {
  constexpr std::size_t least_share = 10;
  const std::vector<int> starts = starts_of_trips();
  if (starts.empty()) return 0;
  const auto [first, last] = std::ranges::minmax(starts);
  if (first <= middle && middle <= last) return 0;
  const std::size_t missed = std::ranges::count_if(starts, [&](int trip) { return start <= trip && trip < end; });
  return missed * least_share < starts.size() ? 0 : missed;
}

}  // namespace velmora
