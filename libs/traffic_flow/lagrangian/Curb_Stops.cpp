// Where trips end on a Lagrangian link: at the start of the pockets, or with a stop at the curb in the middle.
#include <algorithm>
#include <cmath>
#include <utility>

#include "scenario_manager/Scenario.h"
#include "traffic_flow/lagrangian/Lanes.h"
#include "traffic_simulator/Link.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

// Seconds.
float _get_curb_time(const Vehicle& vehicle) {
  const Scenario& scenario = the_scenario();
  if (!scenario.curb_hold_for_curb_time) return 0;
  const Vehicle_Type_Keys mode = vehicle.movement_plan()->mode();
  if (mode == Vehicle_Type_Keys::SOV) return scenario.curb_time_sov_seconds;
  if (mode == Vehicle_Type_Keys::TAXI) return scenario.curb_time_tnc_seconds;
  return is_freight_vehicle(mode) ? scenario.curb_time_freight_seconds : 0;
}

// Whole sub-steps. They are reckoned from the interval, as the length of a sub-step is rounded.
float curb_steps(const Vehicle& vehicle) {
  const Scenario& scenario = the_scenario();
  return std::trunc(_get_curb_time(vehicle) * static_cast<float>(scenario.lagrangian_coordinates_sub_steps) /
                    static_cast<float>(scenario.simulation_interval_length_in_second));
}

// Its trip counts as ended from this moment.
void stop_at_curb(Driver& driver, int step) {
  driver.curb_stop_step = step;
  driver.vehicle->movement_plan()->arrival_time_adjustment = _get_curb_time(*driver.vehicle);
}

}  // namespace

Lanes::File::iterator Lanes::arrive(File& file, File::iterator driver) {
  traffic_._vehicle_arrived(ending_vehicles_.extract(*driver->car));
  return file.erase(driver);
}

void Lanes::end_trip_at_pockets() {
  if (main_lane_.empty() || main_lane_.front().turn) return;
  if (main_lane_.front().position >= pocket_start_) arrive(main_lane_, main_lane_.begin());
}

void Lanes::_process_curb_overtakes(int step) {
  if (ending_vehicles_.empty()) return;
  const Scenario& scenario = the_scenario();
  const float passing = traffic_.capacity_beside_blocked_lanes(static_cast<float>(scenario.curb_lanes_blocked)) /
                        static_cast<float>(scenario.lagrangian_coordinates_sub_steps);
  for (std::size_t i = 0; i < main_lane_.size(); ++i) {
    if (Driver& driver = main_lane_[i]; !driver.turn && !driver.is_at_the_curb() && driver.position > length_ / 2)
      stop_at_curb(driver, step);
    if (!main_lane_[i].is_at_the_curb()) continue;
    const bool overtaken = overtake(i);
    if (overtaken) ++i;
    float& credit = main_lane_[i].overtaking_credit;
    credit = std::min(credit + passing - (overtaken ? 1.0f : 0.0f), 1.0f);
  }
  end_curb_stops(step);
}

// The vehicle that has closed up to a stopped one changes places with it, if there is room ahead.
bool Lanes::overtake(std::size_t stopped) {
  if (stopped + 1 == main_lane_.size()) return false;
  Driver& obstacle = main_lane_[stopped];
  Driver& follower = main_lane_[stopped + 1];
  const float spacing = law_.jam_spacing(num_lanes_);
  const float gap = obstacle.position - follower.position;
  const bool has_room = stopped == 0 || main_lane_[stopped - 1].position - obstacle.position >= 2 * spacing;
  if (gap >= 2 * spacing || follower.speed >= law_.free_flow_speed() || follower.is_at_the_curb() ||
      obstacle.overtaking_credit < 1 || !has_room)
    return false;
  follower.position = obstacle.position + spacing;
  follower.speed = (gap + spacing) / law_.sub_step_length();
  follower.vehicle->replace_state({traffic_.link->uuid, follower.position, follower.speed, follower.step});
  std::swap(obstacle, follower);
  return true;
}

// Where the street has parking, vehicles wait out their stops beside the lane.
void Lanes::end_curb_stops(int step) {
  if (traffic_.link->has_street_parking) {
    std::ranges::copy_if(main_lane_, std::back_inserter(curb_), &Driver::is_at_the_curb);
    std::erase_if(main_lane_, [](const Driver& driver) { return driver.is_at_the_curb(); });
  }
  const auto is_over = [&](const Driver& driver) {
    return static_cast<float>(step - driver.curb_stop_step) >= curb_steps(*driver.vehicle);
  };
  for (File* file : {&main_lane_, &curb_})
    for (auto driver = file->begin(); driver != file->end();)
      driver = driver->is_at_the_curb() && is_over(*driver) ? arrive(*file, driver) : driver + 1;
}

}  // namespace velmora
