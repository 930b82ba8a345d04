/*
 * Fills the network with the buses of the transmission grid and with the electricity providers and
 * their prices. In both methods a row becomes an object made by the network, numbered by its
 * position in the container and then appended to it. Provider prices are gathered and sorted
 * first, because the loop over the providers then looks them up by id.
 */
#include <algorithm>
#include <cstdint>
#include <map>
#include <vector>

#include "core/Faults.h"
#include "core/Logging.h"
#include "database_schema/supply/Electricity.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "repository/Random_Engine.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Electricity.h"

using namespace velmora;

using Electricity_Provider_Components::Types::electricity_pricing_type_from_string;

void Network_DB_Reader::_read_electric_grid_transmission_data(Database& db) {
  Log::info("Reading Electric Grid Transmission");
  std::vector<Electricity_Grid_Transmission*>& grid = _network_reference->_electric_grid_transmissions_container;
  auto& engine = GLOBALS::thread_random_engine();

  io::for_each_row<io::Electricity_Grid_Transmission>(db, "Electricity_Grid_Transmission", [&](const auto& row) {
    auto* const bus = _network_reference->make<Electricity_Grid_Transmission>();
    bus->_uuid = row.Transmission_Bus_ID;
    bus->_internal_id = static_cast<std::int32_t>(grid.size());
    // Each entry takes its own draw from this thread's engine, so the order of the rows and the
    // number of entries decide which draws a bus gets.
    for (float& price : bus->hourly_price)
      price = static_cast<float>(1000.0 * bus->_uuid + 4 * RNG_Components::Implementations::global_normal(engine) + 20);
    grid.push_back(bus);
  });
}

void Network_DB_Reader::_read_electricity_provider_data(Database& db) {
  Log::info("Reading Electricity Provider Data");
  Log::info("\t\tReading Prices");
  std::map<int, std::vector<io::Electricity_Provider_Pricing>> prices;
  io::for_each_row<io::Electricity_Provider_Pricing>(db, "Electricity_Provider_Pricing",
                                                     [&](const auto& row) { prices[row.Provider_ID].push_back(row); });
  // The first window that hasn't ended holds.
  for (auto& [provider, windows] : prices)
    std::ranges::stable_sort(windows, {}, &io::Electricity_Provider_Pricing::end_seconds);

  Log::info("\t\tReading Providers");
  Faults without_price;
  std::vector<Electricity_Provider*>& providers = _network_reference->_electricity_providers_container;
  io::for_each_row<io::Electricity_Provider>(db, "Electricity_Provider", [&](const auto& row) {
    auto* const provider = _network_reference->make<Electricity_Provider>();
    provider->_uuid = row.Provider_ID;
    provider->_internal_id = static_cast<std::int32_t>(providers.size());
    provider->name = row.name;
    provider->fixed_fee_per_kWh = row.fixed_fee_per_kWh;
    // For a provider without prices the lookup adds an empty list, so the loop does nothing and
    // the provider is noted below, yet still kept.
    for (const io::Electricity_Provider_Pricing& window : prices[row.Provider_ID]) {
      // These three lists run in parallel: index i of each describes the same window, so a push to
      // one needs a push to the others.
      provider->pricing_end_seconds.push_back(window.end_seconds);
      const Table_Row place = {"Electricity_Provider_Pricing", window.id};
      provider->pricing_types.push_back(place.converted("type", window.type, electricity_pricing_type_from_string));
      provider->pricing_unit_prices.push_back(window.unit_price);
    }
    if (provider->pricing_end_seconds.empty()) without_price.note(row.Provider_ID);
    providers.push_back(provider);
  });
  without_price.warn("rows of Electricity_Provider have no price", "provider",
                     "add its prices to Electricity_Provider_Pricing.");
}
