#include "traffic_flow/link/Mesoscopic_Queues.h"

#include <algorithm>
#include <cmath>

#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Traffic_District.h"
#include "traffic_flow/Traffic_Draws.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_simulator/Link.h"

namespace velmora {
namespace {

const Queued_Vehicle* front_if_due(const Vehicle_Queue& queue, float time) {
  return !queue.empty() && queue.front()->exit_time <= time ? queue.front() : nullptr;
}

bool is_full(const Turn_Traffic& turn) { return turn.waiting_vehicles.size() >= turn.queue_capacity; }

}  // namespace

void Mesoscopic_Queues::load_vehicles(Interval interval, int step) {
  for (int count = std::min(vehicles_to_load(interval), traffic_.origin_vehicle_queue().size()); count > 0; --count)
    traffic_.load_vehicle(interval, step);
}

// The room that upstream has left in this interval, rounded up. What that takes too much, later intervals pay back.
int Mesoscopic_Queues::vehicles_to_load(Interval interval) {
  const float vehicles = std::clamp(traffic_.room_for_origin(interval), 0.0f, most_vehicles);
  if (the_scenario().rng_type == Scenario_Components::Types::RngType::RANDOM) {
    const float fraction = vehicles - std::trunc(vehicles);
    const bool one_more =
        fraction > negligible_fraction || fraction > draw(Traffic_Draw::loading, traffic_.link->uuid, interval.index);
    return static_cast<int>(vehicles) + (one_more ? 1 : 0);
  }
  const float balance = vehicles + origin_loading_remainder_;
  const int count = balance < 0 ? 0 : static_cast<int>(balance) + 1;
  origin_loading_remainder_ = balance - static_cast<float>(count);
  return count;
}

void Mesoscopic_Queues::end_interval(Interval) {
  while (!entering_vehicle_queue_.empty()) {
    Vehicle_Queue& queue = entering_vehicle_queue_.front()->turns_off ? turning_vehicle_queue_ : thru_vehicle_queue_;
    queue.push_back(entering_vehicle_queue_.pop_front());
  }
}

// A road that has become faster is so for those who are on it too.
void Mesoscopic_Queues::refresh() {
  if (traffic_.counts().vehicles_in_link == 0) return;
  const float latest = Interval::current().start + traffic_.link->link_fftt;
  for (Vehicle_Queue* queue : {&thru_vehicle_queue_, &turning_vehicle_queue_}) queue->bring_exits_forward(latest);
  traffic_.district->expect(traffic_, Interval::first_from(latest));
}

// Through traffic goes as far as the link's credit, and holds up all behind it. A full turn stops only the turning
// traffic, which then takes a lane. Who has waited too long goes up to the turn without credit: only there can it be
// removed, and a road that has closed never gives any.
void Mesoscopic_Queues::_movement_container_update(Interval interval) {
  const auto reach_turn = [&](Vehicle_Queue& queue) {
    traffic_.count_delay(*queue.front(), interval);
    Turn_Traffic& turn = *queue.front()->turn;
    turn._accept_vehicle(queue.pop_front());
  };
  const float credit = thru_outflow_credit_.open(interval.index, traffic_._get_capacity());
  int used = 0;
  bool blocked = false;
  while (true) {
    const Queued_Vehicle* const turning = blocked ? nullptr : front_if_due(turning_vehicle_queue_, interval.start);
    const Queued_Vehicle* const thru = front_if_due(thru_vehicle_queue_, interval.start);
    if (turning && (!thru || turning->exit_time < thru->exit_time)) {
      blocked = is_full(*turning->turn);
      if (!blocked) reach_turn(turning_vehicle_queue_);
    } else if (!thru) {
      break;
    } else if (!thru->turn) {
      ++used;
      traffic_._vehicle_arrived(thru_vehicle_queue_.pop_front());
    } else if (credit - static_cast<float>(used) > 1 && !is_full(*thru->turn)) {
      ++used;
      reach_turn(thru_vehicle_queue_);
    } else if (traffic_.has_waited_too_long(*thru, interval) && !is_full(*thru->turn)) {
      thru->turn->_accept_vehicle(thru_vehicle_queue_.pop_front());  // its delay says nothing about driving here
    } else {
      blocked = false;  // the lane that turning traffic takes isn't what holds it back
      break;
    }
  }
  thru_outflow_credit_.close(blocked ? traffic_.capacity_beside_blocked_lanes(1) : traffic_._get_capacity(), used);
}

float Mesoscopic_Queues::delay_of(const Queued_Vehicle* car, Interval interval) const {
  return car ? traffic_.delay_of(*car, interval) : 0;
}

float Mesoscopic_Queues::head_delay(Interval interval) const {
  return std::max(delay_of(thru_vehicle_queue_.front(), interval), delay_of(turning_vehicle_queue_.front(), interval));
}

std::optional<float> Mesoscopic_Queues::connected_delay(Interval interval) const {
  if (size() == 0) return std::nullopt;
  return std::max(delay_of(thru_vehicle_queue_.first_connected(), interval),
                  delay_of(turning_vehicle_queue_.first_connected(), interval));
}

int Mesoscopic_Queues::next_due(Interval) const {
  return Interval::first_from(_get_first_vehicle_not_in_any_pocket()->exit_time);
}

int Mesoscopic_Queues::size() const {
  return entering_vehicle_queue_.size() + thru_vehicle_queue_.size() + turning_vehicle_queue_.size();
}

const Queued_Vehicle* Mesoscopic_Queues::_get_first_vehicle_not_in_any_pocket() const {
  const Queued_Vehicle* const turning = turning_vehicle_queue_.front();
  const Queued_Vehicle* const thru = thru_vehicle_queue_.front();
  return !turning || (thru && thru->exit_time < turning->exit_time) ? thru : turning;
}

void Mesoscopic_Queues::take_vehicles(std::vector<Vehicle*>& vehicles) {
  for (Vehicle_Queue* queue : {&thru_vehicle_queue_, &turning_vehicle_queue_, &entering_vehicle_queue_})
    queue->move_to(vehicles);
}

}  // namespace velmora
