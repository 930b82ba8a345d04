#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "database_schema/Column_Rules.h"
#include "database_schema/demand/Population.h"
#include "database_schema/demand/Vehicles.h"

namespace velmora {
namespace io {

// A trip of a person or a vehicle.
#pragma db object
struct Trip {
#pragma db id auto
  int trip_id{};
  int hhold{};
  int path = -1;             // in the path output; -1 for none
  int path_multimodal = -1;  // in the multimodal path output; -1 for none
  int tour{};
  int trip = -1;
  double start{};
  double end{};
  double duration{};
  double experienced_gap{};
  int origin{};
  int destination{};
  int purpose{};
  int mode{};
  int constraint{};
  int priority{};
  std::shared_ptr<Vehicle> vehicle{};
  int passengers{};
  int type{};
  int partition{};
  std::shared_ptr<Person> person{};
  double travel_distance{};
  double skim_travel_time{};
  double routed_travel_time{};
  double access_egress_ovtt{};
  double toll{};
  int has_artificial_trip{};
  int number_of_switches{};
  int request{};
  double monetary_cost{};
  double initial_energy_level{};
  double final_energy_level{};
};

// The columns of `Trip` that say what to drive, with numbers as wide as a database holds them.
// They are named with their table: SQLite takes a quoted name alone, if there is no such column, for a text.
#pragma db view object(Trip)
struct Trip_Row {
#pragma db column("Trip.trip_id") type("INTEGER")
  long long trip_id{};
  double start{};
#pragma db column("Trip.origin") type("INTEGER")
  long long origin{};
#pragma db column("Trip.destination") type("INTEGER")
  long long destination{};
#pragma db column("Trip.mode") type("INTEGER")
  long long mode{};
};

// How a transit vehicle passed one link of its trip.
#pragma db value
struct Transit_Vehicle_Links {
  std::int64_t transit_vehicle_trip{};
  int transit_vehicle_stop_sequence{};
  int link{};
  bool dir{};
  int link_type{};
  int Est_Arrival_Time{};
  int Act_Arrival_Time{};
  int Est_Departure_Time{};
  int Act_Departure_Time{};
  float Est_Dwell_Time{};
  float Act_Dwell_Time{};
  float Est_Travel_Time{};
  float Act_Travel_Time{};
  int Boardings{};
  int Alightings{};
  int Seated_Load{};
  int Seated_Capacity{};
  int Standing_Load{};
  int Standing_Capacity{};
  float start_position{};
  float exit_position{};
  float length{};
  float speed{};
};

// A trip of a transit vehicle, with its estimated and actual times.
#pragma db object
struct Transit_Vehicle {
#pragma db id
  std::int64_t transit_vehicle_trip{};
  std::shared_ptr<Vehicle> vehicle{};
  int mode{};
  int Est_Departure_Time{};
  int Act_Departure_Time{};
  int Est_Arrival_Time{};
  int Act_Arrival_Time{};
  int Est_Travel_Time{};
  int Act_Travel_Time{};
  int Seated_Capacity{};
  int Standing_Capacity{};
  std::vector<Transit_Vehicle_Links> links{};
};

}  // namespace io
}  // namespace velmora
