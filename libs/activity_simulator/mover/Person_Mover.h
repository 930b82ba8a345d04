#pragma once

#include <atomic>
#include <memory>

#include "activity_simulator/mover/Own_Bicycle.h"
#include "activity_simulator/mover/Own_Car.h"
#include "core/Execution_Object.h"
#include "core/Model.h"
#include "core/Sub_Iterations.h"
#include "traveler_simulator/Traveller.h"

namespace velmora {
class Journey;
}  // namespace velmora

namespace Person_Components::Implementations {

// Takes a person from one activity to the next, on the person's own event. Between trips it holds only what lasts for a
// tour, and waits for the earliest departure of the schedule; all that a trip needs is in its `Journey`.
//
// Every trip that is begun starts where the person is, and ends once, with a record: at the latest in the last
// iteration that runs, or by `end_all_trips`. For the person's turn, unless it says otherwise. What a `Traveller` is
// asked comes without that, and takes it where it has to.
template <>
class Person_Mover_Implementation<MasterType_IntegratedModel> final : public Traveller {
 public:
  explicit Person_Mover_Implementation(Person& person);
  ~Person_Mover_Implementation();

  // To be called after a trip of the schedule was added, removed or moved.
  void schedule_changed();

  // Ends and records every trip that has set out and is still under way. For after the world has stopped, wherever that
  // was, and the vehicles have let their travellers go.
  static void end_all_trips();

  // Whether the person is about to leave for the activity, or on the way, so that it can't be moved any more.
  bool is_bound_for(const Activity_Plan& activity) const;
  // From the start of the movement until the arrival, but not while waiting for a taxi. Any thread may ask.
  bool is_moving() const { return _is_moving.load(std::memory_order_relaxed); }
  // Of the trip with which the person left home, or rode on after a walk; WALK once back there. Any thread may ask.
  Vehicle_Type_Keys leave_home_mode() const { return _leave_home_mode.load(std::memory_order_relaxed); }

  // For its journey: the next step is `step` at `time`, or now if that has passed, in place of any other. One that
  // falls after the run becomes `end_of_trips`.
  void _Schedule_Load_Event(float time, sub_iteration::Step step);

  std::shared_ptr<io::Person> person_record() const override;
  Activity_Location* home_location() const override;
  std::optional<Activity_Outline> activity_ahead(int n) const override;
  void add_charging_stop(const Charging_Stop& stop) override;
  void trip_mode_changed(Vehicle_Type_Keys mode) override;
  void _Arrive_At_Activity() override;
  Parking* destination_parking() const override;
  void destination_parking(Parking& reserved) override;
  Parking* _check_if_parked_at_destination() override;
  bool borrow_escooter() override;
  void _person_trajectory_update() override;
  void _person_switching_to_transit() override;
  void drive_from_transit_ended() override;

  Own_Car _car;
  Own_Bicycle _bicycle;
  std::atomic<Vehicle_Type_Keys> _leave_home_mode = Vehicle_Type_Keys::WALK;
  std::atomic<bool> _is_moving = false;
  bool _path_logging = false;    // the links of its multimodal paths are recorded
  float _recorded_duration = 0;  // seconds, as the row of the current activity has them

 private:
  static void Movement_Event_Controller(Person* person, Event_Response& response);
  void take_due_steps();
  void take_step(sub_iteration::Step step);
  void load(Revision revision);

  Person& _person;
  std::unique_ptr<Journey> journey_;  // null between trips
  Revision due_ = __revision_omega;
};

}  // namespace Person_Components::Implementations
