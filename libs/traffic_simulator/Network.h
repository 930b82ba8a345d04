#pragma once

#include <array>
#include <cstddef>
#include <map>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traffic_simulator/Id_Map.h"
#include "traffic_simulator/Link_Types.h"
#include "traffic_simulator/Network_IO_Maps.h"
#include "traffic_simulator/Object_Store.h"
#include "traffic_simulator/Traffic_Counts.h"
#include "traffic_simulator/Turn_Types.h"
#include "traffic_simulator/places/Place_Search.h"
#include "traffic_simulator/places/Zone_Hourly_Tables.h"

namespace velmora {
struct Link_Extras;
struct Choice_Parameters;
class Network_Measures;

// How fast people get along walkways and bikeways, in metres a second.
struct Active_Mode_Speeds {
  float walk = 0;
  float bike = 0;
};

}  // namespace velmora

namespace Network_Components::Implementations {

// The supply side of a region. It is built on one thread; afterwards its look-ups may be used from any.
template <>
class Integrated_Network_Implementation<MasterType_IntegratedModel> final
    : public Component<Network, Execution_Object> {
 public:
  // A new object of any type, component or not, that lives as long as the network. Nobody else frees it.
  template <class T, class... Arguments>
  T* make(Arguments&&... arguments) {
    return store_.make<T>(std::forward<Arguments>(arguments)...);
  }

  // A new array of zeroed values that lives as long as the network.
  template <class T>
  std::span<T> make_array(std::size_t size) {
    return store_.make_array<T>(size);
  }

  // Makes room for about this many in all: growing step by step would touch twice the memory.
  void reserve_intersections(std::size_t count);
  void reserve_links(std::size_t count);

  // Enters a road node under its `uuid`, in place of any earlier one, and numbers it.
  void add_intersection(Intersection* node);

  // Enters and numbers a stop or dock, which `get_intersection_by_uuid` never finds.
  void add_stop_or_dock(Intersection* place);

  // Enters a link whose `dbid` and `direction` are set, and gives it its code and number. A key that is taken or
  // that gives no code is fatal.
  void _add_link(Link* link);

  // Gives the intersections their lists of links, once all links have both ends. The first `road_links` links make
  // the road lists.
  void attach_links_to_intersections(std::size_t road_links);

  // Gives the links their lists of turn movements, once all movements are there.
  void attach_turns_to_links();

  // The link's extras, created on first use.
  Link_Extras& extras_of(Link& link);

  // The look-ups by id. An unknown id gives null with `allow_missing`, and is fatal without.
  Link* get_link_ptr(Types::Link_ID_Dir key, bool allow_missing = false) const;
  Intersection* get_intersection_by_uuid(int node, bool allow_missing = false) const;
  Activity_Location* get_location_by_uuid(int location, bool allow_missing = false) const;
  Parking* get_parking_by_uuid(int parking, bool allow_missing = false) const;

  // The link's other direction, or null.
  Link* opposite_of(const Link& link) const;

  // The road movement between two links, the latest if there are several, or null.
  static Turn_Movement* find_turn_movement(const Link& inbound, const Link& outbound);

  // The location nearest to a position, or null in a network without locations.
  Activity_Location* get_nearest_location(const XYZone* position) const;

  // Of the `k` nearest facilities of a type, appends those with room to `out`, nearest first, and their distances in
  // metres to `distances`. If `out` is still empty then, does the same over all types unless `type_only` forbids it.
  // A link counts as lying where it starts.
  void find_nearest_parking_to_xy(float x, float y, Parking_Components::Types::PARKING_TYPE type,
                                  std::vector<Parking*>& out, std::vector<float>& distances, int k,
                                  bool type_only) const;
  void find_nearest_parking(const Activity_Location* origin, Parking_Components::Types::PARKING_TYPE type,
                            std::vector<Parking*>& out, std::vector<float>& distances, int k, bool type_only) const;
  void find_nearest_parking(const Link* origin, Parking_Components::Types::PARKING_TYPE type,
                            std::vector<Parking*>& out, std::vector<float>& distances, int k, bool type_only) const;

  // The skimmed seconds between two locations, two zones or two links when leaving at `time`; 0 from a place to itself.
  // `averaged` takes the mean with the trip that arrives at `time`. `transit_access_as_egress` turns driving to transit
  // into the way back. An unreachable pair gives the largest float or more.
  template <class Place>
  float Get_TTime_impl(const Place* origin, const Place* destination, Vehicle_Type_Keys mode, float time,
                       bool averaged = false, bool transit_access_as_egress = false) const;

  // The skimmed cell of a trip that leaves at `time` or, with `from_arrival`, arrives then by `mode`. Only for a
  // transit mode does it hold the transit records.
  LOS_Value _Get_Mode_LOS(const Activity_Location* origin, const Activity_Location* destination, Vehicle_Type_Keys mode,
                          float time, bool from_arrival, bool drive_transit_as_return) const;

  // Over the departures at `start_hour` and each hour after it before `end_hour`: the mean generalised cost in minutes,
  // and the range of the travel times as a share of it. `value_of_time` is per hour.
  std::pair<float, float> _Get_GenCost_Statistics(const Zone* origin, const Zone* destination, Vehicle_Type_Keys mode,
                                                  float start_hour, float end_hour, float value_of_time) const;

  // Makes a network that has been read ready for routing and traffic: the current control plans, and the features and
  // costs of its links. The routable networks and the traffic state are built after it.
  void _simulation_initialize(Active_Mode_Speeds speeds);

  Network_Event_Manager* _network_event_manager = nullptr;  // null unless the scenario uses events
  Simple_TMC* _traffic_management_center = nullptr;         // null unless it uses the centre too
  Network_Skimmer* _skimming_faculty = nullptr;
  Network_Measures* _measures = nullptr;  // null unless the world has workers
  Charging_Network* _charging = nullptr;  // without stations unless the scenario has "EV_charging"
  Energy_Model* _ml_model = nullptr;      // null unless a run needs it
  Types::Network_IO_Maps _network_io_maps;
  Traffic_Counts counts;

  // Each in reading order. An object's internal id is its position.
  std::vector<Intersection*> _intersections_container;
  std::vector<Intersection*> _intersections_without_roads;  // taken out of the list above; their ids go on from its end
  std::vector<Link*> _links_container;                      // those of the Link table first
  std::vector<Turn_Movement*> _turn_movements_container;    // between roads only
  std::vector<Zone*> _zones_by_index;
  std::vector<Activity_Location*> _activity_locations_container;
  std::vector<Parking*> _parking_container;
  std::vector<Electricity_Grid_Transmission*> _electric_grid_transmissions_container;
  std::vector<Electricity_Provider*> _electricity_providers_container;
  std::vector<Transit_Agency*> _transit_agencies_container;
  std::vector<Transit_Route*> _transit_routes_container;
  std::vector<Transit_Pattern*> _transit_patterns_container;
  std::vector<Transit_Vehicle_Trip*> _transit_vehicle_trips_container;
  std::vector<Micromobility_Agency*> _micromobility_agencies_container;
  std::vector<Ramp_Metering*> _ramp_metering_container;

  // The ride-hailing operators: all, and those of each kind of delivery. Whoever builds the fleets fills them.
  std::vector<Ride_Hailing_Service*> _tnc_operators_container;
  std::vector<Ride_Hailing_Service*> _person_tnc_operators;
  std::vector<Ride_Hailing_Service*> _meals_and_grocery_tnc_operators;
  std::vector<Ride_Hailing_Service*> _relocator_tnc_operators;
  Zone_Statistics* _tnc_zone_statistics = nullptr;  // null without fleets
  // By zone index, the minutes that passengers waited in each hour of the run, from two sources: the longer wait
  // counts. Empty until a host fills them, like the next ones.
  std::vector<std::array<std::array<float, 24>, 2>> _tnc_wait_tables;
  Zone_Hourly_Tables _zone_hourly_tables;
  std::vector<bool> _escooter_service_zones;  // by zone index; empty until whoever builds the fleets fills it

  const velmora::Choice_Parameters* _choice_parameters = nullptr;  // null until read

  std::vector<int> _snapshot_times;  // seconds of the day, with "read_network_snapshots"

  // By column of the table location_attributes, a value for each location.
  std::map<std::string, std::vector<float>> _location_attributes;

  Id_Map<Zone> _zones_container;
  Id_Map<Parking> _parking_id_to_ptr_map;

  // One for each worker thread and at least one; the route calls use the first.
  std::vector<Routable_Network*> _routable_networks;
  std::vector<Routable_Network*> _realtime_routable_networks;  // the same for connected vehicles, where asked for

  // Over the links of the Link table; 0 where there are none of the class.
  float _max_free_flow_speed_mph = 0;
  float _average_highway_free_flow_speed_mph = 0;
  float _average_arterial_free_flow_speed_mph = 0;

  float _start_of_current_simulation_interval_relative = 0;  // seconds from the start of the run

  // Set by `_simulation_initialize`.
  float _max_speed_limit_mph = 0;
  Active_Mode_Speeds _active_mode_speeds;
  Turn_Movement_Components::Types::Junction_Rules _junction_rules;

 private:
  void choose_current_control_plans();
  void _construct_network_cost();

  Id_Map<Link> _link_code_to_ptr_map;
  Id_Map<Intersection> _intersection_id_to_ptr_map;
  mutable Place_Indexes place_indexes_;
  Object_Store store_;
};

}  // namespace Network_Components::Implementations
