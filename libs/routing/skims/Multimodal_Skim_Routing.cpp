#include "routing/skims/Multimodal_Skim_Routing.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <ranges>
#include <span>
#include <utility>
#include <vector>

#include "core/Clock.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "routing/multimodal/Evaluator.h"
#include "routing/multimodal/Ride_Hailing.h"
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
      if (is_drive_to_transit(mode) || (is_tnc_and_transit(mode) && has_hailed_service(*road))) roads.push_back(road);
    if (!is_drive_to_transit(mode)) std::ranges::copy(location->_origin_walk_links(), std::back_inserter(walkways));
  }
  roads.insert(roads.end(), walkways.begin(), walkways.end());
  return roads;
}

// In a skim, people walk as they do to a bus also where a hailed car may take them, and as to a train on the way back
// to their own. They drive at the times by which the road skims are made.
Routing_Data data_for_skim(const Graph_Pool& graphs, Mode mode, float departure) {
  const Routing_Parameters& parameters = Routable_Network::parameters();
  const Routable_Agent agent = {.value_of_time = parameters.VOT_sov};
  Routing_Data data(parameters, agent, mode, departure);
  const bool like_bus = mode == Mode::BUS || is_tnc_and_transit(mode);
  data.walk_weight = like_bus ? parameters._walkWeight : parameters._rail_walkWeight;
  data.walk_time_threshold =
      (like_bus ? parameters.walkThreshold : parameters.rail_walkThreshold) / parameters.walkSpeed;
  static constexpr Blend_Parameters history_only;
  if (const auto& history = graphs.time_dependent_graph)
    data.blend.emplace(history->steps(history_only, agent.gap, data.start_time).blend);
  return data;
}

float transit_wait_of(const Path_Measures& path) {
  return path.bus_wait_time + path.rail_wait_time + path.comm_rail_wait_time;
}

Transit_LOS in_minutes(const Path_Measures& path) {
  return {.ivttime = path.transit_ivt_time() / 60,
          .walk_acc_egr_time = (path.walk_time + path.bike_time) / 60,
          .auto_acc_egr_time = path.car_time / 60,
          .wait_time = (transit_wait_of(path) + path.tnc_wait_time) / 60,
          .fare = path.monetary_cost,
          .transfers = static_cast<float>(path.tnc_count + path.wait_count - 1)};
}

// The cheapest trips by one mode from a zone to everywhere. While it lives, the thread's labels
// are its own.
class Transit_Tree {
 public:
  Transit_Tree(Routable_Network& network, const Skim_Table& drives, const Zone& zone, Mode mode, float departure)
      : drives_(drives),
        labels_(network.multimodal_labels()),
        scope_(labels_),
        graph_(*network._graph_pool().multimodal_graph),
        data_(data_for_skim(network._graph_pool(), mode, departure)) {
    Evaluator<Skim_Flavour> evaluator(graph_, data_, labels_);
    for (std::uint32_t rank = 0; const Link* link : origin_links(zone, mode)) {
      const Edge edge = graph_.links().edge_of(link);
      if (edge == no_edge || labels_.is_reached(edge)) continue;
      Multimodal_Label label = evaluator.origin_label(edge, graph_.edge(edge).travel_time);
      label.rank = rank++;
      labels_.reach(edge, label, 0);
      if (!start_ || link->zone_index == zone._internal_id) start_ = link;
    }
    while (const auto next = labels_.settle_next()) evaluator.Visit_Multimodal_Neighbors(next->edge);
  }

  // In minutes; nothing where the cheapest way there is no trip by this mode.
  std::optional<Transit_LOS> trip_to(const Activity_Location& location) const {
    const Path_Measures* const path = path_to(location);
    if (!path) return std::nullopt;
    const Transit_LOS trip = in_minutes(*path);
    const bool valid = LOS_Value::_valid_mode_values(data_.mode, trip.ivttime, trip.wait_time, trip.walk_acc_egr_time,
                                                     trip.auto_acc_egr_time, trip.transfers);
    return valid ? std::optional(trip) : std::nullopt;
  }

 private:
  // A trip with ride-hailing ends by car where an operator offers the last mile, and else on foot.
  const Path_Measures* path_to(const Activity_Location& location) const {
    const std::span roads = location._destination_links();
    if (is_drive_from_transit(data_.mode)) return path_over(roads);
    if (is_tnc_and_transit(data_.mode))
      if (const auto* by_car =
              path_over(roads | std::views::filter([](Link* road) { return has_hailed_service(*road); })))
        return by_car;
    return path_over(location._destination_walk_links());
  }

  // To the end of the first of the links that is reached at all.
  const Path_Measures* path_over(auto&& links) const {
    for (const Link* link : links) {
      const Edge edge = graph_.links().edge_of(link);
      if (edge == no_edge || !labels_.is_reached(edge)) continue;
      const Path_Measures& path = labels_[edge].path;
      return counts(path, *link) ? &path : nullptr;
    }
    return nullptr;
  }

  bool counts(const Path_Measures& path, const Link& last) const {
    const bool needs_car = is_tnc_and_transit(data_.mode) || is_drive_from_transit(data_.mode);
    return path.transit_ivt_time() > 0 && transit_wait_of(path) < 2 * data_.wait_threshold &&
           (path.car_time > 0 || !needs_car) && path.car_time < 0.5f * seconds_by_car_to(last);
  }

  float seconds_by_car_to(const Link& last) const {
    if (&last == start_) return 0;
    if (start_->zone_index < 0 || last.zone_index < 0) return unavailable;
    return drives_.by_car(start_->zone_index, last.zone_index)._auto_ttime;
  }

  const Skim_Table& drives_;
  Multimodal_Labels& labels_;
  const Multimodal_Labels::Scope scope_;
  const Multimodal_Graph& graph_;
  const Routing_Data data_;
  const Link* start_ = nullptr;  // the origin from which a drive all the way is timed; one within the zone if any is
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

}  // namespace
}  // namespace velmora

namespace Routing_Components::Implementations {

// The destinations of a zone stand together. Nobody takes transit within a zone.
void Multimodal_Skim_Routing::_Compute_Tree() {
  Routable_Network& network = checked_network();
  const Transit_Tree tree(network, *_drives, *_origin->_zone, _skim_mode, std::max(velmora::now(), _departure_time));
  std::vector<Transit_Sums> sums;
  for (const Activity_Location* destination : locations_._transit_destinations) {
    if (destination->_zone == _origin->_zone) continue;
    const std::optional<Transit_LOS> trip = tree.trip_to(*destination);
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

float middle_of_timetable() {
  std::vector<int> starts;
  for (const Transit_Hop& hop : global_graph().hops())
    if (hop.stop == 0) std::ranges::copy(hop.pattern->_timetable.departures_at(0), std::back_inserter(starts));
  if (starts.empty()) return 0;
  const auto middle = starts.begin() + std::ssize(starts) / 2;
  std::ranges::nth_element(starts, middle);
  return static_cast<float>(*middle);
}

}  // namespace velmora
