#include "traffic_simulator/places/Electricity.h"

#include <cstddef>

#include "core/Fatal_Error.h"
#include "core/World.h"

namespace Electricity_Provider_Components::Types {

Electricity_Pricing_Type electricity_pricing_type_from_string(std::string_view text) {
  if (text == "flat") return Electricity_Pricing_Type::flat;
  if (text == "Uniform") return Electricity_Pricing_Type::Uniform;
  if (text.empty()) THROW_FATAL_ERROR("Need to specify one of the following pricing types:\n\tflat\n\tuniform");
  THROW_FATAL_ERROR("Unknown electricity pricing type: " << text);
}

}  // namespace Electricity_Provider_Components::Types

float Electricity_Provider::unit_price_at(float seconds) const {
  for (std::size_t window = 0; window < pricing_end_seconds.size(); ++window)
    if (static_cast<float>(pricing_end_seconds[window]) >= seconds) return pricing_unit_prices[window];
  THROW_FATAL_ERROR("Provider pricing poorly defined");
}

float Electricity_Provider::_get_pricing_cost_by_type() const {
  return unit_price_at(velmora::Current_Time_t().value());
}
