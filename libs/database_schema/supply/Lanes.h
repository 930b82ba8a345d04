#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// Turning or merging lanes along part of a directed link.
#pragma db object
struct Pocket {
#pragma db id auto
  unsigned long pocket{};
  unsigned int link{};
  unsigned int dir{};
  std::string type{};
  int lanes{};
  double length{};
  double offset{};
};

// A restriction on lanes of a directed link.
#pragma db object
struct Lane_Use {
#pragma db id auto
  unsigned long lane_use{};
  int link{};
  int dir{};
  int lanes{};
  int use{};
  int type{};
  int min_type{};
  int max_type{};
  int min_trav{};
  int max_trav{};
  double start{};
  double end{};
  double offset{};
  double length{};
  int toll{};
  double rate{};
  double min_delay{};
  double max_delay{};
};

// A permitted turn from one directed link into the next.
#pragma db object table("Connection")
struct Connect {
#pragma db id auto
  unsigned long conn{};
  unsigned int link{};
  unsigned int dir{};
  unsigned int to_link{};
  int to_dir{};
  std::string lanes{};
  std::string to_lanes{};
  std::string type{};
  int penalty{};
  double speed{};
  int capacity{};
  int in_high{};
  int out_high{};
};

// The columns of `Connect` that make a turn. It is the largest table of a road network.
#pragma db view object(Connect)
struct Connect_Row {
  unsigned long conn{};
  unsigned int link{};
  unsigned int dir{};
  unsigned int to_link{};
  int to_dir{};
  std::string type{};
};

}  // namespace io
}  // namespace velmora
