#pragma once

#include <cstddef>
#include <string>

namespace EV_Charging_Station_Components::Types {

// The numbers are those of the column "Station_Type".
enum class Charging_Station_Type_Keys { PUBLIC, PRIVATE_TNC, PUBLIC_FREIGHT, HOME, WORK, DEPOT, DOCK };

// Whose vehicle charges.
enum class Charging_Fleet_Type_Keys { PERSONAL, TNC, FREIGHT };

// The texts of the charging records; a key without one is fatal.
std::string chargingStationTypeToString(Charging_Station_Type_Keys key);
std::string chargingFleetTypeToString(Charging_Fleet_Type_Keys key);

}  // namespace EV_Charging_Station_Components::Types

namespace velmora {

// A kind of plug. The types are numbered from 1, and a list of them has type t at index t - 1.
struct Plug_Type {
  // Whether it is for direct-current fast charging.
  bool is_fast() const { return power >= 50'000; }

  float power = 0;  // watts
};

// The index of the plug type that service bays charge with, and that a station grows by.
inline constexpr std::size_t fast_plug = 2;

}  // namespace velmora
