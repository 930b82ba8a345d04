#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// An event on the network; `event` is its kind, such as weather or an accident.
#pragma db object
struct Event_Instance {
#pragma db id auto
  int id{};
  std::string event{};
  float location_x{};
  float location_y{};
  std::string reporter{};
  std::string confidence_level{};
  int time_detected{};
  int expected_duration{};
  bool expired{};
  int start_time{};
  int end_time{};
  std::string note{};
};

// A named value of the `Event_Instance` whose id is `event`.
#pragma db object
struct Event_Variable {
#pragma db id auto
  int id{};
  int event{};
  std::string key{};
  std::string value{};
};

// A link affected by the `Event_Instance` whose id is `event`.
#pragma db object
struct Affected_Link {
#pragma db id auto
  int id{};
  int link{};
  int event{};
};

}  // namespace io
}  // namespace velmora
