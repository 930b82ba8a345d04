/*
 * Writes a run's trip records and taken paths in batches while it goes on. `_Initialize` has to
 * come first: it creates `records_` and loads the logging event. Each firing finishes the earlier
 * write, takes the paths if they are due, and starts the next write. `write_remaining_records`
 * then writes what is left.
 */
#include "traveler_simulator/Demand.h"

#include <malloc.h>

#include <algorithm>
#include <functional>
#include <mutex>
#include <utility>

#include <odb/sqlite/exceptions.hxx>

#include "core/Attempts.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "io/Database.h"
#include "repository/HDF5_Read_Write.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Demand_Components::Implementations {
namespace {

constexpr float seconds_between_loggings = 300;
constexpr int most_attempts = 6;

// Opens the database and empties its trip table, with up to 6 attempts as long as ODB reports
// errors that it counts as recoverable, such as a timeout.
io::Database open_without_trips(const std::filesystem::path& file) {
  for (int attempt = 1;; ++attempt) {
    try {
      io::Database database = io::open_sqlite_database_single(file);
      io::run_in_transaction(*database, [&] { database->execute("delete from trip"); });
      return database;
    } catch (const odb::recoverable& error) {
      if (attempt == most_attempts)
        THROW_FATAL_ERROR("Could not recover from normally recoverable error '" << error.what() << "' after " << attempt
                                                                                << " attempts.");
    } catch (const odb::sqlite::database_exception& error) {
      // After a retry the exception passes on as it is; on the first attempt a fatal error names
      // the file instead.
      if (attempt > 1) throw;
      Log::error(error.message());
      THROW_FATAL_ERROR("DB error in accessing demand database '" << file << "'.");
    }
  }
}

// The iteration `interval` after this one, but no later than the last that runs; from that one, the end.
std::uint32_t next_iteration(std::uint32_t interval) {
  const World& world = World::Instance();
  const std::uint64_t now = world.iteration();
  const std::uint64_t end = world.num_iterations();
  // Of 1000 iterations and with an interval of 50, 940 leads to 990, 970 to 999, and 999 to 1000.
  // An interval of 0 counts as 1, so that the event moves on, and 64 bits keep the sum from
  // wrapping.
  return now + 1 >= end ? end : std::min(now + std::max(interval, 1U), end - 1);
}

void write_taken_paths() {
  Run_Files& files = the_run_files();
  files.path_writer.write_path_records_to_h5(files.result_file_lock, the_scenario().deflate_level);
}

}  // namespace

void Demand::_Initialize(const Scenario& scenario) {
  records_.emplace(
      scenario.write_demand_to_database ? open_without_trips(scenario.output_demand_database_name) : nullptr,
      the_run_files().path_writer);
  logging_interval_ = Time_To_Timestep(Seconds(seconds_between_loggings));
  // The scenario gives this interval in hours.
  path_write_interval_ = Time_To_Timestep(Seconds(3600 * scenario.trajectory_write_interval));
  next_path_write_iteration_ = path_write_interval_;
  HDF5_Read_Write::write_interval = scenario.trajectory_write_interval;

  Load_Event(&Logging_Event_Controller, Revision::raw(logging_interval_, sub_iteration::demand_logging));
}

void Demand::Logging_Event_Controller(Demand* demand, Event_Response& response) {
  // Comes before `take_paths()`, so that no new batch is taken while the write started last time
  // may still need the old one.
  demand->records_->finish_writing();
  std::function<void()> write_paths;
  if (demand->next_path_write_iteration_ <= World::Instance().iteration()) {
    demand->take_paths();
    write_paths = [] {
      write_taken_paths();
      malloc_trim(0);  // else the room of the last rush hour stays with the process
    };
    // Being held to the last iteration, as the event is, a path write that would fall due after it
    // takes place there instead.
    demand->next_path_write_iteration_ = next_iteration(demand->path_write_interval_);
  }
  demand->records_->start_writing(std::move(write_paths));
  response.next_revision = Revision::raw(next_iteration(demand->logging_interval_), sub_iteration::demand_logging);
}

void Demand::end_home_charging() {
  for (Vehicle* car : home_charged_cars_) car->powertrain->end_home_charging();
}

void Demand::write_remaining_records() {
  Attempts attempts;
  // The two writes are separate attempts, so that a failure with the records doesn't cost the
  // paths as well; the first failure is thrown once both have had their turn.
  attempts.make([this] { records_->write(); });
  attempts.make([this] {
    take_paths();
    write_taken_paths();
  });
  attempts.throw_first_failure();
}

void Demand::take_paths() {
  // The lock covers only the taking of the batch, not the slow writing to the file.
  const std::scoped_lock guard(paths_lock_);
  the_run_files().path_writer.take_batch();
}

}  // namespace Demand_Components::Implementations
