#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "core/Time_Utilities.h"
#include "traffic_simulator/Link_Types.h"

namespace velmora {
struct Link_Traffic;

// A change of a link's lanes or speed limit during the run.
struct Link_Override {
  enum Field : std::uint8_t { lanes, speed } field;
  int data_value;
  int from_time;  // seconds
};

// What few links have. Tolls and overrides are sorted by time, all else is in the order of its table.
struct Link_Extras {
  by_time<Dollars> toll_by_time_auto;
  by_time<Dollars> toll_by_time_medium_duty;
  by_time<Dollars> toll_by_time_heavy_duty;
  std::vector<Link_Override> overrides;
  std::vector<Link_Components::Types::TrafficIncident> traffic_incidents;
  std::vector<Road_Side_Unit*> roadside_units;
};

}  // namespace velmora

namespace Link_Components::Implementations {

// One direction of a road, walkway, bikeway or transit line: what the tables say of it, and what travellers and routing
// are told of its traffic.
struct Link_Data {
  int uuid = 0;  // the link code: `dbid` * 2 + `direction`
  int dbid = 0;
  int direction = 0;
  int internal_id = 0;  // position in the network's `_links_container`
  Intersection* upstream_intersection = nullptr;
  Intersection* downstream_intersection = nullptr;
  Types::Traffic_Flow_Model traffic_flow_model{};
  Types::Link_Type_Keys link_type = Types::FREEWAY;
  bool has_stop_sign = false;
  bool downstream_signalized = false;
  bool has_street_parking = false;
  bool has_road_side_unit = false;
  // True for a transit link that leaves a stop with parking. In a running world also for the walkways and the road
  // nearest to such a stop.
  bool _has_parking = false;
  bool _touches_transit = false;  // a walkway to or from transit, in a world with workers
  bool is_stretched = false;      // longer than the tables say, so that no vehicle crosses it too fast
  float length = 0;               // metres
  int bearing = 0;                // degrees, at the downstream end
  int zone = -1;                  // id of the upstream intersection's zone
  int zone_index = -1;            // that zone's position among the zones; -1 when there is no such zone

  // Whole seconds, at least 1, from the network's `_simulation_initialize` on.
  float travel_time = 0;  // what routing starts from: on a road, at the speed limit
  float link_fftt = 0;    // at free-flow speed

  // Dollars, as last published to routing.
  float toll_auto = 0;
  float toll_medium_duty = 0;
  float toll_heavy_duty = 0;

  // What routes and vehicles know of the traffic, as it last published it.
  float loading_delay = 0;         // seconds that the first vehicle of the origin queue has waited
  bool close_to_gridlock = false;  // never in the Lagrangian model

  // Roads only. In a run, events, overrides and ramp meters may change any but the `base_` values.
  int num_lanes = 0;
  int base_num_lanes = 0;
  int num_inbound_turn_lanes = 0;
  int pocket_lanes = 0;
  int left_pocket_lanes = 0;
  int right_pocket_lanes = 0;
  float pocket_length = 0;           // feet
  float speed_limit = 0;             // mph
  float base_speed_limit = 0;        // mph; for a host to read
  float free_flow_speed = 0;         // mph
  float base_free_flow_speed = 0;    // mph
  float backward_wave_speed = 0;     // mph
  float maximum_flow_rate = 0;       // vehicles an hour and lane
  float base_maximum_flow_rate = 0;  // vehicles an hour and lane
  float jam_density = 0;             // vehicles a mile and lane
  std::uint64_t use_code = 0;        // the mask of those who may drive here
  std::span<Turn_Movement* const> inbound_turn_movements;
  std::span<Turn_Movement* const> outbound_turn_movements;
  Link* managed_lane_reference = nullptr;  // the link whose speed sets this one's toll
  Link* general_purpose_link = nullptr;    // for restricted lanes, the link that they run beside
  Approach* approach = nullptr;
  Ramp_Metering* ramp_meter = nullptr;

  // Transit links only.
  Transit_Pattern* pattern = nullptr;
  int index_along_pattern = 0;

  // Bikeways only: those of the dock at the downstream end.
  int regular_docks = 0;
  int charging_docks = 0;

  std::vector<Activity_Location*> activity_locations;
  std::vector<Parking*> parking_facilities;

  Link_Extras* extras = nullptr;    // null when it has none; see the network's `extras_of`
  Link_Traffic* traffic = nullptr;  // null unless the link is a road and the world has workers
};

template <>
class Link_Implementation<MasterType_IntegratedModel> final : public Component<Link, Execution_Object>,
                                                              public Link_Data {
 public:
  Network_Components::Types::Link_ID_Dir key() const { return {dbid, direction}; }
  bool is_road() const { return Types::is_road(link_type); }
  bool is_transit() const { return Types::is_transit(link_type); }
  bool _is_rail_link() const { return Types::is_urban_rail(link_type); }  // for hosts

  // The time from end to end at a speed in metres a second, rounded, and at least 1.
  float whole_seconds_at(float speed) const;
  // The same on an empty road, at its free-flow speed of the moment.
  float seconds_at_free_flow() const;

  // Sets the fundamental diagram from values a lane: vehicles a second, vehicles a metre, metres a second.
  // Fatal when they give no backward wave.
  void _set_traffic_parameters(const Scenario& scenario, float maximum_flow, float density, float speed);

  // Derives free-flow time and the flags that routing reads.
  void _initialize_features(const Network& network);

  // Logs the main parameters.
  void _print() const;
};

}  // namespace Link_Components::Implementations
