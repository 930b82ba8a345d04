#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include <odb/forward.hxx>

#include "core/Component.h"
#include "database_schema/demand/Parking_Events.h"
#include "database_schema/demand/Station_Visits.h"
#include "database_schema/demand/Trips.h"

namespace Demand_Components::Implementations {

// The output records of one thread, by kind. On cache lines of its own, so that threads don't slow each other down.
struct alignas(64) Thread_Records {
  std::vector<velmora::io::Trip> trips;
  std::vector<velmora::io::Transit_Vehicle> transit_vehicle_trips;
  std::vector<velmora::io::EV_Charging> charging_events;
  std::vector<velmora::io::TNC_Servicing> servicing_stops;
  std::vector<std::shared_ptr<velmora::io::Parking_Records>> parking_stays;
  std::vector<velmora::io::Parking_Choice_Records> parking_choices;
};

// Holds the output records of a run's agents, and the database that they are meant for.
template <>
class Demand_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Demand, velmora::Execution_Object> {
 public:
  // Makes the buffers and schedules the logging. With "write_demand_to_database" it opens the output demand database
  // and empties its table of trips; failing to is a fatal error.
  void _Initialize(const Scenario& scenario);

  // Each with a slot for every worker and one for the caller, chosen by `velmora::__thread_id`: the records that are
  // being collected, and those that are being written.
  std::vector<Thread_Records> _filling_buffer;
  std::vector<Thread_Records> _writing_buffer;

  // Null unless records are to be written.
  std::shared_ptr<odb::database> _database;

  // In iterations
  std::uint32_t _logging_interval = 0;
  std::uint32_t _path_write_interval = 0;
  std::uint32_t _next_path_write_iteration = 0;

 private:
  static void Logging_Event_Controller(Demand* demand, velmora::Event_Response& response);
};

}  // namespace Demand_Components::Implementations
