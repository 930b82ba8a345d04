#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "database_schema/Column_Rules.h"
#include "database_schema/demand/Population.h"
#include "database_schema/demand/Vehicles.h"

namespace velmora {
namespace io {

// A trip of a ride-hailing vehicle.
#pragma db object
struct TNC_Trip {
#pragma db id auto
  // Persisting overwrites this member with the assigned key; `TNC_trip_id` is an ordinary column
  // that the caller fills.
  int TNC_trip_id_int{};
  std::int64_t TNC_trip_id{};
  int path = -1;
  int path_multimodal_id = -1;
  int tour{};
  double start{};
  double end{};
  double duration{};
  int origin{};
  int destination{};
  int purpose{};
  int mode = 9;  // TAXI
  int type = 1;
  std::shared_ptr<Vehicle> vehicle{};
  int passengers{};
  double travel_distance{};
  double skim_travel_time{};
  double routed_travel_time{};
  double request_time{};
  int init_status{};
  int final_status{};
  // Starts at -1 so that an unset level differs from an empty battery, 0.
  double init_battery = -1;
  double final_battery = -1;
  double fare{};
  std::shared_ptr<Person> person{};
  // A plain number: no foreign key ties it to a `TNC_Request` row.
  int request{};
  float toll{};
  std::string tnc_operator{};
  int has_artificial_trip{};
};

// A request for a ride, and how it was served.
#pragma db object
struct TNC_Request {
#pragma db id auto
  int id{};
  std::string tnc_operator{};
  int TNC_request_id{};
  // Narrower than the double in `TNC_Trip`: 30000.1 becomes about 30000.0996 here, so don't match
  // the two by equality.
  float request_time{};
  float reserve_time{};
  float assignment_time{};
  float pickup_time{};
  float dropoff_time{};
  float access_walk_duration{};
  float egress_walk_duration{};
  int origin_location{};
  int destination_location{};
  int origin_link{};
  int destination_link{};
  int adjusted_origin_location{};
  int adjusted_destination_location{};
  int adjusted_origin_link{};
  int adjusted_destination_link{};
  int origin_zone{};
  int destination_zone{};
  int service_mode{};
  int pooled_service{};
  int party_size{};
  float estimated_od_travel_time{};
  std::shared_ptr<Person> person{};
  std::shared_ptr<Vehicle> assigned_vehicle{};
  int number_of_attempts{};
  float fare{};
  float distance{};
  float discount{};
  float added_time_for_pickup{};
  float added_time_for_dropoff{};
  int service_type{};
  int seating_type{};
  float prep_duration{};
};

// A trip of a micromobility vehicle.
#pragma db object
struct MM_Trip {
#pragma db id auto
  int MM_trip_id_int{};
  std::int64_t MM_trip_id{};
  int path = -1;
  int path_multimodal = -1;
  double start{};
  double end{};
  int origin{};
  int destination{};
  int mode = 30;  // MICROM_NODOCK
  int type = 1;
  std::shared_ptr<Vehicle> vehicle{};
  double travel_distance{};
  double skim_travel_time{};
  double routed_travel_time{};
  int status{};
  std::shared_ptr<Person> person{};
};

}  // namespace io
}  // namespace velmora
