#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A land-use code and the kinds of activity that it hosts.
#pragma db object
struct Land_Use {
#pragma db id
  std::string land_use{};
  bool is_home{};
  bool is_work{};
  bool is_school{};
  bool is_discretionary{};
  std::string notes{};
};

// An activity location, attached to the road, walking and bicycle networks.
#pragma db object
struct Location {
#pragma db id
  int location{};
  unsigned int link{};
  unsigned int dir{};
  double offset{};
  double setback{};
  int zone{};
  int area_type{};
  std::string notes{};
  long long popsyn_region{};
  int county{};
  double x{};
  double y{};
  double avg_parking_cost{};
  double res_charging{};
  std::string land_use{};
  unsigned int walk_link{};
  double walk_offset{};
  double walk_setback{};
  unsigned int bike_link{};
  double bike_offset{};
  double bike_setback{};
  int Stop_Flag{};
#pragma db index member(location)
};

// A parking facility near a location.
#pragma db object no_id
struct Location_Parking {
  double distance{};
  int location{};
  int parking{};
};

// A link near a location.
#pragma db object no_id
struct Location_Links {
  double distance{};
  int location{};
  int link{};
};

}  // namespace io
}  // namespace velmora
