#pragma once

#include <cstdint>

#include "core/Model.h"
#include "core/Sub_Iterations.h"
#include "routing/multimodal/Fare_Ledger.h"
#include "scenario_manager/Scenario_Types.h"
#include "transit_agencies_operations/Passenger.h"
#include "traveler_simulator/Multimodal_Trajectory_Unit.h"

namespace velmora {

class Journey;
struct Multimodal_Path;

// Takes a journey along its multimodal trajectory: on foot, through stops and transit vehicles, and to and from cars.
// It fills in what the person experiences on each link. A trip ends on entering its last link. One that can't go on is
// routed anew twice; after that, or without a route, it ends at once with the mode FAIL_REROUTE. A trip that should
// begin in a hailed car and gets none starts over.
//
// The person has nothing to do where a walk or a ride just goes on, so there is no event for such a link: it is entered
// when the next event comes, with the time at which the person got there.
class Multimodal_Movement {
 public:
  using Cause = Scenario_Components::Types::Cause_For_Enroute_Switching;
  using Status = Person_Components::Types::Movement_Status_Keys;

  // The journey's plan has to be routed.
  explicit Multimodal_Movement(Journey& journey);

  void _schedule_person_movements_in_multimodal_network();
  // Takes one of the four multimodal steps. Any other is fatal.
  void move_persons_in_multimodal_network_conditional(sub_iteration::Step step);

  // The person has got a place in the vehicle that it waited for, as that leaves.
  void board_transit_vehicle(Place_On_Board place);
  // The vehicle that the person waited for had no room, or can't come.
  void be_refused();

  // The hailed car has picked the person up; the ride and the walk from it are over.
  void board_hailed_car();
  void leave_hailed_car();
  // No car comes, and the person looks for another way.
  void miss_hailed_car();
  // The ride isn't simulated, and ends when it was planned to.
  void bypass_hailed_car();

  // The run ends while the person is on the way.
  void stop();

  // The plan's current link has just been entered: closes those before it.
  void _person_trajectory_update();
  // A car has entered the last road of its leg.
  void _person_switching_to_transit();
  // Says what the person does from now on, and notes it for the current link.
  void stamp(Status status);

 private:
  void _person_action_at_beginning_of_link();
  void go_on_by_car();
  Trajectory_Unit& skip_to_last_road();
  void act_on_current_link();
  void _move_multimodal_person_to_next_link();
  // When a person who sets out along a unit at `time` enters the next.
  float entry_after(std::int64_t index, float time) const;
  bool just_goes_on_to(std::int64_t index, float time) const;
  // Whether the vehicle that the person is on goes along the unit.
  bool is_same_ride(const Trajectory_Unit& unit) const;
  void enter_links_passed();
  void end_route();

  // Gives up a wait or a ride in transit, if there is one.
  void leave_transit();
  void _person_waiting_at_beginning_of_link();
  void _person_alighting_transit_vehicle();

  void _person_rerouting(Cause cause);
  void take_new_route(const Multimodal_Path& path, Cause cause);
  void _person_unparking();
  void fail(Vehicle_Type_Keys failure);

  Trajectory_Unit& current_unit() const;
  bool is_on_board() const { return status_ == Status::SEATED || status_ == Status::STANDING; }

  Journey& journey_;
  Movement_Plan& plan_;
  Status status_ = Status::NONE;
  std::int64_t last_entered_ = -1;  // the last unit that has its time of entry
  std::int64_t next_action_ = 0;    // the unit at which the person acts next; those before it are passed
  float set_out_ = 0;               // from the current unit

  const Transit_Vehicle_Trip* awaited_ = nullptr;
  Cause reason_to_reroute_ = Cause::EXCESSIVE_WAIT;  // when a wait ends without boarding
  std::int64_t last_ridden_ = -1;                    // a unit of the latest ride
  Fare_Ledger fares_;
  Fare_Ledger::Entry last_boarding_ = Fare_Ledger::no_entry;
};

}  // namespace velmora
