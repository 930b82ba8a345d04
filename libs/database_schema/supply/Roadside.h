#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A traffic sensor on a directed link.
#pragma db object
struct Sensor {
#pragma db id auto
  int unit_id{};
  std::string sensorType{};
  int link{};
  int dir{};
  float position{};
  std::string collected_info{};
  int logging_interval_seconds{};
};

// A communication unit on a directed link.
#pragma db object
struct RoadSideUnit {
#pragma db id auto
  int unit_id{};
  unsigned int link{};
  unsigned int dir{};
  float position{};
  float power{};
  std::string collected_info{};
  int logging_interval_seconds{};
};

// A traffic sign on a directed link.
#pragma db object
struct Sign {
#pragma db id auto
  unsigned long sign_id{};
  int link{};
  int dir{};
  std::string sign{};
};

}  // namespace io
}  // namespace velmora
