#pragma once

#include <memory>

#include "database_schema/Column_Rules.h"
#include "database_schema/supply/Transit_Network.h"

namespace velmora {
namespace io {

// A sequence of stops that a route serves.
#pragma db object
struct Transit_Patterns {
#pragma db id
  long long pattern_id{};
  long long route_id{};
#pragma db null
  int seated_capacity{};
  int total_capacity{};
  int design_capacity{};
};

// The transit link at one position of a pattern, counted from 0.
#pragma db object no_id
struct Transit_Pattern_Links {
  long long pattern_id{};
  int index{};
  unsigned int transit_link{};
};

// The road link and the stop at one position of a pattern.
#pragma db object no_id
struct Transit_Pattern_Mapping {
#pragma db not_null
  std::shared_ptr<Transit_Patterns> pattern_id{};
  int index{};
  int link{};
  int dir{};
#pragma db not_null
  std::shared_ptr<Transit_Stops> stop_id{};
  double offset{};
};

// What earlier runs observed on one link of a pattern in one hour.
#pragma db object no_id
struct Transit_Priors {
#pragma db not_null
  std::shared_ptr<Transit_Patterns> pattern_id{};
  double arrival_hour{};
  int link_id{};
  int seq_num{};  // position of the link in the pattern
  int cnt{};      // observations behind the prior
  double alpha{};
  double beta{};
};

// `Transit_Priors` with keys in place of the records that it refers to.
#pragma db view object(Transit_Priors)
struct Transit_Priors_Row {
  long long pattern_id{};
  double arrival_hour{};
  int link_id{};
  int seq_num{};
  int cnt{};
  double alpha{};
  double beta{};
};

// A scheduled run of a pattern.
#pragma db object
struct Transit_Trips {
#pragma db id
  long long trip_id{};
#pragma db null
  int dir{};
  long long pattern_id{};
  int seated_capacity{};
  int total_capacity{};
  int design_capacity{};
};

// The times of a trip at one position of its pattern.
#pragma db object no_id
struct Transit_Trips_Schedule {
  long long trip_id{};
  int index{};
  double arrival{};
  double departure{};
};

// A modification of a trip over an interval.
#pragma db object
struct Transit_Trip_Mods {
#pragma db id auto
  int id{};
#pragma db not_null
  std::shared_ptr<Transit_Trips> trip_id{};
#pragma db null
  int begin{};
  int end{};
};

// `Transit_Trip_Mods` with keys in place of the records that it refers to.
#pragma db view object(Transit_Trip_Mods)
struct Transit_Trip_Mods_Row {
  int id{};
  long long trip_id{};
  int begin{};
  int end{};
};

}  // namespace io
}  // namespace velmora
