#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <tuple>
#include <vector>

#include "city/Grid.h"
#include "database_schema/its/Devices.h"
#include "database_schema/network_event/Events.h"
#include "database_schema/supply/Electricity.h"
#include "database_schema/supply/Lanes.h"
#include "database_schema/supply/Link_Attributes.h"
#include "database_schema/supply/Locations.h"
#include "database_schema/supply/Micromobility.h"
#include "database_schema/supply/Parking.h"
#include "database_schema/supply/Roads.h"
#include "database_schema/supply/Roadside.h"
#include "database_schema/supply/Signals.h"
#include "database_schema/supply/Transit_Fares.h"
#include "database_schema/supply/Transit_Network.h"
#include "database_schema/supply/Transit_Service.h"

namespace odb {
class database;
}

namespace city {

namespace io = velmora::io;

// The city that tests, benchmarks and the demo share, as records that may be changed before they are written:
//
//   City city;
//   city.street(city.grid.east_street(0, 0)).fspd_ab = 5;
//   load(0, nullptr, city.write(folder).c_str());
//
// All streets are two-way. Those in row and column 2, 6, 10, ... are arterials of two lanes at 20 m/s (10 s a block),
// the others local streets at 10 m/s (20 s a block). Every turn but the U-turn is allowed. Arterials cross at signals.
// Node (1, 1) is an all-way stop. Each zone has a garage, at its first location, that costs $2 an hour.
class City {
 public:
  explicit City(Grid grid = {});

  // The rows of one table.
  template <class Record>
  std::vector<Record>& rows() {
    return std::get<std::vector<Record>&>(
        std::tuple_cat(tie_all(tables_), tie_all(device_tables_), tie_all(event_tables_)));
  }

  // The "Link" row of a street.
  io::Link& street(int id);

  // Writes the databases, the routing-model file and the scenario file, whose path it returns. The tables of
  // devices and those of events are only created if one of them has rows.
  std::filesystem::path write(const std::filesystem::path& folder) const;

  static std::filesystem::path supply_file(const std::filesystem::path& folder) {
    return folder / "city-Supply.sqlite";
  }

  const Grid grid;
  // Keys of the scenario file and of the routing-model file, with their values as JSON text.
  std::map<std::string, std::string> scenario;
  std::map<std::string, std::string> routing_model;
  // Statements run on the supply database once it is written, for what records can't say.
  std::vector<std::string> sql;
  // Each stores rows in the input demand database, within one transaction.
  std::vector<std::function<void(odb::database&)>> demand;
  // Further files beside the scenario: their texts by name.
  std::map<std::string, std::string> files;

 private:
  template <class... Records>
  using Tables = std::tuple<std::vector<Records>...>;

  template <class Unit>
  static auto tie_all(Unit& unit) {
    return std::apply([](auto&... table) { return std::tie(table...); }, unit);
  }

  // In the order of writing: a row comes after those that it refers to.
  Tables<io::Zone, io::Node, io::Link, io::Connect, io::Pocket, io::Link_Overrides, io::Restricted_Lanes,
         io::Toll_Pricing, io::Traffic_Incident, io::RoadSideUnit, io::Sign, io::Signal, io::Timing, io::Phasing,
         io::Land_Use, io::Location, io::Location_Links, io::Parking, io::Parking_Rule, io::Parking_Pricing,
         io::Location_Parking, io::Electricity_Grid_Transmission, io::Electricity_Provider,
         io::Electricity_Provider_Pricing, io::Transit_Agencies, io::Transit_Zones, io::Transit_Routes,
         io::Transit_Fare_Attributes, io::Transit_Fare_Rules, io::Transit_Stops, io::Transit_Patterns,
         io::Transit_Links, io::Transit_Pattern_Links, io::Transit_Trips, io::Transit_Trips_Schedule,
         io::Transit_Trip_Mods, io::Transit_Priors, io::Transit_Walk, io::Transit_Bike, io::Micromobility_Agencies,
         io::Micromobility_Docks>
      tables_;
  Tables<io::VSS, io::VMS, io::HAR> device_tables_;
  Tables<io::Event_Instance, io::Event_Variable, io::Affected_Link> event_tables_;
};

// Moves each garage round the corner, to the street to the north, where no location lies, and makes that a dead end.
void move_garages_to_dead_ends(City& city);

}  // namespace city
