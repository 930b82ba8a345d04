/*
 * Writes one row for each zone in a single transaction that first empties the table, so the
 * earlier rows go only if all the new ones come in. A database exception ends the run with a fatal
 * error.
 */
#include <cstdint>
#include <limits>

#include <odb/exception.hxx>

#include "core/Fatal_Error.h"
#include "database_schema/Rows.h"
#include "database_schema/result/Zone_Accessibility.h"
#include "io/Database.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Zone_Accessibility.h"

namespace velmora {
namespace {

constexpr std::uint16_t retries = std::numeric_limits<std::uint16_t>::max();

io::ZoneAccessibility row_of(const Zone& zone) {
  io::ZoneAccessibility row;
  row.zone = zone._uuid;
  row.roadway_length = meters_to_miles(zone._road_length);
// The list supplies bare names and the macro adds the zone's leading underscore, so each entry
// needs a member in both the row and the zone.
#define COPY(name, initial) row.name = zone._##name;
  QUENDAR_ZONE_SKIM_SUMMARY(COPY)
#undef COPY
  return row;
}

}  // namespace

void _Write_Accessibility_to_DB(std::span<Zone* const> zones) {
  const io::Database database = the_run_files().result_db;
  try {
    io::run_in_transaction(*database, [&] {
      io::retry_recoverable([&] { database->execute("DELETE FROM ZoneAccessibility"); }, retries);
      for (const Zone* zone : zones) {
        io::ZoneAccessibility row = row_of(*zone);
        // Retries cover one insert at a time, so rows already written aren't sent again.
        io::retry_recoverable([&] { io::insert_row(*database, row); }, retries);
      }
    });
  } catch (const odb::exception& error) {
    THROW_FATAL_ERROR(error.what() << "' in " << __FILE__ << ", line " << __LINE__ << '.');
  }
}

}  // namespace velmora
