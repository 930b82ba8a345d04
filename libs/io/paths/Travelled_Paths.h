// Finished trips as they are handed to the path writer. Times are in simulation seconds.
#pragma once

#include <cstdint>
#include <span>

namespace velmora::h5 {

struct Road_Path_Link {
  int link_uuid;
  float enter_time;
  float energy_used;  // Wh
  float routed_enter_time;
};

struct Road_Path_State {
  std::uint32_t time_step;
  std::uint32_t link_uuid;
  float speed;
  float position;
};

struct Road_Path {
  std::span<const Road_Path_Link> links;
  float arrival_time = 0;
  float routed_travel_time = 0;
  std::span<const Road_Path_State> states = {};  // the vehicle's recorded states, if they are to be written
  std::int64_t who = 0;                          // the vehicle and its rider or, below 0, the traveller without one
};

// What a leg or a whole trip took, as routed or as experienced.
struct Multimodal_Measures {
  float generalized_cost = 0;
  float travel_time = 0;
  float time = 0;  // when a leg is entered; when a trip arrives
  float bus_wait_time = 0;
  float rail_wait_time = 0;
  float commuter_rail_wait_time = 0;
  float walk_time = 0;
  float bike_time = 0;
  float bus_in_vehicle_time = 0;
  float rail_in_vehicle_time = 0;
  float commuter_rail_in_vehicle_time = 0;
  float car_time = 0;
  int wait_count = 0;          // since the start of the trip
  float transfer_penalty = 0;  // since the start of the trip
  float standing_penalty = 0;
  float capacity_penalty = 0;
  float monetary_cost = 0;
};

struct Multimodal_Path_Link {
  int link_uuid = 0;
  float enter_time = 0;
  int transit_trip_uuid = -1;
  int sequence = 0;  // of the stop on a transit trip; a negative code on foot and by bicycle
  int route_measure = 0;
  Multimodal_Measures routed = {};
  Multimodal_Measures experienced = {};
};

struct Multimodal_Path {
  std::span<const Multimodal_Path_Link> links;
  std::int64_t current_link_index = -1;
  int mode = 0;
  int switches = 0;  // how often the route was replaced on the way
  Multimodal_Measures routed = {};
  int integer_route_measure = 0;  // the router's last integer output
  float float_route_measure = 0;  // and its last float output
  float start_time_of_day = 0;    // of the simulation, in seconds after midnight
  std::int64_t who = 0;           // the traveller
};

}  // namespace velmora::h5
