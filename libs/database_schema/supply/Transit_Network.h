#pragma once

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A stop: a node of the transit network.
#pragma db object
struct Transit_Stops {
#pragma db id
  long long stop_id{};
  int agency_id{};
  int zone{};
#pragma db default(0)
  long long transit_zone_id{};  // the fare zone
  double x{};
  double y{};
  double z{};
  int has_parking{};
#pragma db index member(stop_id)
};

// The way of one pattern from a stop to the next.
#pragma db object
struct Transit_Links {
#pragma db id
  int transit_link{};
  long long from_node{};
  long long to_node{};
  long long pattern_id{};
  double length{};
  int type{};
};

// A link of the walking network.
#pragma db object
struct Transit_Walk {
#pragma db id
  int walk_link{};
#pragma db null
  long long from_node{};
  long long to_node{};
  int bearing_a{};
  int bearing_b{};
  double length{};
};

// A link of the bicycle network.
#pragma db object
struct Transit_Bike {
#pragma db id
  int bike_link{};
#pragma db null
  long long from_node{};
  long long to_node{};
  int bearing_a{};
  int bearing_b{};
  double length{};
};

}  // namespace io
}  // namespace velmora
