/*
 * Works out a vehicle's speed for one sub-step from the gap ahead, the number of lanes and its
 * last speed. The constructor converts the figures of the link and the scenario once, so a law has
 * to be built anew when the link changes, as Lanes::refresh does. lawful_speed takes the lowest of
 * several limits, which within_bounds may adjust for acceleration and braking. _compute_speed then
 * heeds the host and cuts off negative results; whoever calls lawful_speed directly has to do the
 * latter.
 */
#include "traffic_flow/lagrangian/Speed_Law.h"

#include <algorithm>
#include <cmath>

#include "scenario_manager/Scenario.h"
#include "traffic_flow/lagrangian/Lanes.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

// How a class of vehicles differs from a car: by a factor on its free-flow speed and a divisor of its backward wave.
struct ClassSpecificImpact {
  float speed_factor;
  float wave_divisor;
};

// All classes are alike.
constexpr ClassSpecificImpact vehicle_impact = {1, 1};

}  // namespace

Speed_Law::Speed_Law(const Link& link)
    : free_flow_speed_(vehicle_impact.speed_factor * to_meters_per_second(link.free_flow_speed)),
      wave_speed_(to_meters_per_second(link.backward_wave_speed) / vehicle_impact.wave_divisor),
      lane_jam_density_(
          static_cast<float>(the_scenario().traffic_scale_factor * link.jam_density / meters_in_a_jam_mile)),
      sub_step_length_(velmora::sub_step_length(the_scenario())) {
  const Scenario& scenario = the_scenario();
  if (!scenario.piecewise_linear_fd) return;
  const float gamma = scenario.gamma_piecewise_linear_fd;
  const float speed = to_meters_per_second(link.base_free_flow_speed);
  const auto density =
      static_cast<float>(to_per_meter(link.jam_density) * scenario.traffic_scale_factor * link.base_num_lanes);
  const float capacity = density * speed * wave_speed_ / (speed + wave_speed_);
  const float critical_density = capacity / speed;
  pwl_fd_offset_ = gamma * critical_density * (scenario.beta_piecewise_linear_fd - 1);
  // With a speed of 30 m/s, a critical density of 0.02, a gamma of 0.5 and a beta of 2, the offset
  // is 0.01 and this is 15. The limit in lawful_speed is then 22.5 m/s at a gap of 50 m and
  // reaches 30 at 100 m.
  pwl_fd_speed_ = capacity * gamma / (critical_density * gamma + pwl_fd_offset_);
}

// Vehicles that are on a road when its last lane is closed keep the room of one.
float Speed_Law::jam_density(int lanes) const { return lane_jam_density_ * static_cast<float>(std::max(lanes, 1)); }

float Speed_Law::extra_spacing(const Driver& driver, int lanes) {
  if (driver.spacing_shift == 0) return 0;
  return static_cast<float>(driver.spacing_shift / the_scenario().traffic_scale_factor / std::max(lanes, 1));
}

float Speed_Law::stopping_speed(float distance) {
  return distance > 0 ? std::sqrt(2 * the_scenario().max_dec_meters_per_sec_square * distance) : 0;
}

float Speed_Law::lawful_speed(const Driver& driver, float gap, int lanes, const Driver* leader) const {
  const Scenario& scenario = the_scenario();
  const float jam = jam_density(lanes);
  const float to_jam_spacing = (gap - 1 / jam) / sub_step_length_;  // behind where the one ahead was
  // With a jam density of 0.2 a metre, a wave speed of 4 m/s, sub-steps of 1 s and a gap of 15 m,
  // the first two limits are 10 and 8 m/s. Below the jam spacing of 5 m both are negative.
  float speed = std::min({to_jam_spacing, (jam * gap - 1) * wave_speed_, free_flow_speed_});
  if (scenario.piecewise_linear_fd) speed = std::min(speed, (pwl_fd_offset_ * gap + 1) * pwl_fd_speed_);
  return scenario.lc_bounds_in_acceleration ? within_bounds(speed, driver, gap, lanes, leader) : speed;
}

float Speed_Law::_compute_speed(const Driver& driver, float gap, int lanes, const Driver* leader) const {
  if (the_scenario().piecewise_linear_fd && gap < jam_spacing(lanes)) return 0;  // whatever the host says
  return std::max(heeding_host(lawful_speed(driver, gap, lanes, leader), driver, gap, lanes), 0.0f);
}

float Speed_Law::heeding_host(float speed, const Driver& driver, float gap, int lanes) {
  const Vehicle& vehicle = *driver.vehicle;
  if (!the_scenario().use_traffic_api || !vehicle.api_control) return speed;
  const float wish = vehicle.api_control(driver.speed, gap, speed, lanes, vehicle.api_id);
  // A negative wish changes nothing, and a higher one is cut to the lawful speed, so a host can
  // slow a vehicle but not hurry it.
  return wish >= 0 ? std::min(wish, speed) : speed;
}

float Speed_Law::within_bounds(float speed, const Driver& driver, float gap, int lanes, const Driver* leader) const {
  const Scenario& scenario = the_scenario();
  if (!scenario.piecewise_linear_fd)
    speed = std::min(speed, driver.speed + sub_step_length_ * scenario.max_acc_meters_per_sec_square);

  // Who comes from a faster road brakes down to free flow, and leaves a sub-step of it to the vehicle ahead.
  const float braked = driver.speed - sub_step_length_ * scenario.max_dec_meters_per_sec_square;
  if (speed >= free_flow_speed_ && braked > speed)
    speed = leader ? std::min(braked, gap / sub_step_length_ - free_flow_speed_) : braked;

  if (!leader) return speed;
  // With braking of 4 m/s each second, a leader at 8 m/s needs 8 m to stop. A gap of 29 m and a
  // jam spacing of 5 m then leave the follower 32 m, which allows 16 m/s.
  const float leaders_stop = leader->speed * leader->speed / (2 * scenario.max_dec_meters_per_sec_square);
  return std::min(speed, stopping_speed(leaders_stop + gap - jam_spacing(lanes)));
}

}  // namespace velmora
