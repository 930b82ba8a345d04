#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

#include "activity_simulator/activities/Activity_Plan.h"
#include "core/Allocation.h"
#include "core/Model.h"
#include "core/Revision.h"
#include "core/World.h"

namespace velmora {

// The minutes of a visit home between two activities, and of the trip that goes straight on. A day where unknown.
struct Home_Visit {
  float to_home = 1440;
  float from_home = 1440;
  float direct = 1440;
  float stay = 1440;
};

}  // namespace velmora

namespace Person_Components::Implementations {

// A person's activity plans, and the activity that the person is doing or did last.
//
// It is changed only in the person's turn, and takes the household's lock for that by itself. Its questions may be
// asked in the person's turn, or by another member who holds the household's lock; they take no lock. They see only
// plans whose start is planned and, with `route_planned`, that have their trip. Times are seconds from the start.
class General_Person_Scheduler_Implementation {
 public:
  // Goes through the plans in the order in which they were made.
  class Iterator {
   public:
    using value_type = Activity_Plan;
    using difference_type = std::ptrdiff_t;

    explicit Iterator(Activity_Plan* plan = nullptr) : plan_(plan) {}
    Activity_Plan& operator*() const { return *plan_; }
    Iterator& operator++() { return *this = Iterator(plan_->next_in_schedule_); }
    Iterator operator++(int) { return std::exchange(*this, Iterator(plan_->next_in_schedule_)); }
    bool operator==(const Iterator&) const = default;

   private:
    Activity_Plan* plan_;
  };

  explicit General_Person_Scheduler_Implementation(Person& person) : person_(person) {}
  General_Person_Scheduler_Implementation(const General_Person_Scheduler_Implementation&) = delete;
  ~General_Person_Scheduler_Implementation();

  Iterator begin() const { return Iterator(first_); }
  Iterator end() const { return Iterator(); }
  // How many plans the person has ever had.
  std::int32_t _activity_count() const { return activity_count_; }
  // A copy of the plan at which the person arrived last, without its trip; null before the first arrival.
  Activity_Plan* _Current_Activity() const { return current_activity_.get(); }

  // The neighbours of a plan in the order of start, end and id, among those that have their trip; or null. The previous
  // one may be the current activity, and none that starts after the planning day comes next. A null plan is fatal.
  Activity_Plan* _next_activity_plan(const Activity_Plan* plan) const;
  Activity_Plan* _previous_activity_plan(const Activity_Plan* plan) const;
  // The first plan that starts after `time`, and the last that doesn't, which may be the current activity; or null.
  Activity_Plan* _next_activity_plan_by_time(float time, bool route_planned) const;
  Activity_Plan* _previous_activity_plan_by_time(float time, bool route_planned) const;
  // Of the plans whose trips have been accepted, the one that leaves first, or null. Only in the person's turn.
  Activity_Plan* earliest_trip() const;

  // The parts of a window that nothing but stays at home take: their starts and ends in minutes, in order.
  std::vector<std::pair<float, float>> _Schedule_Gaps_In_Range(float start, float end) const;
  // The same into `gaps`, whose memory is used again.
  void _Schedule_Gaps_In_Range(float start, float end, std::vector<std::pair<float, float>>& gaps) const;
  // The share of a window that is taken, despite the name, by activities other than stays at home.
  float _Percent_Free_Time_In_Schedule(float start, float end) const;

  // Where the trip to a plan starts, and where the person goes after it: home if there is time for a visit, or if the
  // car is needed next. A null plan is fatal.
  Activity_Location* _previous_location(const Activity_Plan* plan) const;
  Activity_Location* _next_location(const Activity_Plan* plan) const;
  // Whether a visit home fits between a plan and its neighbour, which may be null. `visit` is filled if the two are
  // planned far enough to tell.
  bool _Check_Return_Home_Travel_Before_Current_Activity(const Activity_Plan* plan, Vehicle_Type_Keys mode,
                                                         const Activity_Plan* previous, Vehicle_Type_Keys previous_mode,
                                                         Home_Visit* visit = nullptr) const;
  bool _Check_Return_Home_Travel_After_Current_Activity(const Activity_Plan* plan, Vehicle_Type_Keys mode,
                                                        const Activity_Plan* next, Vehicle_Type_Keys next_mode,
                                                        Home_Visit* visit = nullptr) const;
  // The mode by which the person leaves home on the tour that holds the plan; `default_mode` stands for one that isn't
  // planned.
  Vehicle_Type_Keys _Get_Leave_Home_Mode_For_Current_Activity(const Activity_Plan* plan,
                                                              Vehicle_Type_Keys default_mode) const;
  // Whether somebody who drives to transit by `mode` gets home by it from this tour. True for all other modes.
  bool _Can_I_Return_Home_By_Mode_From_Current_Tour(const Activity_Plan* plan, Vehicle_Type_Keys mode) const;

  // For the generator: takes a new plan, and starts its planning.
  void append(Owned<Activity_Plan> plan);
  // Takes a plan out with its trip. It stays readable until the end of the iteration. One that isn't there is fatal.
  void _Remove_Activity_Plan(Activity_Plan* plan);
  // Accepts the plan's trip if the activity fits between its neighbours, and else removes the plan; with a record.
  void _Add_Movement_Plan(Activity_Plan& plan);
  // Removes a plan that doesn't fit, with a record. Instead of going to a stay at home, the person goes on.
  void refuse_for_lack_of_time(Activity_Plan& plan);
  // Withdraws the plan's trip; the plan stays.
  void _Remove_Movement_Plan(Activity_Plan& plan) { plan._trip.is_scheduled = false; }
  // Makes the current activity a copy of this one. A null plan is fatal.
  void _Update_Current_Activity(const Activity_Plan* plan);

  // For the plans. Most events of a household come when no stage of a person's plans is due, and needn't look at them:
  // it is enough that each new plan says when it runs first, and that the next stage is looked up after one has run.
  bool may_have_due_stage() const { return next_stage_ <= World::Instance().revision(); }
  void expect_stage(Revision revision) { next_stage_ = std::min(next_stage_, revision); }
  void look_up_next_stage();

  // When the activity takes place if `_Resolve_Timing_Conflict` fits it into the day as it looks now; nothing if that
  // has no time for it.
  std::optional<Timing> time_for(Activity_Plan& plan) const;
  // Fits an activity between its neighbours by moving it, by cutting it or a stay at home, or by splitting a long one
  // around it, and sets the departures. False, with nothing changed, if it doesn't fit. A null plan is fatal.
  bool _Resolve_Timing_Conflict(Activity_Plan* plan);

 private:
  Activity_Plan* later_of_current_and(Activity_Plan* plan) const;
  void skip_stay_at_home(const Activity_Plan& stay);

  Person& person_;
  Activity_Plan* first_ = nullptr;          // it owns the plans of the list
  Revision next_stage_ = __revision_omega;  // of any plan, or earlier
  Owned<Basic_Activity_Plan> current_activity_;
  std::int32_t activity_count_ = 0;
};

}  // namespace Person_Components::Implementations
