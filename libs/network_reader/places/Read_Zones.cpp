/*
 * Makes a Zone from each row of the table Zone and ties it to the suppliers of its electricity.
 * Once the zones stand, the network's links are matched to them by zone id, which gives each zone
 * its road length, and the zones' figures go into a CSV file. The links, the miles by zone that
 * are summed while links are read, the grid's buses and the providers must therefore be loaded
 * before. A zone's _internal_id is its position in _zones_by_index, and links keep that position
 * as zone_index.
 */
#include <cmath>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <system_error>
#include <vector>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "database_schema/supply/Roads.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/places/Electricity.h"
#include "traffic_simulator/places/Zone.h"

using namespace velmora;

namespace {

// The grid's buses, or the providers, by id.
template <class Supplier>
class Suppliers {
 public:
  Suppliers(const std::vector<Supplier*>& all, const char* table, const char* column) : table_(table), column_(column) {
    for (Supplier* supplier : all) by_id_.insert(supplier->_uuid, supplier);
  }

  // Null when the network has none at all.
  Supplier* of_zone(const Table_Row& zone, int id) const {
    // Without suppliers the id isn't looked up at all, so a network without electricity data may
    // hold anything in this column. Otherwise the search gives a reference, so the result is not
    // null.
    return by_id_.size() == 0 ? nullptr : &zone.find(by_id_, column_, id, table_);
  }

 private:
  Id_Map<Supplier> by_id_;
  const char* table_;
  const char* column_;
};

// What a zone doesn't say, which is read as NaN, would spoil every choice among zones.
float known(float value) { return std::isnan(value) ? 0 : value; }

void copy_census(const io::Zone& row, Zone& zone) {
  zone._percent_white = known(row.percent_white);
  zone._percent_black = known(row.percent_black);
  zone._hh_inc_avg = known(row.hh_inc_avg);
  zone._area = known(row.area);
  zone._entertainment_area = known(row.entertainment_area);
  zone._industrial_area = known(row.industrial_area);
  zone._institutional_area = known(row.institutional_area);
  zone._mixed_use_area = known(row.mixed_use_area);
  zone._office_area = known(row.office_area);
  zone._other_area = known(row.other_area);
  zone._residential_area = known(row.residential_area);
  zone._retail_area = known(row.retail_area);
  zone._school_area = known(row.school_area);
  zone._pop_households = row.pop_households;
  zone._pop_persons = row.pop_persons;
  zone._pop_group_quarters = row.pop_group_quarters;
  zone._employment_total = row.employment_total;
  zone._employment_retail = row.employment_retail;
  zone._employment_government = row.employment_government;
  zone._employment_manufacturing = row.employment_manufacturing;
  zone._employment_services = row.employment_services;
  zone._employment_industrial = row.employment_industrial;
  zone._employment_other = row.employment_other;
}

// A link whose zone doesn't exist stays without one.
void assign_links_to_zones(const Network& network, bool list_them) {
  for (Link* link : network._links_container) {
    // Until here a link knows its zone just by the table's id, which it took from its upstream
    // node.
    Zone* const zone = network._zones_container.find(link->zone);
    if (!zone) continue;
    link->zone_index = zone->_internal_id;
    // Each direction is a link of its own, so a two-way road of 500 m adds 1000 m. The length is
    // the one after stretching.
    if (link->is_road()) zone->_road_length += link->length;
    if (list_them) zone->_links.push_back(link);
  }
}

// The file is an extra for planners, so a failure is only logged.
void write_zones_csv(const std::vector<Zone*>& zones, const std::filesystem::path& output_directory) {
  const std::filesystem::path path = output_directory / "model_files" / "zone_attributes.csv";
  std::error_code shows_when_opening;
  // Creates the last folder alone, so the output directory must exist. If it can't be made,
  // opening the file fails too, and the check at the end logs it.
  std::filesystem::create_directory(path.parent_path(), shows_when_opening);

  std::ofstream file(path);
  file << "uuid,road_length (m),mm_link_density,ped_link_density,area(sq. mi)\n";
  for (const Zone* zone : zones)
    file << zone->_uuid << ',' << zone->_road_length << ',' << zone->_mm_link_density << ',' << zone->_ped_link_density
         << ',' << zone->area_in_square_miles() << '\n';
  // Closing writes out what is still buffered, so the check below also catches a disk that filled
  // up on the last lines.
  file.close();
  if (!file) Log::error("Error opening file:" + path.string());
}

}  // namespace

void Network_DB_Reader::_read_zone_data(Database& db) {
  Network& network = *_network_reference;
  const Suppliers grid(network._electric_grid_transmissions_container, "Electricity_Grid_Transmission",
                       "electric_grid_transmission");
  const Suppliers providers(network._electricity_providers_container, "Electricity_Provider", "electricity_provider");

  // Ride-hailing cars and new stations ask for the price of charging, which would end the run where there is none.
  const Scenario& scenario = the_scenario();
  // Prices matter if charging is simulated at retail rates, somebody will ask for them, and the
  // run goes beyond reading.
  const bool needs_prices = scenario.EV_charging && scenario.use_retail_electricity_rates &&
                            (scenario.use_tnc_system || scenario.GENERATE_EVCS) && world_can_run();

  io::for_each_row<io::Zone>(db, "Zone", [&](const io::Zone& row) {
    const Table_Row place = {"Zone", row.zone};
    Zone& zone = *network.make<Zone>();
    if (!network._zones_container.insert(row.zone, &zone))
      THROW_FATAL_ERROR(place.at("zone") << "an earlier row has the same id.");
    zone._uuid = row.zone;
    // The position that push_back fills at the end of this function: the first zone gets 0.
    // Nothing may be added to _zones_by_index in between.
    zone._internal_id = static_cast<std::int32_t>(network._zones_by_index.size());
    zone._x = static_cast<float>(row.x);
    zone._y = static_cast<float>(row.y);
    zone.set_area_type(row.area_type);
    copy_census(row, zone);
    // A zone without an entry gets 0, as [] on a map adds a zero for a missing key.
    zone._mm_link_density = _zone_mm_link_density[row.zone];
    zone._ped_link_density = _zone_ped_link_density[row.zone];
    zone._electric_grid_transmission = grid.of_zone(place, row.electric_grid_transmission);
    zone._electricity_provider = providers.of_zone(place, row.electricity_provider);
    // The price itself is dropped. Asking now, for the end of the run, brings a missing price to
    // light while the row that names the provider is still at hand.
    if (needs_prices && zone._electricity_provider)
      place.blaming("electricity_provider",
                    [&] { return zone._electricity_provider->unit_price_at(End_Time_t().value()); });
    zone.schedule(static_cast<float>(scenario.simulation_interval_length_in_second));
    network._zones_by_index.push_back(&zone);
  });

  // Needs the complete set of zones, and has to precede the CSV file, which prints the road
  // lengths summed here.
  assign_links_to_zones(network, scenario.multimodal_routing);
  write_zones_csv(network._zones_by_index, scenario.output_directory);
}
