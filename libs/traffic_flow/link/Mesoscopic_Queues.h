#pragma once

#include <optional>
#include <vector>

#include "traffic_flow/Flow_Model.h"

namespace velmora {

// The mesoscopic model: vehicles wait out the link's free-flow time in one of two queues. Then they join the queues of
// their turns, as far as these have room.
class Mesoscopic_Queues final : public Flow_Model {
 public:
  using Flow_Model::Flow_Model;

  const Vehicle_Queue& thru_vehicle_queue() const { return thru_vehicle_queue_; }
  const Vehicle_Queue& turning_vehicle_queue() const { return turning_vehicle_queue_; }
  const Vehicle_Queue& entering_vehicle_queue() const { return entering_vehicle_queue_; }

  // Moves on those that have reached the end of the link.
  void _movement_container_update(Interval interval);

  void load_vehicles(Interval interval, int step) override;
  void refresh() override;
  void end_interval(Interval interval) override;
  int next_due(Interval interval) const override;
  int size() const override;
  const Queued_Vehicle* _get_first_vehicle_not_in_any_pocket() const override;
  float head_delay(Interval interval) const override;
  std::optional<float> connected_delay(Interval interval) const override;
  const Queued_Vehicle* first_connected_to_turn() const override { return turning_vehicle_queue_.first_connected(); }
  void take_vehicles(std::vector<Vehicle*>& vehicles) override;

 private:
  // 0 without a vehicle.
  float delay_of(const Queued_Vehicle* car, Interval interval) const;
  int vehicles_to_load(Interval interval);

  Vehicle_Queue thru_vehicle_queue_;  // with those whose trips end here
  Vehicle_Queue turning_vehicle_queue_;
  float origin_loading_remainder_ = 0;
};

}  // namespace velmora
