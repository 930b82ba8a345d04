#pragma once

#include <cstddef>
#include <map>
#include <memory>

#include "core/Component.h"
#include "core/Long_Work.h"
#include "core/Model.h"

namespace odb {
class database;
}

namespace Network_Components::Implementations {

// Turns the supply database into the network, which owns all that is read. Each group of tables has its own file.
template <>
class Network_DB_Reader_Implementation<MasterType_IntegratedModel> final
    : public Component<Network_DB_Reader, Execution_Object> {
 public:
  // Reads the database that the network's scenario names, in one transaction that writes nothing. Call it once.
  // Whatever is wrong with the data is fatal.
  void _read_network_data(Network& network);

  // Whether to read the transit priors: a routing parameter, to be set before reading.
  bool _real_time_load_estimation = false;

 private:
  using Database = const std::shared_ptr<odb::database>;

  // Roads.
  void _read_intersection_data(Database& db);
  void _read_link_data(Database& db);
  void _read_toll_data(Database& db);
  void _read_turn_movement_data(Database& db);
  void _read_pocket_data(Database& db);
  void _read_traffic_incidents_data(Database& db);
  void _read_rsu_data(Database& db);
  void _remove_intersections_without_roads();

  // Places.
  void _read_electric_grid_transmission_data(Database& db);
  void _read_electricity_provider_data(Database& db);
  void _read_zone_data(Database& db);
  void _read_land_use(Database& db);
  void _read_activity_location_data(Database& db);
  void _read_location_links(Database& db);
  void _read_parking_data(Database& db);
  void _read_EV_charging_data(Database& db);

  // Transit and micromobility.
  void _read_operators(Database& db);
  void _read_multimodal_network(Database& db);
  void _read_transit_agency_data(Database& db);
  void _read_transit_route_data(Database& db);
  void _read_transit_fare_data(Database& db);
  void _read_micromobility_agency_data(Database& db);
  void _read_stop_and_dock_data(Database& db);
  void _read_transit_pattern_data(Database& db);
  void _read_transit_vehicle_trip_data(Database& db);
  void _read_transit_vehicle_trip_interruption_data(Database& db);
  std::size_t _count_mm_links(Database& db) const;
  void _read_mm_link_data(Database& db);
  void _add_transit_links_based_on_patterns(Database& db);
  void _read_transit_schedule_data(Database& db);
  void _read_transit_prior_data(Database& db);
  void _check_zones_of_stops_and_docks() const;

  Network* _network_reference = nullptr;
  velmora::Long_Work reading_{"Reading the network"};

  // By zone id, the miles of road that micromobility and pedestrians may use; filled for the pooling model only.
  std::map<int, float> _zone_mm_link_density;
  std::map<int, float> _zone_ped_link_density;
};

}  // namespace Network_Components::Implementations
