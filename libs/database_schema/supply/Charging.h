#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A charging station at an activity location.
#pragma db object
struct EV_Charging_Stations {
#pragma db id
  int ID{};
#pragma db null
  int Station_Type{};
  int location{};
  int zone{};
#pragma db index member(ID)
};

// How many plugs of one type a station has.
// The count is declared as the key, but real files repeat it, so no session may merge rows by it.
#pragma db object session(false)
struct EV_Charging_Station_Plugs {
#pragma db id
  int plug_count{};
  int Station_ID{};
  int plug_type{};
};

// A kind of plug.
#pragma db object
struct EV_Charging_Station_Plug_Types {
  std::string power_source{};
#pragma db id
  int plug_type_id{};
  float power_level{};
#pragma db index member(plug_type_id)
};

// How many service bays a station has.
#pragma db object
struct EV_Charging_Station_Service_Bays {
#pragma db id auto
  int Station_ID{};
  int service_bay_count{};
};

// A station's price in one hour of the day.
// Real files repeat the key, a row for each hour, so no session may merge rows by it.
#pragma db object session(false)
struct EV_Charging_Station_Pricing {
#pragma db id auto
  int Station_ID{};
  int time_hour{};
  float unit_price{};
};

}  // namespace io
}  // namespace velmora
