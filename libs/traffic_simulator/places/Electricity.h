// Where the electricity of a zone comes from, and what it costs.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"

namespace velmora {

// Which of 24 hourly prices holds `elapsed` seconds after the start of the run: that of the hour on the clock, and
// after the first day the last one.
std::size_t pricing_hour(float elapsed);

// What `watt_hours` cost now in a zone: at its provider with "use_retail_electricity_rates", else at its bus of the
// grid. In a network that has none of these, it costs nothing anywhere.
float electricity_cost(const Zone& zone, float watt_hours);

}  // namespace velmora

namespace Electricity_Grid_Transmission_Components::Implementations {

// A bus of the transmission grid.
template <>
class Electricity_Grid_Transmission_Implementation<MasterType_IntegratedModel> final
    : public Component<Electricity_Grid_Transmission, Data_Object> {
 public:
  std::int32_t _uuid = -1;
  std::int32_t _internal_id = -1;
  std::array<float, 24> hourly_price = {};  // per MWh
};

}  // namespace Electricity_Grid_Transmission_Components::Implementations

namespace Electricity_Provider_Components::Types {

enum class Electricity_Pricing_Type { flat, Uniform };

// The type named "flat" or "Uniform"; any other text is fatal.
Electricity_Pricing_Type electricity_pricing_type_from_string(std::string_view text);

}  // namespace Electricity_Provider_Components::Types

namespace Electricity_Provider_Components::Implementations {

// A retailer whose price changes over the day.
template <>
class Electricity_Provider_Implementation<MasterType_IntegratedModel> final
    : public Component<Electricity_Provider, Data_Object> {
 public:
  // The price of a kWh in the first window that ends at `seconds` or later. After the first day, if there is no such
  // window, the price at the end of that day holds; within the day a missing window is fatal.
  float unit_price_at(float seconds) const;
  // The same at the current simulation time.
  float _get_pricing_cost_by_type() const;

  std::string name;
  std::int32_t _uuid = -1;
  std::int32_t _internal_id = -1;
  // One entry a window in each.
  std::vector<std::int32_t> pricing_end_seconds;
  std::vector<Types::Electricity_Pricing_Type> pricing_types;
  std::vector<float> pricing_unit_prices;
  float fixed_fee_per_kWh = 0;
};

}  // namespace Electricity_Provider_Components::Implementations
