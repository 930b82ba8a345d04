/*
 * Picks the stations marked as generated from the network, turns each into a row with its place
 * and its plugs summed by kind, and stores the rows in the result database. If there are none, the
 * database isn't touched.
 */
#include "traffic_simulator/places/charging/Generated_Stations.h"

#include <cstddef>
#include <vector>

#include "database_schema/result/Service_Statistics.h"
#include "io/Tables.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/places/charging/Charging_Network.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"

namespace velmora {
namespace {

// The first type of plug is the slow one of a household's socket.
io::Generated_EVCS row_of(const EV_Charging_Station& station, const std::vector<Plug_Type>& types) {
  io::Generated_EVCS row;
  row.ID = station._uuid;
  row.location = station.location->_uuid;
  row.zone = station.zone->_uuid;
  for (std::size_t type = 0; type < types.size(); ++type) {
    // Speed is asked before position, so a fast type at index 0 counts as DCFC and not as L1.
    // Being a reference, `plugs` lets several types add up in one column.
    int& plugs = types[type].is_fast() ? row.num_plugs_DCFC : type == 0 ? row.num_plugs_L1 : row.num_plugs_L2;
    plugs += station.plug_count(type);
  }
  return row;
}

}  // namespace

void record_generated_stations(const Charging_Network& stations) {
  std::vector<io::Generated_EVCS> rows;
  for (std::size_t number = 0; number < stations.size(); ++number)
    if (const EV_Charging_Station& station = stations.at(number); station.is_generated)
      rows.push_back(row_of(station, stations._ev_plug_types));
  if (!rows.empty()) io::persist_vector(the_run_files().result_db, rows, "Generated_EVCS");
}

}  // namespace velmora
