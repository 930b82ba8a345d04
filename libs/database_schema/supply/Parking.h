#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A parking facility, attached to the road and walking networks.
#pragma db object
struct Parking {
  int zone{};
  int space{};
#pragma db id
  int parking{};
  int setback{};
  unsigned int walk_link{};
  unsigned int link{};
  double offset{};
  double walk_offset{};
  std::string type{};
  unsigned int dir{};
  int num_escooters{};
  int close_time{};
#pragma db index member(parking)
};

// A rule of a parking facility.
#pragma db object
struct Parking_Rule {
#pragma db id
  int parking_rule{};
  int parking{};
  int rule_type{};
  int rule_priority{};
  float min_cost{};
  float min_duration{};  // s
  float max_duration{};  // s
};

// The price of a rule for a window of entry times.
// Real files repeat the key, a row for each rule and window of a facility, so no session may merge rows by it.
#pragma db object session(false)
struct Parking_Pricing {
#pragma db id auto
  int parking{};
  int parking_rule{};
  int entry_start{};
  int entry_end{};
  float price{};
};

}  // namespace io
}  // namespace velmora
