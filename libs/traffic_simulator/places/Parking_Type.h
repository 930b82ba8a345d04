#pragma once

#include <string_view>

namespace Parking_Components::Types {

enum class PARKING_TYPE { GARAGE, LOT, STREET, METER, LOCATION, EXTERNAL, PARKING_SINK };

// The type that the supply database calls `text`; capitals matter, and an unknown text is fatal.
PARKING_TYPE parkingTypeFromString(std::string_view text);

}  // namespace Parking_Components::Types
