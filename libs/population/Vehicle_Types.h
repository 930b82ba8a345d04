#pragma once

#include <cstdint>
#include <map>

#include "io/Database.h"
#include "traveler_simulator/vehicle/Vehicle_Characteristics.h"

namespace velmora {

// The table "Vehicle_Type", with those that it refers to, as vehicles need it.
class Vehicle_Types {
 public:
  struct Type {
    velmora::Vehicle_Characteristics characteristics;
    float battery_capacity = 0;  // watt-hours; 0 unless the vehicle runs on its battery alone
  };

  // A bad row is fatal.
  explicit Vehicle_Types(const io::Database& demand);

  // Null for an id that the table doesn't have.
  const Type* find(std::int64_t id) const;

 private:
  std::map<std::int64_t, Type> types_;
};

}  // namespace velmora
