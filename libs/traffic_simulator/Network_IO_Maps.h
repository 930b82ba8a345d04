#pragma once

#include <map>

#include "core/Model.h"
#include "database_schema/supply/Locations.h"
#include "traffic_simulator/Id_Map.h"
#include "traffic_simulator/places/Land_Use.h"

namespace Sensor_Components::Implementations {
struct Traffic_Sensor_Implementation;
}

namespace Network_Components::Types {

// The objects of the network by the ids of their tables. The readers fill the maps; afterwards they don't change.
struct Network_IO_Maps {
  velmora::Id_Map<Intersection> stop_id_to_node_map;
  velmora::Id_Map<Transit_Agency> transit_agency_id_to_ptr_map;
  velmora::Id_Map<Transit_Zone> transit_zone_id_to_ptr_map;
  velmora::Id_Map<Transit_Fare> transit_fare_id_to_ptr_map;
  velmora::Id_Map<Transit_Fare_Rule> transit_fare_rule_id_to_ptr_map;
  velmora::Id_Map<Transit_Route> transit_route_id_to_ptr_map;
  velmora::Id_Map<Transit_Pattern> transit_pattern_id_to_ptr_map;
  velmora::Id_Map<Transit_Vehicle_Trip> transit_trip_id_to_ptr_map;
  velmora::Id_Map<Micromobility_Agency> micromobility_agency_id_to_ptr_map;
  velmora::Id_Map<Intersection> dock_id_to_node_map;
  velmora::Id_Map<Activity_Location> location_id_to_ptr_map;
  velmora::Id_Map<EV_Charging_Station> ev_station_id_to_ptr_map;
  velmora::Id_Map<Sensor_Components::Implementations::Traffic_Sensor_Implementation> sensor_id_to_ptr_map;  // for hosts
  std::map<Activity_Location_Components::Types::LAND_USE, velmora::io::Land_Use> land_use_map;
};

}  // namespace Network_Components::Types
