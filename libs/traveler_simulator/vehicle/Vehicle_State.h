#pragma once

#include <cstdint>
#include <vector>

namespace Vehicle_Components::Types {

// Where a vehicle is at one step of the Lagrangian model.
struct Vehicle_State {
  bool is_valid() const { return link_id != -1; }

  std::int32_t link_id = -1;  // the link's code
  float position = 0;         // metres from its start
  float speed = 0;            // metres a second
  std::int32_t time_step = 0;
};

// Drops the states that tell little: those on the link of the last state that was kept, whose speed is within
// `speed_delta` of it. The first and the last state stay, and with a `speed_delta` of 0 all do.
void _filter_lagrangian_trajectory(std::vector<Vehicle_State>& history, double speed_delta);

}  // namespace Vehicle_Components::Types
