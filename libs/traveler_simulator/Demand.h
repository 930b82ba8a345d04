#pragma once

#include <cstdint>
#include <optional>
#include <shared_mutex>
#include <vector>

#include "core/Component.h"
#include "io/Demand_Records.h"
#include "traveler_simulator/Plan_Counts.h"

namespace Demand_Components::Implementations {

// Keeps the books of a run. It writes what the agents record: the rows of the demand database every 300 seconds, and
// the paths every "trajectory_write_interval" hours. Any worker may record at any time. A plan stays with its owner.
template <>
class Demand_Implementation<MasterType_IntegratedModel> final : public Component<Demand, Execution_Object> {
 public:
  // Makes the buffers and schedules the logging. With "write_demand_to_database" it opens the output demand database
  // and empties its tables of trips and activities; failing to is a fatal error.
  void _Initialize(const Scenario& scenario);

  // Where rows are handed in; `the_demand_records()` is the same for the libraries below.
  io::Demand_Records& records() { return *records_; }

  // Records a road trip that has arrived, and its path if that is sampled. A plan without a trip type is fatal.
  void _Add_Trip_Record(Movement_Plan& plan, bool record_path);
  // The same for a multimodal trip, whose path always gets its totals recorded; `record_path` asks for its links.
  void _Add_MM_Trip_Record(const Movement_Plan& plan, bool record_path);

  // Records the path of a road trip, with the states that its vehicle has kept, and returns its id, which the plan gets
  // too; -1 if it has no links.
  int add_path_record(Movement_Plan& plan);
  // The same for a multimodal trip; -1 unless the traveller is on its last link.
  int add_mm_path_record(const Movement_Plan& plan, bool with_links);

  // For a host to show, and for persons to keep.
  Plan_Counts& plan_counts() { return plan_counts_; }

  // A car with a charger at home, which has to live until the run has ended. For before the world turns.
  void add_home_charged_car(Vehicle& car) { home_charged_cars_.push_back(&car); }
  // Records the stays of those that are still plugged in, once the run has ended or failed.
  void end_home_charging();

  // Writes what has been recorded since the last logging, once the run has ended or failed.
  void write_remaining_records();

 private:
  static void Logging_Event_Controller(Demand* demand, Event_Response& response);
  void take_paths();

  std::optional<io::Demand_Records> records_;
  std::shared_mutex paths_lock_;  // shared to record a path, exclusive to take them

  Plan_Counts plan_counts_;
  std::vector<Vehicle*> home_charged_cars_;

  // In iterations
  std::uint32_t logging_interval_ = 0;
  std::uint32_t path_write_interval_ = 0;
  std::uint32_t next_path_write_iteration_ = 0;
};

}  // namespace Demand_Components::Implementations
