#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A transmission bus of the electricity grid.
#pragma db object
struct Electricity_Grid_Transmission {
#pragma db id
  int Transmission_Bus_ID{};
  std::string name{};
#pragma db index member(Transmission_Bus_ID)
};

// An electricity provider.
#pragma db object
struct Electricity_Provider {
#pragma db id
  int Provider_ID{};
  std::string name{};
  float fixed_fee_per_kWh{};
#pragma db index member(Provider_ID)
};

// A provider's price during a period.
#pragma db object
struct Electricity_Provider_Pricing {
#pragma db id auto
  int id{};
  int Provider_ID{};
  std::string type{};
  int start_seconds{};
  int end_seconds{};
  float unit_price{};
#pragma db index member(Provider_ID)
};

}  // namespace io
}  // namespace velmora
