#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <optional>
#include <string_view>

#include "activity_simulator/activities/Activity_Types.h"
#include "activity_simulator/activities/Planning_Times.h"
#include "activity_simulator/activities/Timing.h"
#include "core/Allocation.h"
#include "core/Component.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace Activity_Components::Implementations {

// How many plans there have been.
inline std::atomic<std::uint32_t> activityCounter = 0;

}  // namespace Activity_Components::Implementations

namespace velmora {

// The trip to an activity, as far as it is known before the person leaves. Destination and mode are the activity's.
struct Planned_Trip {
  Activity_Location* origin = nullptr;
  float departure = 0;
  bool is_scheduled = false;  // the schedule has accepted it, and the mover will make it
};

// One thing that a person means to do: what, where, when, and how to get there. It is an agent that decides these in
// stages and then enters the schedule. The person's generator makes it, and the person's scheduler owns it.
//
// It is changed only in its person's turn. Other members of the household may read the type, the ids and all that the
// first two groups of functions give, while they hold the household's lock. Times are seconds from the start of the
// run.
class Activity_Plan : public Execution_Object {
 public:
  explicit Activity_Plan(Person& person) : _person(person) {}

  Timing timing() const { return timing_.load(std::memory_order_relaxed); }
  float start_time() const { return timing().start; }
  float duration() const { return timing().duration; }
  float end_time() const { return timing().end(); }
  // Null until it is chosen.
  Activity_Location* location() const { return location_.load(std::memory_order_relaxed); }
  // Of the trip to the activity; SOV until it is chosen.
  Vehicle_Type_Keys mode() const { return mode_.load(std::memory_order_relaxed); }
  // From when its planning starts until it leaves the schedule.
  bool is_valid() const { return is_valid_.load(std::memory_order_relaxed); }
  // Whether the route stage has filled `_trip`.
  bool has_trip() const { return has_trip_.load(std::memory_order_relaxed); }

  // Whether the plan is valid and has nothing left to decide about this.
  bool _Location_Is_Planned() const { return is_planned(Stage::location); }
  bool _Mode_Is_Planned() const { return is_planned(Stage::mode); }
  bool _Start_Is_Planned() const { return is_planned(Stage::start_time); }
  bool _Route_Is_Planned() const { return is_planned(Stage::route); }
  // The mode if it is planned, else `otherwise`.
  Vehicle_Type_Keys planned_mode_or(Vehicle_Type_Keys otherwise) const;
  // Where the trip ends: the location, or the person's home while there is none.
  Activity_Location* destination() const;

  void location(Activity_Location* location) { location_.store(location, std::memory_order_relaxed); }
  void mode(Vehicle_Type_Keys mode) { mode_.store(mode, std::memory_order_relaxed); }
  void timing(Timing timing) { timing_.store(timing, std::memory_order_relaxed); }
  // These follow the rules of `Timing`. The first duration that a plan is given becomes `_initial_duration`.
  void _Start_Time(float start);
  void _Duration(float duration);
  void _End_Time(float end, bool keep_duration);
  // Makes the plan a part of what it was, with a planned duration of its own.
  void become_part(Timing part);
  // The least to which planning may cut the activity.
  float shortest_duration() const;
  // The least that is left of it when the day goes otherwise than planned.
  float least_duration() const;

  // Plans the trip anew, to leave at `now` or later: its origin, expected time and departure, and a later start if the
  // person can't be in time. A trip to where it starts gets the mode NO_MOVE. False if the trip can't be made.
  bool _Update_Movement_Plan(Activity_Location* origin, float now);
  // The departure that was fixed when the plan was made, if it doesn't follow from the start.
  virtual std::optional<float> fixed_departure() const { return std::nullopt; }
  // A movement plan for the trip as it stands, not yet routed.
  Owned<Movement_Plan> make_movement_plan() const;

  // Settles what, where and when, so that no stage is due. Such an activity may be cut to the shortest of all.
  void fix(ACTIVITY_TYPES type, Activity_Location* location, float start, float duration);
  // Takes over what `source` has decided and when it decides the rest, but not its trip.
  void _Copy(const Activity_Plan& source);
  // Logs the state of the planning.
  void Display_Activity(std::string_view label) const;

  // Makes the plan valid, and has it run its stages. It has to be in its person's schedule.
  void _Schedule_Activity_Events();
  // Runs all stages that are due now, of the plans of all members, in a fixed order. The first event that the household
  // has now does this for all, also one that moves a member: planning comes before moving.
  static void run_due_stages(const Household& household);
  // When the plan runs next; never once it has been added to the schedule.
  Revision _Get_Next_Revision() const;
  // Gives the plan up: counts and records why, and takes it out of the schedule.
  void refuse(PLANNING_STATUS status, const Activity_Location* origin = nullptr);
  // For the scheduler, which gives the plan up: it becomes invalid, and frees itself two seconds later.
  void _Free_Activity();

  Person& _person;
  const std::uint32_t _internal_id = ++Activity_Components::Implementations::activityCounter;
  std::int32_t _activity_plan_id = -1;  // its number in the records of its person
  ACTIVITY_TYPES _activity_type = ACTIVITY_TYPES::NONE;
  float _initial_duration = -999;  // negative until there is one
  float _expected_travel_time = 0;
  Planning_Times _planning_times;
  Planned_Trip _trip;
  Person* _involved_person = nullptr;  // whom the person picks up or drops off
  std::uint32_t _escorted_plan = 0;    // the `_internal_id` of the plan to which that one is brought
  // How free the person is in five respects: 0 or 1, and 2 for a stay at home. Element 2 is of the start, 3 of the
  // duration.
  std::array<std::uint8_t, 5> _meta_attributes = {};

 private:
  friend Person_Scheduler;

  // Decides location, mode or start. A plan that is made with all of them has nothing to do.
  virtual void choose(Stage) {}

  static void Activity_Planning_Event_Controller(Activity_Plan* plan, Event_Response& response);
  static void run_due_stages(Person& person);
  bool is_planned(Stage stage) const { return is_valid() && !_planning_times.is_due(stage); }
  bool has_due_stage() const;
  void run_next_stage();
  void schedule_addition_if_planned();
  void _Route_Planning_Event_Handler();
  Activity_Location* origin_of_trip() const;
  void _Add_Activity_To_Schedule_Event_Handler();
  void align_departure();

  std::atomic<bool> is_valid_ = false;
  std::atomic<bool> has_trip_ = false;
  std::atomic<Vehicle_Type_Keys> mode_ = Vehicle_Type_Keys::SOV;
  std::atomic<Timing> timing_ = Timing();
  std::atomic<Activity_Location*> location_ = nullptr;
  Activity_Plan* next_in_schedule_ = nullptr;
};

}  // namespace velmora

namespace Activity_Components::Implementations {

// A plan that is a copy of another.
template <>
class Basic_Activity_Plan_Implementation<MasterType_IntegratedModel> final
    : public Component<Basic_Activity_Plan, Activity_Plan> {
 public:
  using Velmora_Component::Velmora_Component;
};

}  // namespace Activity_Components::Implementations
