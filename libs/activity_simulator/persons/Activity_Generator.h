#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "activity_simulator/activities/Activity_Types.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// Something that a person means to do, with whatever is decided already. The rest is chosen at `planning_time`.
struct Intended_Activity {
  ACTIVITY_TYPES type = ACTIVITY_TYPES::OTHER;
  Activity_Location* location = nullptr;
  std::optional<float> start = std::nullopt;
  std::optional<float> duration = std::nullopt;
  std::optional<Vehicle_Type_Keys> mode = std::nullopt;
  float planning_time = 0;
};

}  // namespace velmora

namespace Person_Components::Implementations {

// Makes a person's plans. Each is in the schedule when it is returned, and goes through its stages as the world turns;
// a stage that falls after the end of the run never runs. For the person's turn. Times are seconds from the start.
class General_Activity_Generator_Implementation {
 public:
  explicit General_Activity_Generator_Implementation(Person& person) : person_(person) {}

  // An activity whose open attributes are chosen, a second from now at the earliest. A child that means to drive rides
  // along instead.
  Activity_Plan& _Create_Activity(const Intended_Activity& intended);
  // An activity of which only the mode is open.
  Activity_Plan& _Create_Activity(ACTIVITY_TYPES type, float planning_time, Activity_Location* location, float start,
                                  float duration);
  // A copy of a plan, with a trip of its own.
  Activity_Plan& _Create_Activity(const Activity_Plan& original);
  // A stay at home, whose trip is planned after `routing_delay`.
  Activity_Plan& _Create_Home_Activity(float departure, float start, float duration, Vehicle_Type_Keys mode,
                                       float routing_delay);
  // A stop at the charging station at `location`.
  Activity_Plan& create_charging_activity(float departure, float start, float duration, Activity_Location* location);

  // How many pick-ups and drop-offs it has made. Any thread may ask.
  std::int32_t _pickup_count() const { return pickup_count_.load(std::memory_order_relaxed); }

 private:
  Person& person_;
  std::atomic<std::int32_t> pickup_count_ = 0;
};

}  // namespace Person_Components::Implementations
