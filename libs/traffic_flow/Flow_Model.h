#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "core/Model.h"
#include "traffic_flow/Credit.h"
#include "traffic_flow/Traffic_Interval.h"
#include "traffic_flow/Vehicle_Queue.h"

namespace velmora {

struct Link_Traffic;

// The vehicles that drive along a link, and how they do so. It owns them until they join the queues of their turns at
// the end, or their trips end. There are two: `Mesoscopic_Queues` and, for the Lagrangian model, `Lanes`.
class Flow_Model {
 public:
  using Interval = Traffic_Interval;

  explicit Flow_Model(Link_Traffic& traffic) : traffic_(traffic) {}

  // Takes a vehicle that has come onto the link. This is all that the upstream node may call.
  void accept(std::unique_ptr<Queued_Vehicle> car) { entering_vehicle_queue_.push_back(std::move(car)); }

  // Starts as many of the vehicles that wait at the origin as there is room for. They drive from this step on.
  virtual void load_vehicles(Interval interval, int step) = 0;
  // A vehicle that was accepted after it had looked for parking drives on from this step; from its origin, or from the
  // start of the link.
  virtual void drive_on(const Queued_Vehicle& /*car*/, bool /*from_origin*/, int /*step*/) {}
  // One in the queue of a turn has changed to another turn.
  virtual void _change_turn(const Queued_Vehicle& /*car*/) {}
  // Forgets one that leaves its turn's queue without having crossed the node.
  virtual void _remove_delayed_vehicle(const Queued_Vehicle& /*car*/) {}

  // Takes up a change of the link's lanes or speed.
  virtual void refresh() = 0;

  // Ends an interval: those who came in it now drive with the others.
  virtual void end_interval(Interval interval) = 0;
  // The next interval in which a vehicle may reach the end. Only for a link that has vehicles, of which none waits in
  // the queue of a turn.
  virtual int next_due(Interval interval) const = 0;

  virtual int size() const = 0;
  // The vehicle that is the furthest ahead, or null.
  virtual const Queued_Vehicle* _get_first_vehicle_not_in_any_pocket() const = 0;

  // These three are about vehicles that haven't joined the queues of their turns yet. Lagrangian ones join on entering
  // the link, so there they say nothing.
  // The longer delay of the two that are next to join: one that turns off, and one that doesn't.
  virtual float head_delay(Interval /*interval*/) const { return 0; }
  // The longest delay that a connected one could report: 0 if all are others, and none if there is no vehicle at all.
  virtual std::optional<float> connected_delay(Interval /*interval*/) const { return std::nullopt; }
  // The first connected one that turns off, or null.
  virtual const Queued_Vehicle* first_connected_to_turn() const { return nullptr; }

  // Empties the link, and adds its vehicles to these.
  virtual void take_vehicles(std::vector<Vehicle*>& vehicles) = 0;

 protected:
  Link_Traffic& traffic_;
  Vehicle_Queue entering_vehicle_queue_;
  Credit thru_outflow_credit_;
};

}  // namespace velmora
