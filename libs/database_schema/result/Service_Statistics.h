#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// The average wait for a mode in a zone during an interval.
#pragma db object
struct ZoneWaitTimes {
#pragma db id auto
  int id{};
  int start{};
  double avg_wait_minutes{};
  int trips{};
  int requests{};
  int end{};
  int mode{};
  int zone{};
};

// How often first- and last-mile trips from (o) and to (d) a zone succeeded during an interval.
#pragma db object
struct Zone_FMLM_Success {
#pragma db id auto
  int id{};
  int start{};
  int end{};
  int zone{};
  float o_success_prop{};
  float d_success_prop{};
  int o_attempts{};
  int d_attempts{};
};

// The average detour of shared rides between two zones during an interval.
#pragma db object
struct Zone_TNC_DRS_Detour_Times {
#pragma db id auto
  int id{};
  int start{};
  double avg_detour_minutes{};
  int end{};
  int mode{};
  int o_zone{};
  int d_zone{};
};

// A generated charging station.
#pragma db object
struct Generated_EVCS {
#pragma db id
  int ID{};
  float Latitude{};
  float Longitude{};
  int num_plugs_L1{};
  int num_plugs_L2{};
  int num_plugs_DCFC{};
  int location{};
  int zone{};
#pragma db index member(ID)
};

// What a ride-hailing vehicle did during an interval.
#pragma db object
struct TNC_Statistics {
#pragma db id auto
  int id{};
  std::string tnc_operator{};
  int tnc_id{};
  int vehicle_id{};
  int human_driver{};
  int driver_reloc_type{};
  int start{};
  int end{};
  int tot_pickups{};
  int tot_dropoffs{};
  int num_same_OD_trips{};
  int enroute_switches{};
  int charging_trips{};
  int maintenance_trips{};
  int cleaning_trips{};
  int parking_trips{};
  float revenue{};
  float target_income{};
  int initial_loc{};
  int final_loc{};
  int trip_requests{};
  int trip_rejections{};
  float driver_rating{};
  int service_type{};
  int num_seats{};
};

}  // namespace io
}  // namespace velmora
