#pragma once

#include <cstdint>
#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A fleet, by name.
#pragma db object
struct Fleet {
#pragma db id auto
  unsigned int fleet{};
  std::string name{};
};

// A kind of powertrain.
#pragma db object
struct Powertrain_Type {
#pragma db id
  std::uint64_t type_id{};
  std::string type{};
};

// A class of vehicles, with its size and performance.
#pragma db object
struct Vehicle_Class {
#pragma db id
  std::uint64_t class_id{};
  std::string class_type{};
  int capacity{};
  double length{};
  double max_speed{};
  double max_accel{};
  double max_decel{};
  int ev_ml_class{};
};

// A kind of fuel.
#pragma db object
struct Fuel_Type {
#pragma db id
  std::uint64_t type_id{};
  std::string type{};
};

// A level of automation, with what it can do.
#pragma db object
struct Automation_Type {
#pragma db id
  std::uint64_t type_id{};
  std::string type{};
  bool acc{};
  bool cacc{};
  bool connected_signal{};
  bool fully_autonomous{};
};

// A level of connectivity.
#pragma db object
struct Connectivity_Type {
#pragma db id
  std::uint64_t type_id{};
  std::string type{};
};

}  // namespace io
}  // namespace velmora
