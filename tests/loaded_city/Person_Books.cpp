/*
 * Looks for contradictions in the trips, activities and transit loads of a demand database. Each
 * rule is a query that selects the rows that break it, so a query without rows means that the rule
 * holds. `faults_in_person_books` supplies the rules and `faults_found` runs them and collects the
 * report.
 */
#include "loaded_city/Person_Books.h"

#include "support/Test_Database.h"

namespace city {

// Goes through all the faults instead of stopping at the first, so one report shows everything
// that is wrong.
std::string faults_found(const velmora::io::Database& demand, std::span<const Fault> faults) {
  std::string found;
  // The limit is appended to the text of the query, which therefore must not end in a semicolon or
  // in a limit of its own. After a compound query such as the one with EXCEPT it applies to the
  // whole result.
  for (const auto& [what, sql] : faults)
    if (const std::string rows = support::run_sql(demand, sql + std::string(" LIMIT 3")); !rows.empty())
      found += what + (": " + rows) + '\n';
  return found;
}

// The queries use `lag` and `lead` to set a trip beside its neighbour in time. Where `lag` has the
// default `location`, the first trip has to start at home. Without a default the neighbour of the
// first or last trip is null, and a comparison with null selects no row. The windows stand in
// subqueries because WHERE can't refer to a window function of its own SELECT.
std::string faults_in_person_books(const velmora::io::Database& demand) {
  // The first query stacks trips and activities under a common number, so a good pair is a group
  // of two rows whose `trips` add up to 1. An activity without a trip adds up to 0 and two trips
  // to 2; a trip alone passes only if its `has_artificial_trip` is above 1. The loads are checked
  // against a running sum: 5 boarding, then 2 boarding while 3 alight, has to give loads of 5 and
  // 4.
  static constexpr Fault faults[] = {
      {"trips and activities don't pair up",
       R"(SELECT person FROM (SELECT person, trip AS n, 1 AS trips, has_artificial_trip > 1 AS may_be_cut_short FROM Trip
                              WHERE person UNION ALL SELECT person, seq_num, 0, 0 FROM Activity)
          GROUP BY person, n HAVING sum(trips) <> 1 OR count(*) > 2 OR (count(*) = 1 AND NOT max(may_be_cut_short)))"},
      {"a trip that was cut short isn't the last",
       R"(SELECT person FROM Trip WHERE person AND (person, trip) NOT IN (SELECT person, seq_num FROM Activity)
          AND EXISTS (SELECT 1 FROM Trip later WHERE later.person = Trip.person AND later.start > Trip.start))"},
      {"a trip starts elsewhere, or before the last has ended",
       R"(SELECT person FROM (SELECT person, origin, start, lag(destination, 1, location) OVER day AS place,
                                     lag("end") OVER day AS since
                              FROM Trip JOIN Person USING (person) JOIN Household USING (household)
                              WINDOW day AS (PARTITION BY person ORDER BY start))
          WHERE origin <> place OR start < since)"},
      {"a trip ends before it starts", R"(SELECT person FROM Trip WHERE "end" < start)"},
      {"an activity goes on after the person has left",
       R"(SELECT person FROM (SELECT person, start_time + Activity.duration AS until, lead(start) OVER day AS departure
                              FROM Trip JOIN Activity USING (person) WHERE Trip.trip = seq_num
                              WINDOW day AS (PARTITION BY person ORDER BY start))
          WHERE until > departure + 0.01)"},
      {"a car is in two places",
       R"(SELECT vehicle FROM (SELECT vehicle, start, lag("end") OVER (PARTITION BY vehicle ORDER BY start) AS since
                               FROM Trip WHERE mode = 0 AND vehicle) WHERE start < since)"},
      {"a car is taken neither where it was left, nor at home, nor after a walk",
       R"(SELECT vehicle FROM (SELECT vehicle, origin, location, access_egress_ovtt AS walk,
                                      lag(destination, 1, location) OVER (PARTITION BY vehicle ORDER BY start) AS place
                               FROM Trip JOIN Person USING (person) JOIN Household USING (household)
                               WHERE mode = 0 AND vehicle) WHERE origin NOT IN (place, location) AND walk = 0)"},
      {"somebody cycles without a bicycle, or from where it wasn't left",
       R"(SELECT person FROM (SELECT person, bikes, origin,
                                     lag(destination, 1, location) OVER (PARTITION BY person ORDER BY start) AS place
                              FROM Trip JOIN Person USING (person) JOIN Household USING (household) WHERE mode = 7)
          WHERE origin <> place OR bikes = 0)"},
      {"an activity was done that wasn't accepted",
       "SELECT person, seq_num FROM Activity EXCEPT SELECT person, seq_num FROM Planned_Activity WHERE status = 0"},
      {"a transit vehicle's load isn't who boarded less who alighted",
       R"(SELECT object_id FROM (SELECT object_id, value_Seated_Load + value_Standing_Load AS load,
                                        sum(value_Boardings - value_Alightings)
                                          OVER (PARTITION BY object_id ORDER BY "index") AS aboard
                                 FROM Transit_Vehicle_links) WHERE load <> aboard)"},
      {"passengers are left in a transit vehicle",
       "SELECT object_id FROM Transit_Vehicle_links GROUP BY 1 HAVING sum(value_Boardings) <> sum(value_Alightings)"},
  };
  return faults_found(demand, faults);
}

}  // namespace city
