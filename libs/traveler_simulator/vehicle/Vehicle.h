#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "traveler_simulator/vehicle/Vehicle_Characteristics.h"
#include "traveler_simulator/vehicle/Vehicle_State.h"

namespace velmora {
namespace io {
struct Vehicle;
}
struct Battery;

// Who a vehicle belongs to. Only a household's looks for parking.
enum class Vehicle_Use : std::uint8_t { other, household, fleet, freight };

enum class Vehicle_Status : std::uint8_t { unused, in_origin_queue, in_network, unloaded, parked };

// Why a trip wasn't driven to its end. The numbers are those of the column "has_artificial_trip".
enum class Artificial_Trip : std::uint8_t {
  no = 0,
  not_simulated = 1,
  removed_by_congestion = 2,
  stuck_on_link = 3,
  stuck_at_origin = 4,
};
constexpr bool is_stuck(Artificial_Trip why) {
  return why == Artificial_Trip::stuck_on_link || why == Artificial_Trip::stuck_at_origin;
}

// A host's say in a vehicle's speed, in metres a second: no more than the answer, unless that is negative.
using Speed_Control = float (*)(float speed, float gap, float free_speed, int lanes, int api_id);

}  // namespace velmora

namespace Vehicle_Components::Implementations {

// A road vehicle, which follows the trajectory of a movement plan. It has no event of its own: the traffic model moves
// it, on one thread at a time, and queues it on the link that a move returns. A vehicle that acts by itself derives
// from this class, after its component base, and overrides the two hooks.
template <>
class Vehicle_Implementation<MasterType_IntegratedModel> {
 public:
  using State = Types::Vehicle_State;

  // No two vehicles of a run may have the same `id`: with the seed it decides the vehicle's draws, the first of which
  // are whether it is informed and whether its paths are recorded. `characteristics` has to outlive the vehicle.
  Vehicle_Implementation(std::int32_t id, Vehicle_Use use, const Vehicle_Characteristics& characteristics,
                         std::shared_ptr<io::Vehicle> record = nullptr);
  virtual ~Vehicle_Implementation();

  // Gives it a `powertrain`, before its first trip.
  void make_electric(const Battery& battery, bool home_charger = false);

  // Makes a plan the vehicle's trip until that ends. The first form leaves it with its owner. The second releases it
  // once the trip is recorded, or, with `keep_after_record`, holds on to it for a further trip.
  void follow(Movement_Plan& plan);
  void follow(std::unique_ptr<Movement_Plan> plan);
  // Null between trips.
  Movement_Plan* movement_plan() const { return plan_; }

  // Gives the vehicle to a driver, which ends its charging at home; false if it has another. For any thread.
  bool _Assign_To_Person(Traveller& driver);
  void release_driver();
  Traveller* driver() const;

  // Starts the drive on the plan's next link, with a state stamped `departure_step`. If there is no such link it
  // returns null, and has ended the trip as `_unload` does.
  Link* _move_to_origin_link(int departure_step = 0);
  // Leaves the current link for the next; fatal if there is none. The rest of the route may change on entering it,
  // unless the vehicle `looks_for_parking`.
  Link* _move_to_next_link();
  // Looks for another way from the current link than by the next one, which has closed. The route changes if there is.
  bool find_way_round(Link& closed);
  // Takes a vehicle that is stuck to the last road of its drive, and marks the trip as removed by congestion.
  Link* _jump_to_last_road_link();

  // The route of one that `looks_for_parking` is open until it has looked and ended its search. Those who look in the
  // same interval do so one after the other, by their drivers' ids; then any thread may have them go on.
  void look_for_parking();
  void end_parking_search();

  // The vehicle has arrived on the last road of its drive: the driver goes on by transit, or it is unloaded.
  void end_drive();
  // Ends the trip wherever the vehicle is, and marks it with `why`.
  void abandon(Artificial_Trip why);
  // Ends the trip: the vehicle parks, or its plan arrives. After any of these three, plan and vehicle may be gone.
  void _unload();

  // Leaves the vehicle in a facility, on its reservation if it has one, and takes it out again, which records the stay.
  // A household's car needs a driver for that.
  void park_at(Parking& facility);
  void unpark_from(Parking& facility);

  // The last two states. Any thread may read them while the one that moves the vehicle writes.
  State _get_state() const;
  // The one of this step; not valid if neither is.
  State _get_state(int time_step) const;
  void _set_state(const State& state);
  // Corrects the current state, and leaves the one before.
  void replace_state(const State& state);
  // Hands out the states of the trip, which are kept only where they are to be written.
  std::vector<State> take_state_history();

  const Vehicle_Characteristics& characteristics() const { return *characteristics_; }

  // Set by the traffic API. A vehicle that is under its control is reported to `api_unload_callback` when it unloads.
  static inline void (*api_unload_callback)(int api_id) = nullptr;
  Speed_Control api_control = nullptr;

  const std::shared_ptr<io::Vehicle> record;  // what the records of its trips name; may be null
  std::unique_ptr<EV_Powertrain> powertrain;  // null unless it is electric
  const std::int32_t vehicle_id;
  std::int32_t api_id = vehicle_id;
  std::int32_t _parking_choice_id = -1;  // of the choice that its next stay comes from

  const Vehicle_Use use;
  Vehicle_Status status = Vehicle_Status::unused;
  Artificial_Trip artificial_trip = Artificial_Trip::no;
  bool realtime_informed;
  bool records_path;
  // The battery's watt-hours; -1 without one.
  float energy_level() const;

  bool is_in_vehicle_map = false;
  bool looks_for_parking = false;

 protected:
  // The plan's current link has just been entered; the rest of the route may be replaced.
  virtual void entered_link() {}
  // The last thing that an unloading vehicle does: it may be destroyed here.
  virtual void unloaded() {}

 private:
  void start_states(const Link& link, int departure_step);
  void leave_link();
  Link* enter_next_link();
  void consider_switching();
  void leave_network();
  bool has_to_park() const;
  bool may_park_here() const;
  std::unique_ptr<Movement_Plan> release_plan();

  std::int32_t last_switch_time_ = 0;  // second of the day
  mutable Spin_Lock state_lock_ = 0;   // guards the driver and the states
  const Vehicle_Characteristics* characteristics_;
  Movement_Plan* plan_ = nullptr;
  std::unique_ptr<Movement_Plan> own_plan_;
  Traveller* driver_ = nullptr;
  State current_state_;
  State previous_state_;
  std::unique_ptr<std::vector<State>> history_;
};

}  // namespace Vehicle_Components::Implementations
