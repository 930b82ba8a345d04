#pragma once

#include <memory>

#include "activity_simulator/activities/Activity_Types.h"
#include "core/Model.h"

namespace velmora {

namespace io {
struct Person;
}
class Journey;

// What other rows need to refer to a person's: it holds only the key.
std::shared_ptr<io::Person> record_naming(const Person& person);

}  // namespace velmora

namespace Person_Components::Implementations {

// Counts what becomes of persons' plans, and turns what they do and plan into rows of the demand database, which the
// demand object writes with its batches. Without "write_demand_to_database" it only counts. For the person's turn, on
// any worker.
class Person_Data_Logger_Implementation {
 public:
  // To be called for each plan that enters a schedule.
  static void count_new_plan(const Activity_Plan& plan);

  // The "Trip" row of a journey that has ended, with its path if that is sampled, and the "Activity" row of what it led
  // to. The row of the activity that it came from ends no later than the journey began.
  static void Add_Summary_Record(const Journey& journey);

  // The same for a journey that the end of the run has cut short, and that led to no activity.
  static void add_trip_cut_short(const Journey& journey);

  // Counts a refusal. With "write_planned_activity_table" it adds the "Planned_Activity" row of the plan, unless that
  // has entered the schedule, and so has its row. `origin_id` is that of a location, or -1.
  static void _Add_Planned_Record(const Activity_Plan& plan, PLANNING_STATUS status, int origin_id);
};

}  // namespace Person_Components::Implementations

using Person_Data_Logger = Person_Components::Implementations::Person_Data_Logger_Implementation;
