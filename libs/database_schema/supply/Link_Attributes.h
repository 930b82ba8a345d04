#pragma once

#include <string>

#include <odb/nullable.hxx>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A new value for one attribute of a link, from a given time on.
#pragma db object
struct Link_Overrides {
#pragma db id
  int link_change_id{};
  int link{};
  std::string field{};  // "speed_ab", "speed_ba", "lanes_ab" or "lanes_ba"
  int data_value{};
  int from_time{};
};

// Lanes of a directed link that are reserved for one use.
#pragma db object no_id
struct Restricted_Lanes {
  int link{};
  int direction{};
  std::string use{};
  int lanes{};
  double speed{};
  double capacity{};
};

// The toll of a directed link during a period.
#pragma db object no_id
struct Toll_Pricing {
  unsigned int link{};
  unsigned int dir{};
  int start_time{};  // seconds from midnight
  int end_time{};
  double price{};
  odb::nullable<double> md_price{};  // medium-duty trucks
  odb::nullable<double> hd_price{};  // heavy-duty trucks
};

// A factor on the capacity of a directed link during a period.
#pragma db object no_id
struct Traffic_Incident {
  unsigned int link{};
  unsigned int dir{};
  int start_time{};
  int end_time{};
  double capacity_scale{};
};

}  // namespace io
}  // namespace velmora
