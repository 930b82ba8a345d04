/*
 * Stores a vehicle row for each new e-scooter, then hands the rows to the network's first
 * micromobility agency, spread evenly over the list of locations.
 */
#include "Escooters.h"

#include <cstddef>
#include <memory>
#include <vector>

#include "database_schema/demand/Vehicles.h"
#include "io/Tables.h"
#include "micromobility_operations/Micromobility_Agency.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/Network.h"

namespace day {

void add_escooters(int count) {
  namespace io = velmora::io;
  const Network& network = the_network();
  const std::vector<Activity_Location*>& locations = network._activity_locations_container;
  if (!the_scenario().use_micromobility || network._micromobility_agencies_container.empty() || locations.empty())
    return;

  std::vector<std::shared_ptr<io::Vehicle>> rows(count);
  for (auto& row : rows) row = std::make_shared<io::Vehicle>();
  auto to_store = rows;
  io::persist_vector(the_run_files().demand_db, to_store, "Vehicle");  // which gives them their ids

  Micromobility_Agency& agency = *network._micromobility_agencies_container.front();
  // The index stays below the number of locations: of 100 scooters over 250 locations, number 1
  // stands at 2 and number 99 at 247. With more scooters than locations, neighbours share one.
  for (std::size_t i = 0; i < rows.size(); ++i)
    agency.add_escooter(rows[i], *locations[i * locations.size() / rows.size()]);
}

}  // namespace day
