#include <cstdio>
#include <string>

#include "Travel_Summary.h"
#include "io/Statement.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "scenario_manager/outputs/Run_Files.h"

namespace day {
namespace {

// Every trip, with its owner and its ending as positions in the two tables below. The ending is "has_artificial_trip",
// except for trips that found no way, at the start or later: these have the modes 999 to 1014, or are by road, but
// weren't simulated although they don't lead from one external zone to another. Without operators no taxi is.
std::string all_trips() {
  const std::string simulated_modes =
      the_scenario().use_tnc_system ? "(0, 3, 9, 17, 18, 19, 20)" : "(0, 3, 17, 18, 19, 20)";
  return R"(
    WITH trips AS (
      SELECT iif(person IS NOT NULL, 0, iif(type = 44, 2, 1)) AS whose, mode, "end" - start AS seconds, travel_distance,
             has_artificial_trip + iif((has_artificial_trip < 2 AND mode BETWEEN 999 AND 1014) OR
                                       (has_artificial_trip = 1 AND type <> 99 AND mode IN )" +
         simulated_modes + R"(),
                                       5, 0) AS ending FROM Trip
      UNION ALL SELECT 3, mode, "end" - start, travel_distance, has_artificial_trip FROM TNC_Trip))";
}

constexpr const char* owners[] = {"persons", "without a person", "freight tours", "ride-hailing cars"};

constexpr const char* endings[] = {
    "arrived",
    "arrived in the time expected: walks, passengers and the like aren't simulated",
    "were taken out of a jam and put on their last link",
    "were stuck, or still under way when the run ended",
    "were still waiting to get onto the road when the run ended",
    "found no way on from a stop or station, and were put at their destination",
    "found no mode or no route, or hailed no car, and were given the time expected",
};

}  // namespace

void print_trips_by_mode() {
  const odb::connection_ptr connection = velmora::io::connection_of(*the_run_files().demand_db);
  velmora::io::Statement row(*connection, all_trips() + R"(
      SELECT whose, mode, count(*), avg(seconds) / 60, avg(travel_distance) / 1000, sum(ending > 1)
      FROM trips GROUP BY whose, mode ORDER BY whose, count(*) DESC, mode)");
  if (!row.step()) return;
  std::printf("\n%-46s %9s %8s %6s %12s\n", "Trips from door to door", "trips", "minutes", "km", "went wrong");
  const char* last_owner = nullptr;
  do {
    const char* const owner = owners[row.integer(0)];
    const std::string mode = Get_Vehicle_Mode_String(static_cast<Vehicle_Type_Keys>(row.integer(1)));
    std::printf("  %-18s %-25s %9ld %8.1f %6.1f %12ld\n", owner == last_owner ? "" : owner, mode.c_str(),
                row.integer(2), row.number(3), row.number(4), row.integer(5));
    last_owner = owner;
  } while (row.step());
}

void print_how_trips_ended() {
  const odb::connection_ptr connection = velmora::io::connection_of(*the_run_files().demand_db);
  velmora::io::Statement row(*connection, all_trips() + R"(
      SELECT ending, count(*), sum(count(*)) OVER () FROM trips GROUP BY ending ORDER BY ending)");
  if (!row.step()) return;
  std::printf("\nOf all %ld trips\n", row.integer(2));
  do {
    std::printf("%9ld %6.2f%%  %s\n", row.integer(1), 100 * row.number(1) / row.number(2), endings[row.integer(0)]);
  } while (row.step());
}

}  // namespace day
