// What a host says of a ride-hailing car.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "core/Model.h"
#include "traffic_simulator/places/charging/Battery.h"
#include "traveler_simulator/vehicle/Vehicle_Characteristics.h"

namespace velmora::io {
struct Vehicle;
}

namespace velmora {

// What draws an empty car to a zone. A near zone draws more than a far one.
enum class Reposition_Model : std::uint8_t { none = 0, attraction = 1, revenue_and_surge = 2 };

// A driver's daily shift. Hours are those of the clock, also across midnight. All drivers are there when the run
// starts.
struct Driver_Settings {
  // Whether the driver goes home after a tour that ends at `hour`, until the next shift. After a shift by day one works
  // on until the shift's `revenue` has reached the target, and never goes home if that is 0.
  bool ends_shift(float hour, float revenue) const;

  float start_hour = 0;
  float hours = 24;
  float revenue_target = 0;  // dollars
  Reposition_Model _reposition_model = Reposition_Model::none;
  float _reposition_interval = 900;  // the least seconds from one such trip to the next
};

struct Car_Description {
  std::int32_t id = 0;                                                // unique among all vehicles of the run
  const velmora::Vehicle_Characteristics* characteristics = nullptr;  // they have to outlive the car
  std::shared_ptr<io::Vehicle> record = nullptr;                      // its stored row, for the records of its trips
  Activity_Location* location = nullptr;
  int seats = 4;
  std::optional<Battery> battery = {};         // none unless it is electric
  std::optional<Driver_Settings> driver = {};  // without one it serves all day, and never repositions
  float service_hour = 0;                      // of the clock
};

}  // namespace velmora
