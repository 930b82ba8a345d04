#pragma once

#include <cstdint>
#include <memory>

#include "core/Model.h"
#include "routing/multimodal/Multimodal_Path.h"

namespace Person_Components::Types {

// What a traveller does on a link. The router's leg modes are such keys, with the same numbers.
enum class Movement_Status_Keys : std::int32_t {
  NONE = 0,
  ARRIVED = 1,
  WALKING = 2,
  DRIVING = 3,
  WAITING = 4,
  SEATED = 5,
  STANDING = 6,
  REROUTED = 7,
  IN_TAXI = 8,
  UNPARKING = 9,
  BIKING = 10,
  ON_DOCKLESS_VEHICLE = 11,
  ON_DOCKED_VEHICLE = 12,
};

}  // namespace Person_Components::Types

namespace Movement_Plan_Components::Implementations {

// What a unit of a multimodal trajectory has besides the fields of every unit. Times are seconds.
template <>
class Multimodal_Trajectory_Unit_Implementation<MasterType_IntegratedModel> final {
 public:
  // The measures are those of this link alone, with money in whole cents. Only the boardings, the transfer penalty
  // and the two of ride-hailing count from the start of the trip.
  struct Leg : Path_Measures {
    float start_time = 0;
    Person_Components::Types::Movement_Status_Keys status = {};
  };

  const Transit_Vehicle_Trip* transit_vehicle_trip = nullptr;
  std::int32_t sequence = 0;  // a transit link's position in its pattern; else the router's negative `seq`
  Leg est = {};               // as routed
  Leg exp = {};               // as experienced
};

}  // namespace Movement_Plan_Components::Implementations

namespace velmora {

// Such a part or none. It lies on the heap, so that the millions of units of trips by road stay small, and is copied
// with its unit.
class Multimodal_Part {
 public:
  Multimodal_Part() = default;
  explicit Multimodal_Part(const Multimodal_Trajectory_Unit& part)
      : part_(std::make_unique<Multimodal_Trajectory_Unit>(part)) {}
  Multimodal_Part(const Multimodal_Part& other)
      : Multimodal_Part(other ? Multimodal_Part(*other.part_) : Multimodal_Part()) {}
  Multimodal_Part(Multimodal_Part&&) = default;
  Multimodal_Part& operator=(Multimodal_Part other) noexcept {
    part_.swap(other.part_);
    return *this;
  }

  explicit operator bool() const { return part_ != nullptr; }
  Multimodal_Trajectory_Unit* operator->() { return part_.get(); }
  const Multimodal_Trajectory_Unit* operator->() const { return part_.get(); }

 private:
  std::unique_ptr<Multimodal_Trajectory_Unit> part_;
};

// A whole route until its last link is entered.
struct Route_Totals : Path_Measures {
  float arrival_time = 0;
};

}  // namespace velmora
