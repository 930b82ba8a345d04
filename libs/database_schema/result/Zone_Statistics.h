#pragma once

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A zone's idle ride-hailing vehicles and free plugs at one time, and the trips that leave and enter it.
#pragma db object
struct Zone_TNC_Repositioning_Statistics {
#pragma db id auto
  int id{};
  int time{};
  int zone{};
  int idle_veh{};
  double avg_soc_idle{};
  int avail_plugs{};
  int out_repositioning_trips{};
  int in_repositioning_trips{};
  int out_charging_trips{};
  int in_charging_trips{};
  int slack{};
};

// The charge and zone of a ride-hailing vehicle at one time.
#pragma db object
struct Zone_TNC_EV {
  int time{};
  int tnc_id{};
  int vehicle_id{};
  double SoC{};
  int charging_trips{};
  int zone{};
#pragma db id auto
  int id{};
};

// The walking in a zone during an interval.
#pragma db object
struct Zone_Walk_Times {
#pragma db id auto
  int id{};
  int start{};
  double walk_time_minutes{};
  int trips{};
  int end{};
  int zone{};
};

// A person's two logsums.
#pragma db object
struct Traveler_Logsum {
#pragma db id auto
  int id{};
  int person{};
  int household{};
  int origin_zone{};
  double mc_logsum{};
  double dc_logsum{};
};

// The ride-hailing surge factor and revenue of a zone in one hour.
#pragma db object
struct Zone_TNC_Revenue {
#pragma db id auto
  int id{};
  int zone{};
  int hour{};
  float surge_factor{};
  float revenue{};
};

// The supply of e-scooters in a zone in one hour.
#pragma db object
struct Zone_MM_Supply {
#pragma db id auto
  int id{};
  int zone{};
  int hour{};
  int escooter_availability{};
  float avg_walk_access_minutes{};
};

// The occupancy of a parking facility during an interval.
#pragma db object
struct Parking_Occupancy {
  Parking_Occupancy(int parking_id, int start, int end, float occupancy)
      : parking_id(parking_id), start(start), end(end), occupancy(occupancy) {}

#pragma db id auto
  int id{};
  int parking_id{};
  int start{};
  int end{};
  float occupancy{};
};

}  // namespace io
}  // namespace velmora
