#include <cstdio>

#include "Travel_Summary.h"
#include "io/Statement.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace day {
namespace {

// "has_artificial_trip" is 1 for a trip that took its expected time without being simulated, 2 for one that was taken
// out of a jam, and more for one that the end of the run cut short.
constexpr const char* trips_by_mode = R"(
    SELECT mode, count(*), 100.0 * count(*) / sum(count(*)) OVER (), avg("end" - start) / 60, avg(travel_distance) / 1000,
           sum(has_artificial_trip = 1), sum(has_artificial_trip = 2), sum(has_artificial_trip > 2)
    FROM Trip WHERE person IS NOT NULL GROUP BY mode ORDER BY count(*) DESC, mode)";

}  // namespace

void print_trips_by_mode() {
  const odb::connection_ptr connection = velmora::io::connection_of(*the_scenario().demand_db);
  velmora::io::Statement row(*connection, trips_by_mode);
  if (!row.step()) return;
  std::printf("\n%-30s %8s %6s %8s %6s %14s %7s %10s\n", "Trips of persons by mode", "trips", "share", "minutes", "km",
              "not simulated", "jammed", "cut short");
  do {
    const std::string mode = Get_Vehicle_Mode_String(static_cast<Vehicle_Type_Keys>(row.integer(0)));
    std::printf("  %-28s %8ld %5.1f%% %8.1f %6.1f %14ld %7ld %10ld\n", mode.c_str(), row.integer(1), row.number(2),
                row.number(3), row.number(4), row.integer(5), row.integer(6), row.integer(7));
  } while (row.step());
}

}  // namespace day
