/*
 * Prices electricity either by a retailer's time windows or by the hourly prices of a grid bus, as
 * one scenario setting decides.
 */
#include "traffic_simulator/places/Electricity.h"

#include <algorithm>
#include <cstddef>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "scenario_manager/Name_Table.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

constexpr float last_second_of_day = 86'399;

}  // namespace

std::size_t pricing_hour(float elapsed) {
  // The cap keeps the index within 24 entries: 7,200 seconds on the clock give hour 2, while
  // 90,000 would give 25 and become 23.
  return std::min<std::size_t>(static_cast<std::size_t>(clock_time(the_scenario(), elapsed) / 3600), 23);
}

float electricity_cost(const Zone& zone, float watt_hours) {
  if (the_scenario().use_retail_electricity_rates) {
    const Electricity_Provider* const provider = zone._electricity_provider;
    if (!provider) return 0;
    // Retail prices are per kWh, so one division by 1000 is enough.
    return (provider->_get_pricing_cost_by_type() + provider->fixed_fee_per_kWh) * watt_hours / 1000;
  }
  const Electricity_Grid_Transmission* const bus = zone._electric_grid_transmission;
  if (!bus) return 0;
  // The bus price is per MWh, hence two divisions: at 40 per MWh, 500 Wh cost 0.04 * 0.5 = 0.02.
  return bus->hourly_price[pricing_hour(velmora::now())] / 1000 * watt_hours / 1000;
}

}  // namespace velmora

namespace Electricity_Provider_Components::Types {

Electricity_Pricing_Type electricity_pricing_type_from_string(std::string_view text) {
  static constexpr velmora::Named<Electricity_Pricing_Type> types[] = {{Electricity_Pricing_Type::flat, "flat"},
                                                                       {Electricity_Pricing_Type::Uniform, "Uniform"}};
  if (const auto type = velmora::key_named(types, text)) return *type;
  if (text.empty()) THROW_FATAL_ERROR("Need to specify one of the following pricing types:\n\tflat\n\tuniform");
  THROW_FATAL_ERROR("Unknown electricity pricing type: " << text << velmora::allowed_names(types));
}

}  // namespace Electricity_Provider_Components::Types

// The first match wins, so windows must be in ascending order of their ends. With ends at 21,600
// and 86,399, second 30,000 gets the second price.
float Electricity_Provider::unit_price_at(float seconds) const {
  for (std::size_t window = 0; window < pricing_end_seconds.size(); ++window)
    if (static_cast<float>(pricing_end_seconds[window]) >= seconds) return pricing_unit_prices[window];
  // The retry asks for 86,399, which is below this threshold, so it can't recur again.
  if (seconds >= velmora::last_second_of_day + 1) return unit_price_at(velmora::last_second_of_day);
  THROW_FATAL_ERROR("Provider pricing poorly defined: none of the rows of provider "
                    << _uuid << " in \"Electricity_Provider_Pricing\" lasts until second " << seconds
                    << " of the run.");
}

float Electricity_Provider::_get_pricing_cost_by_type() const { return unit_price_at(velmora::now()); }
