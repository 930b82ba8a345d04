/*
 * Turns the drive over a plan's current link into an energy figure by a regression, a flat rate
 * per mile or a trained model. `energy_on_current_link` picks the way, and for the model it first
 * has `energy_features` lay out the input row. The regression and the row both read the delay
 * experienced up to the call, so the plan must still stand on the link when they run. Plan and
 * vehicle are only read here.
 */
#include "traveler_simulator/powertrain/Link_Energy.h"

#include <algorithm>
#include <tuple>

#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {
namespace {

// How a link is driven, in metres and seconds; all 0 for one that isn't there.
struct Passage {
  Passage() = default;
  // Speeds are capped at `top_speed`. With 500 m, a `link_fftt` of 25 s, a delay of 25 s and a cap
  // of 15, `free_speed` is 20 cut to 15, while `speed` is 500 / 50 = 10.
  Passage(const Link& link, float seconds_late, float top_speed)
      : length(link.length),
        delay(seconds_late),
        free_speed(std::min(length / link.link_fftt, top_speed)),
        speed(std::min(length / (link.link_fftt + delay), top_speed)) {}

  float length = 0;
  float delay = 0;
  float free_speed = 0;
  float speed = 0;
};

const Link* link_of(const Trajectory_Unit* unit) { return unit ? unit->link : nullptr; }

// The terms are summed in this order and precision.
float regression(const Movement_Plan& plan, const Vehicle_Characteristics& vehicle) {
  const Link& link = *plan._current_link();
  const float delay = plan._get_current_link_experienced_delay();
  const float time = link.link_fftt + delay;
  const float speed = link.length / time;
  const float limit = to_meters_per_second(link.speed_limit);
  const auto [k1, k2, k3, k4] = vehicle.energy_parameters;

  float sum =
      2.8277f + 1.5614f * speed - 0.62697f * limit - 16.241f * (speed / limit) + 0.2685f * delay + 0.22202f * time;
  // Neighbour terms are left out at the ends of a route. With limits of 20 here and 15 before, the
  // difference adds 1.8804 * 5 = 9.402; the same step down to the next link subtracts 3.0848 * 5 =
  // 15.424.
  if (const Link* const previous = link_of(plan.get_nth_unit(-1)))
    sum = sum + 1.8804f * (limit - to_meters_per_second(previous->speed_limit)) + 0.0012013f * previous->length;
  if (const Link* const next = plan._next_link())
    sum = sum - 3.0848f * (limit - to_meters_per_second(next->speed_limit)) + 0.0050522f * next->length;
  sum = sum + 0.13601f * link.length + 0.078682f * k2 - 14.294f * k4;
  // The `k1` term is computed in double, the `k3` product in float and then widened, and the total
  // is rounded to float once, at the end.
  return static_cast<float>(double{sum} + 0.0014618999557569623 * k1 + double{0.000017298f * k3});
}

}  // namespace

float energy_on_current_link(const Movement_Plan& plan, const Vehicle_Characteristics& vehicle) {
  const Scenario& scenario = the_scenario();
  const Link& link = *plan._current_link();
  if (!link.is_road()) return 0;
  // A speed limit of 0 says nothing of how the vehicle has driven on the road, which came to a standstill later.
  const bool stands_still = link.speed_limit <= 0;
  if (!scenario.use_ML_model_for_battery_discharge && !stands_still) return regression(plan, vehicle);
  if (scenario.EV_fixed_consumption || stands_still)
    return meters_to_miles(link.length * scenario.EV_default_Wh_per_mile.value());
  return the_network()._ml_model->_do_ML_inference_by_thread(energy_features(plan, vehicle));
}

std::array<float, Energy_Model::feature_count> energy_features(const Movement_Plan& plan,
                                                               const Vehicle_Characteristics& vehicle) {
  const Link& link = *plan._current_link();
  const float top_speed = to_meters_per_second(link.free_flow_speed);
  const bool is_first = plan.current_trajectory_index == 0;
  // True on the last two units. On the second last, `after` therefore stays all 0 although a next
  // link exists.
  const bool is_near_end = !plan.get_nth_unit(2);

  const Passage here(link, plan._get_current_link_experienced_delay(), top_speed);
  const Trajectory_Unit* const previous = plan.get_nth_unit(-1);
  // The earlier link's delay is the one stored when the vehicle left it. Its speed is capped by
  // the current link's free flow speed, not by its own.
  const Passage before =
      previous && previous->link->is_road() ? Passage(*previous->link, previous->delayed_time, top_speed) : Passage();
  // The next link has not been driven yet, so its delay is 0 and its two speeds are equal.
  const Passage after =
      !is_near_end && plan._next_link()->is_road() ? Passage(*plan._next_link(), 0, top_speed) : Passage();

  const auto flag = [](bool is_set) { return is_set ? 1.0f : 0.0f; };
  // clang-format off
  const std::array of_trip = {
      static_cast<float>(plan.current_trajectory_index), plan.get_nth_unit(0)->enter_time,
      here.length, here.delay, link.link_fftt,
      here.free_speed, top_speed, here.speed,
      1 - here.free_speed / top_speed, 1 - here.speed / top_speed,
      flag(is_first), flag(is_near_end),
      before.free_speed, after.free_speed, here.free_speed - before.free_speed, here.free_speed - after.free_speed,
      before.speed, after.speed, here.speed - before.speed, here.speed - after.speed,
      before.length, after.length, here.length - before.length, here.length - after.length,
      flag(here.delay > 0), flag(is_first || before.delay > 0)};
  // clang-format on

  std::array<float, Energy_Model::feature_count> features;
  // The array starts uninitialised, so the three parts must fill it exactly; a new feature that
  // changes the total stops the build here.
  static_assert(std::tuple_size_v<decltype(vehicle.energy_codes)> +
                    std::tuple_size_v<decltype(vehicle.energy_features)> + of_trip.size() ==
                features.size());
  // The model takes values by position: codes, then vehicle features, then the trip, each part
  // starting where the last one ended.
  auto out = std::ranges::transform(vehicle.energy_codes, features.begin(), [](int code) {
               return static_cast<float>(code);
             }).out;
  out = std::ranges::copy(vehicle.energy_features, out).out;
  std::ranges::copy(of_trip, out);
  return features;
}

}  // namespace velmora
