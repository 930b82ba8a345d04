// The two queues in which the vehicles of a mesoscopic link wait out their free-flow time.
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Traffic_District.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_simulator/Link.h"

namespace Link_Components::Implementations {
namespace {

using velmora::Queued_Vehicle;
using velmora::Vehicle_Queue;

const Queued_Vehicle* front_if_due(const Vehicle_Queue& queue, float now) {
  return !queue.empty() && queue.front()->exit_time <= now ? queue.front() : nullptr;
}

bool is_full(const Turn_Traffic& turn) { return turn.waiting_vehicles.size() >= turn.queue_capacity; }

}  // namespace

void Link_Traffic::queue_entering_vehicles() {
  while (!entering_vehicle_queue.empty()) {
    Vehicle_Queue& queue = entering_vehicle_queue.front()->turns_off ? turning_vehicle_queue : thru_vehicle_queue;
    queue.push_back(entering_vehicle_queue.pop_front());
  }
}

void Link_Traffic::bring_exits_forward(Interval now) {
  if (vehicles_in_link == 0) return;
  const float latest = now.start + link->link_fftt;
  for (Vehicle_Queue* queue : {&thru_vehicle_queue, &turning_vehicle_queue}) queue->bring_exits_forward(latest);
  district->expect(*this, Interval::first_from(latest));
}

// Through traffic goes as far as the link's credit, and holds up all behind it. A full turn stops only the turning
// traffic, which then takes a lane.
void Link_Traffic::_movement_container_update(Interval now) {
  const auto reach_turn = [&](Vehicle_Queue& queue) {
    count_delay(*queue.front(), now);
    Turn_Traffic& turn = *queue.front()->turn;
    turn._accept_vehicle(queue.pop_front());
  };
  const float credit = thru_outflow_credit.open(now.index, link_capacity);
  int used = 0;
  bool blocked = false;
  while (true) {
    const Queued_Vehicle* const turning = blocked ? nullptr : front_if_due(turning_vehicle_queue, now.start);
    const Queued_Vehicle* const thru = front_if_due(thru_vehicle_queue, now.start);
    if (turning && (!thru || turning->exit_time < thru->exit_time)) {
      blocked = is_full(*turning->turn);
      if (!blocked) reach_turn(turning_vehicle_queue);
    } else if (!thru) {
      break;
    } else if (!thru->turn) {
      ++used;
      _vehicle_arrived(thru_vehicle_queue.pop_front());
    } else if (credit - static_cast<float>(used) > 1 && !is_full(*thru->turn)) {
      ++used;
      reach_turn(thru_vehicle_queue);
    } else {
      blocked = false;  // the lane that turning traffic takes isn't what holds it back
      break;
    }
  }
  thru_outflow_credit.close(blocked ? capacity_beside_blocked_lanes(1) : link_capacity, used);
}

}  // namespace Link_Components::Implementations
