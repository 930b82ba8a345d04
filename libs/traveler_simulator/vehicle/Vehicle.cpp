// A vehicle's making, its driver and its states.
#include "traveler_simulator/vehicle/Vehicle.h"

#include <utility>

#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle_Draws.h"
#include "traveler_simulator/vehicle/Vehicle_Map.h"

namespace Vehicle_Components::Implementations {
namespace {

bool draw_informed(std::int32_t id) {
  return draw(Vehicle_Draw::realtime_information, id) < the_scenario().realtime_informed_vehicle_market_share;
}

bool draw_path_recording(std::int32_t id) {
  const Scenario& scenario = the_scenario();
  if (scenario.use_vehicle_tracking_list) return scenario.vehicle_tracking_list.contains(id);
  return draw(Vehicle_Draw::path_sample, id) < scenario.vehicle_trajectory_sample_rate;
}

}  // namespace

Vehicle::Vehicle_Implementation(std::int32_t id, Vehicle_Use use, const Vehicle_Characteristics& characteristics,
                                std::shared_ptr<io::Vehicle> record)
    : record(std::move(record)),
      vehicle_id(id),
      use(use),
      realtime_informed(draw_informed(id)),
      records_path(draw_path_recording(id)),
      characteristics_(&characteristics) {}

Vehicle::~Vehicle_Implementation() {
  if (is_in_vehicle_map) Vehicle_Map::instance().remove(*this);
}

void Vehicle::make_electric(const Battery& battery, bool home_charger) {
  powertrain = std::make_unique<EV_Powertrain>(*this, battery, home_charger);
}

void Vehicle::follow(Movement_Plan& plan) {
  plan_ = &plan;
  plan.vehicle = this;
}

void Vehicle::follow(std::unique_ptr<Movement_Plan> plan) {
  own_plan_ = std::move(plan);
  follow(*own_plan_);
}

// Null if the plan is somebody else's.
std::unique_ptr<Movement_Plan> Vehicle::release_plan() {
  plan_ = nullptr;
  return std::move(own_plan_);
}

bool Vehicle::_Assign_To_Person(Traveller& driver) {
  const ScopedLock guard(state_lock_);
  if (driver_ && driver_ != &driver) return false;
  driver_ = &driver;
  if (powertrain) powertrain->end_home_charging();
  return true;
}

void Vehicle::release_driver() {
  const ScopedLock guard(state_lock_);
  driver_ = nullptr;
}

Traveller* Vehicle::driver() const {
  const ScopedLock guard(state_lock_);
  return driver_;
}

Vehicle::State Vehicle::_get_state() const {
  const ScopedLock guard(state_lock_);
  return current_state_;
}

Vehicle::State Vehicle::_get_state(int time_step) const {
  const ScopedLock guard(state_lock_);
  for (const State& state : {current_state_, previous_state_})
    if (state.is_valid() && state.time_step == time_step) return state;
  return {};
}

void Vehicle::_set_state(const State& state) {
  const ScopedLock guard(state_lock_);
  if (history_) history_->push_back(state);
  previous_state_ = std::exchange(current_state_, state);
}

void Vehicle::replace_state(const State& state) {
  const ScopedLock guard(state_lock_);
  current_state_ = state;
}

std::vector<Vehicle::State> Vehicle::take_state_history() {
  const ScopedLock guard(state_lock_);
  const auto history = std::move(history_);
  return history ? std::move(*history) : std::vector<State>();
}

void Vehicle::start_states(const Link& link, int departure_step) {
  const Scenario& scenario = the_scenario();
  const bool keeps_history = records_path && scenario.write_lc_traffic_trajectory &&
                             link.traffic_flow_model == Link_Components::Types::Traffic_Flow_Model::LAGRANGIAN;
  const ScopedLock guard(state_lock_);
  previous_state_ = {};
  current_state_ = {.link_id = link.uuid,
                    .position = scenario.traffic_midblock_start_end ? 0.5f * link.length : 0,
                    .time_step = departure_step};
  history_ = keeps_history ? std::make_unique<std::vector<State>>(1, current_state_) : nullptr;
}

}  // namespace Vehicle_Components::Implementations
