#include "traveler_simulator/Demand.h"

#include <odb/sqlite/exceptions.hxx>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "io/Database.h"
#include "repository/HDF5_Read_Write.h"
#include "scenario_manager/Scenario.h"

namespace Demand_Components::Implementations {
namespace {

namespace io = velmora::io;

constexpr float seconds_between_loggings = 300;
constexpr int most_attempts = 6;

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
      if (attempt > 1) throw;
      velmora::Log::error(error.message());
      THROW_FATAL_ERROR("DB error in accessing demand database '" << file << "'.");
    }
  }
}

}  // namespace

void Demand::_Initialize(const Scenario& scenario) {
  const int slots = velmora::World::Instance().num_threads() + 1;
  _filling_buffer.resize(slots);
  _writing_buffer.resize(slots);

  if (scenario.write_demand_to_database) _database = open_without_trips(scenario.output_demand_database_name);

  _logging_interval = velmora::Time_To_Timestep(velmora::Seconds(seconds_between_loggings));
  _path_write_interval = velmora::Time_To_Timestep(velmora::Seconds(3600 * scenario.trajectory_write_interval));
  _next_path_write_iteration = _path_write_interval;
  velmora::HDF5_Read_Write::write_interval = scenario.trajectory_write_interval;

  Load_Event(&Logging_Event_Controller,
             velmora::Revision::raw(_logging_interval, velmora::sub_iteration::demand_logging));
}

// No agent produces records yet, so there is nothing to write and no reason to run again.
void Demand::Logging_Event_Controller(Demand*, velmora::Event_Response&) {}

}  // namespace Demand_Components::Implementations
