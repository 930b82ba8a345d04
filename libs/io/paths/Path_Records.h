// The rows of the path tables. Every member is a column of 32-bit integers; times are in milliseconds and other
// quantities in thousandths, truncated. What doesn't fit becomes the nearest integer that does, and NaN becomes 0.
#pragma once

#include <cstddef>

#include "io/paths/Travelled_Paths.h"

namespace velmora::h5 {

// A path's rows in another table of the same batch.
struct Row_Range {
  int first = -1;
  int last = -1;
};

struct Path_H5_Record {
  int path_id;
  Row_Range links = {};
  Row_Range units = {};
};

struct Path_Link_H5_Record {
  int path_id;
  int link_uuid;
  int enter_time;
  int travel_time;
  int energy_used;
  int routed_travel_time;
};

struct Path_Unit_H5_Record {
  int path_id;
  int time_step;
  int link_uuid;
  int speed;
  int position;
};

struct Path_MM_Totals {
  int generalized_cost;
  int travel_time;
  int time_of_day;
  int bus_wait_time;
  int rail_wait_time;
  int commuter_rail_wait_time;
  int walk_time;
  int bike_time;
  int bus_in_vehicle_time;
  int rail_in_vehicle_time;
  int commuter_rail_in_vehicle_time;
  int car_time;
  int wait_count;
  int transfer_penalty;
  int standing_penalty;
  int capacity_penalty;
  int monetary_cost;
  int integer_route_measure;
  int float_route_measure;
};

struct Path_MM_H5_Record {
  int path_id;
  int mode;
  int switches;
  Row_Range links = {};
  Path_MM_Totals routed;
  Path_MM_Totals experienced;
};

struct Path_MM_Link_H5_Record {
  struct Pair {
    int routed;
    int experienced;
  };

  int path_id;
  int link_uuid;
  int enter_time;
  int transit_trip_uuid;
  int sequence;
  Pair travel_time;
  Pair enter_time_of_day;
  Pair generalized_cost;
  Pair wait_count;
  int route_measure;
  int experienced_wait_time;
  int routed_wait_time;
  Pair transfer_penalty;
  Pair standing_penalty;
  Pair capacity_penalty;
  Pair monetary_cost;  // thousandths of a cent; the totals are in thousandths of a dollar
};

// The row for link `index` of a path.
Path_Link_H5_Record link_record(int path_id, const Road_Path& path, std::size_t index);
Path_MM_Link_H5_Record link_record(int path_id, const Multimodal_Path& path, std::size_t index);

Path_Unit_H5_Record unit_record(int path_id, const Road_Path_State& state);

// The row for a path that has links, without its range.
Path_MM_H5_Record path_record(int path_id, const Multimodal_Path& path);

}  // namespace velmora::h5
