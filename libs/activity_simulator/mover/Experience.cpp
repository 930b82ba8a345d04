#include "activity_simulator/mover/Experience.h"

#include <cmath>

#include "core/Clock.h"
#include "routing/Routing_Parameters.h"
#include "routing/multimodal/Mode_Rules.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {
namespace {

using Leg = Multimodal_Trajectory_Unit::Leg;
using Status = Person_Components::Types::Movement_Status_Keys;

void close_ride(const Movement_Plan& plan, Line_Class line, Leg& leg, Status status) {
  if (line == Line_Class::other) return;
  const Routing_Parameters& weights = the_routing_parameters();
  const auto [wait_time, ivt_time] = measures_of(line);
  const float on_board = leg.*ivt_time = leg.time - leg.*wait_time;
  const float weight = line == Line_Class::bus
                           ? weights._ivtWeight
                           : weights.rail_ivt_weight_at(time_of_day(the_scenario(), plan.departed_time));
  leg.standing_pen = status == Status::STANDING ? weights._standWeight * on_board : 0;
  leg.cost += weight * on_board + leg.standing_pen;
}

// The tolls of a hailed car are its operator's.
void close_road(Movement_Plan& plan, Trajectory_Unit& unit) {
  const Routing_Parameters& weights = the_routing_parameters();
  Leg& leg = unit.multimodal->exp;
  const bool is_hailed = is_tnc_and_transit(plan.mode());
  const float toll = is_hailed ? 0 : unit.link->toll_auto;
  leg.car_time = leg.time;
  leg.cost += leg.time * (is_hailed ? weights._tncWeight : weights._carWeight) + toll / weights.VOT_sov * 3600;
  charge(plan, unit, toll);
  if (is_drive_to_from_transit(plan.mode())) leg.status = Status::DRIVING;
}

void close_unit(Movement_Plan& plan, Trajectory_Unit& unit, Status status, float time) {
  const Routing_Parameters& weights = the_routing_parameters();
  const bool by_rail = is_rail_enforced(plan.mode());
  Leg& leg = unit.multimodal->exp;
  leg.time = time - leg.start_time;
  if (unit.link->is_transit()) {
    close_ride(plan, line_class(unit.link->link_type), leg, status);
  } else if (unit.link->is_road()) {
    close_road(plan, unit);
  } else if (unit.link->link_type == Link_Components::Types::WALK) {
    leg.walk_time = leg.time;
    leg.cost += leg.time * (by_rail ? weights._rail_walkWeight : weights._walkWeight);
  } else {
    leg.bike_time = leg.time;
    leg.cost += leg.time * (by_rail ? weights._rail_bikeWeight : weights._bikeWeight);
  }
}

}  // namespace

void enter_unit(Movement_Plan& plan, std::int64_t index, Status status, float time) {
  Trajectory_Unit& unit = plan.trajectory_container[index];
  Leg& leg = unit.multimodal->exp;
  unit.enter_time = leg.start_time = time;
  if (index == 0) return;
  Trajectory_Unit& before = plan.trajectory_container[index - 1];
  leg.wait_count = before.multimodal->exp.wait_count;
  leg.transfer_pen = before.multimodal->exp.transfer_pen;
  close_unit(plan, before, status, time);
}

void note_hailed_ride(Movement_Plan& plan, std::int64_t first) {
  const Routing_Parameters& weights = the_routing_parameters();
  for (std::int64_t i = first; i < plan.current_trajectory_index; ++i) {
    Leg& leg = plan.trajectory_container[i].multimodal->exp;
    leg.time = leg.car_time = plan.trajectory_container[i + 1].multimodal->exp.start_time - leg.start_time;
    leg.cost += weights._tncWeight * leg.time + leg.monetary_cost / weights.VOT_sov * 3600;
  }
}

void note_boarding(Trajectory_Unit& unit) {
  Leg& leg = unit.multimodal->exp;
  leg.transfer_pen += penalty_of_boarding(++leg.wait_count, the_routing_parameters().transferPenalty);
  const Line_Class line = line_class(unit.link->link_type);
  if (line != Line_Class::other) leg.*measures_of(line).wait_time = now() - leg.start_time;
}

void charge(Movement_Plan& plan, Trajectory_Unit& unit, float dollars) {
  const float rounded = std::round(100 * dollars) / 100;
  unit.multimodal->exp.monetary_cost += rounded;
  plan.total_money += rounded;
}

}  // namespace velmora
