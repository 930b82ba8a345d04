#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// The name of an area-type code.
#pragma db object
struct Area_Type {
#pragma db id
  int area_type{};
  std::string name{};
  std::string notes{};
};

// An analysis zone with its land use, population and employment.
#pragma db object
struct Zone {
#pragma db id
  int zone{};
  double x{};
  double y{};
  double z{};
  int area_type{};
  float percent_white{};
  float percent_black{};
  float hh_inc_avg{};
  float area{};
  float entertainment_area{};
  float industrial_area{};
  float institutional_area{};
  float mixed_use_area{};
  float office_area{};
  float other_area{};
  float residential_area{};
  float retail_area{};
  float school_area{};
  int pop_households{};
  int pop_persons{};
  int pop_group_quarters{};
  int employment_total{};
  int employment_retail{};
  int employment_government{};
  int employment_manufacturing{};
  int employment_services{};
  int employment_industrial{};
  int employment_other{};
  int electric_grid_transmission{};  // a `Transmission_Bus_ID`
  int electricity_provider{};        // a `Provider_ID`
#pragma db index member(zone)
};

// A node of the road network.
#pragma db object
struct Node {
#pragma db id
  int node{};
  double x{};
  double y{};
  double z{};
  int zone{};
#pragma db index member(node)
};

// A road between two nodes. "ab" values hold from node a to node b, "ba" values the other way.
#pragma db object
struct Link {
#pragma db id
  int link{};
  int node_a{};
  int node_b{};
  double length{};  // m
  double setback_a{};
  double setback_b{};
  int bearing_a{};
  int bearing_b{};
  std::string type{};
  int area_type{};
  std::string use{};
  double grade{};
  int lanes_ab{};
  double fspd_ab{};  // free-flow speed, m/s
  int cap_ab{};      // vehicles an hour
  int lanes_ba{};
  double fspd_ba{};
  int cap_ba{};
  int toll_counterpart{};
};

}  // namespace io
}  // namespace velmora
