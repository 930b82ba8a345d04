#pragma once

#include "core/Model.h"

namespace velmora {

struct Driver;

// How fast a vehicle drives, given the room ahead of it and the link's fundamental diagram. In metres and seconds.
class Speed_Law {
 public:
  explicit Speed_Law(const Link& link);

  // For the next sub-step, with `gap` to the vehicle ahead on a road of so many lanes. With bounds on acceleration it
  // can stop behind `leader`, if there is one. Below 0 it stands.
  float lawful_speed(const Driver& driver, float gap, int lanes, const Driver* leader) const;
  // The same where a host that controls the vehicle may slow it down.
  float _compute_speed(const Driver& driver, float gap, int lanes, const Driver* leader) const;

  // No more than the host allows, if it controls the vehicle.
  static float heeding_host(float speed, const Driver& driver, float gap, int lanes);

  // The speed from which the brakes stop a vehicle within this distance.
  static float stopping_speed(float distance);

  float free_flow_speed() const { return free_flow_speed_; }
  float sub_step_length() const { return sub_step_length_; }
  // From one car to the next in a jam on so many lanes, all in one file; and what a longer vehicle adds to it.
  float jam_spacing(int lanes) const { return 1 / jam_density(lanes); }
  static float extra_spacing(const Driver& driver, int lanes);

 private:
  float jam_density(int lanes) const;
  float within_bounds(float speed, const Driver& driver, float gap, int lanes, const Driver* leader) const;

  float free_flow_speed_;
  float wave_speed_;
  float lane_jam_density_;
  float sub_step_length_;
  // The branch of a piecewise-linear diagram between free flow and the backward wave.
  float pwl_fd_offset_ = 0;
  float pwl_fd_speed_ = 0;
};

}  // namespace velmora
