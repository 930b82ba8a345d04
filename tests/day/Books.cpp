/*
 * Tests whether the tables that a run leaves agree with each other, with the run's input and with
 * the vehicles it counted. Most rules are queries that look for contradictions, so an empty answer
 * is the good one. `expect_balance` first has SQLite test the file itself, then creates the
 * temporary views that some of the queries read, and only then runs them. At the end it compares
 * the trips and the vehicle count, where a range must do, as some drives can't be told from the
 * rows.
 */
#include "Books.h"

#include <gtest/gtest.h>

#include "loaded_city/Person_Books.h"

namespace city {
namespace {

// What each battery held before and after a drive or a charge: in Wh for a household's car, in percent for a fleet's.
// The row of a drive to or from transit names no car, so the cars of those households are left out.
constexpr const char* battery_changes = R"(
    CREATE TEMP VIEW Battery_Change AS
      SELECT * FROM (SELECT vehicle, start AS time, initial_energy_level AS before, final_energy_level AS after
                     FROM Trip WHERE mode = 0 AND initial_energy_level > 0
                     UNION ALL SELECT vehicle, start, init_battery, final_battery FROM TNC_Trip WHERE init_battery >= 0
                     UNION ALL SELECT vehicle, Time_In - 0.5, iif(person, Energy_In_Wh, Battery_In),
                                      iif(person, Energy_Out_Wh, Battery_Out) FROM EV_Charging)
      WHERE vehicle NOT IN (SELECT vehicle_id FROM Vehicle JOIN Person ON Vehicle.hhold = household JOIN Trip USING (person)
                            WHERE mode IN (11, 13, 25, 27)))";

// A query gives rows only for what breaks its rule. Where `lag` fetches the row before, the first
// of a group gets null, and a comparison with null reports nothing. Touching times are allowed: a
// car parked until 30000 may drive off at 30000, but not at 29999. At a facility, -1 sorts before
// 1 within a second, or a space that changes hands would count twice. Requests need both tests:
// the numbers 1, 1, 3 have a count and a maximum of 3, and only the distinct count, 2, gives them
// away.
constexpr Fault faults[] = {
    {"a trip without a person has two rows, or other ends than it was given",
     R"(SELECT done.trip FROM Trip done LEFT JOIN input.Trip given ON given.trip_id = done.trip WHERE done.type = 22
        GROUP BY 1 HAVING count(*) > 1 OR (done.origin, done.destination) IS NOT (given.origin, given.destination))"},
    {"a truck leaves out a leg, or starts one elsewhere or too soon",
     R"(SELECT tour FROM (SELECT tour, trip, origin, start, row_number() OVER legs AS n, lag("end") OVER legs AS since,
                                 lag(destination) OVER legs AS place
                          FROM Trip WHERE type = 44 WINDOW legs AS (PARTITION BY tour ORDER BY start))
        WHERE trip <> n OR origin <> place OR start < since)"},
    {"a vehicle is in two places: on the road, parked or at a ride's call",
     R"(SELECT vehicle, start FROM (SELECT vehicle, start, lag(stop) OVER (PARTITION BY vehicle ORDER BY start, stop) AS since
                                    FROM (SELECT vehicle, start, "end" AS stop FROM TNC_Trip
                                          UNION ALL SELECT vehicle, start, "end" FROM MM_Trip
                                          UNION ALL SELECT vehicle, began + Time_In, began + Time_Out FROM Parking_Records, Run))
        WHERE start < since)"},
    {"a car stays parked through a whole trip",
     R"(SELECT vehicle FROM Parking_Records JOIN Trip USING (vehicle), Run
        WHERE mode = 0 AND began + Time_In < start AND "end" < began + Time_Out)"},
    {"the cars of households take more spaces than a facility has",
     R"(SELECT Parking_ID, time FROM (SELECT *, sum(change) OVER (PARTITION BY Parking_ID ORDER BY time, change) AS cars
                                      FROM (SELECT *, Time_In AS time, 1 AS change FROM Parking_Records
                                            UNION ALL SELECT *, Time_Out, -1 FROM Parking_Records) WHERE person)
        JOIN supply.Parking ON parking = Parking_ID WHERE cars > space)"},
    {"an e-scooter is taken where it wasn't left",
     R"(SELECT vehicle FROM (SELECT vehicle, origin, lag(destination) OVER (PARTITION BY vehicle ORDER BY start) AS place
                             FROM MM_Trip) WHERE origin <> place)"},
    {"a trip by e-scooter lacks the row of its scooter",
     R"(SELECT person FROM Trip WHERE mode = 30 AND has_artificial_trip = 0
        AND NOT EXISTS (SELECT 1 FROM MM_Trip ride WHERE ride.person = Trip.person AND ride.start >= Trip.start
                                                         AND ride."end" <= Trip."end"))"},
    {"requests, which are numbered from 1, lack a row or have two",
     "SELECT count(*) FROM TNC_Request HAVING count(*) <> max(TNC_request_id) OR count(*) <> count(DISTINCT "
     "TNC_request_id)"},
    {"a trip by taxi lacks a request that its car has served",
     R"(SELECT person FROM Trip, Run WHERE mode = 9 AND has_artificial_trip = 0
        AND NOT EXISTS (SELECT 1 FROM TNC_Request WHERE TNC_Request.person = Trip.person AND assigned_vehicle = vehicle
                        AND start <= began + pickup_time AND began + dropoff_time <= "end"))"},
    {"the rows of a ride-hailing car aren't in the order of its trips",
     R"(SELECT vehicle FROM (SELECT vehicle, start, lag("end") OVER (PARTITION BY vehicle ORDER BY TNC_trip_id_int) AS since
                             FROM TNC_Trip) WHERE start < since)"},
    {"a passenger is picked up and not dropped off",
     "SELECT TNC_request_id FROM TNC_Request WHERE pickup_time > 0 AND dropoff_time < pickup_time"},
    {"a battery doesn't hold what the last drive or charge left in it",
     R"(SELECT vehicle, time FROM (SELECT *, lag(after) OVER (PARTITION BY vehicle ORDER BY time, before DESC) AS left_in
                                   FROM Battery_Change) WHERE abs(before - left_in) > 0.01)"},
    {"a charge takes energy, or gives more than its plug can",
     R"(SELECT vehicle FROM EV_Charging
        WHERE Energy_Out_Wh - Energy_In_Wh NOT BETWEEN 0 AND Input_Power * (Time_Out - Time_Start + 1) / 3600.0)"},
    {"a car that came home to its charger has no row for that",
     R"(SELECT vehicle FROM Trip JOIN Person USING (person) JOIN Household USING (household)
        WHERE mode = 0 AND has_artificial_trip = 0 AND initial_energy_level > 0 AND Has_Residential_Charging
              AND (person, trip) IN (SELECT person, seq_num FROM Activity WHERE type = 'HOME')
              AND (vehicle, CAST("end" AS INTEGER)) NOT IN (SELECT vehicle, Time_In FROM EV_Charging))"},
};

// The drives that the rows tell of. Of a trip to or from transit that was cut short they don't tell, nor whether a
// driver whom the end found under way had reached the car.
constexpr const char* sure_drives = R"(
    SELECT (SELECT count(*) FROM Trip WHERE person IS NULL OR (mode IN (0, 11, 13, 25, 27) AND has_artificial_trip IN (0, 2))) +
           (SELECT count(*) FROM TNC_Trip WHERE travel_distance > 0))";
// No row counts both here and among the sure drives: a trip with a person is sure at 0 or 2 and
// possible above 2, and a ride-hailing trip is sure once it has covered some distance. That makes
// the two sums the lower and upper limit of the vehicles loaded.
constexpr const char* possible_drives = R"(
    SELECT (SELECT count(*) FROM Trip WHERE person AND mode IN (0, 11, 13, 25, 27) AND has_artificial_trip > 2) +
           (SELECT count(*) FROM TNC_Trip WHERE travel_distance = 0 AND has_artificial_trip > 2))";

}  // namespace

// Both times are seconds since midnight. Call it once for a `Results`: the views stay in its
// connection, and creating them a second time would fail.
void expect_balance(const Results& results, int from, int until) {
  EXPECT_EQ(results.ask("PRAGMA main.integrity_check"), "ok");
  EXPECT_EQ(results.ask("PRAGMA main.foreign_key_check"), "");
  EXPECT_EQ(faults_in_person_books(results.demand), "");
  // Being temporary, the view leaves the result file as the run wrote it.
  results.ask(battery_changes);
  // The times of requests and of parking count from the start of the run, all others from midnight.
  results.ask("CREATE TEMP VIEW Run AS SELECT " + std::to_string(from) + " AS began");
  EXPECT_EQ(faults_found(results.demand, faults), "");

  // A trip that starts in the last second needn't have a row. For a run from 25200 until 28900,
  // those from 25200 up to but not including 28899 must have one.
  const std::string given = "SELECT trip_id FROM input.Trip WHERE start >= " + std::to_string(from) + " AND start < " +
                            std::to_string(until - 1);
  // The opposite case, a row for a trip that was never given, shows among the faults: there the
  // left join yields nulls, and IS NOT takes them for other ends.
  EXPECT_EQ(results.ask(given + " EXCEPT SELECT trip FROM Trip WHERE type = 22"), "") << "trips without a row";
  // With 1200 vehicles loaded, 1180 sure drives and 30 possible ones, 20 are unexplained, which is
  // within the limit. With 1170 loaded it would be -10: rows tell of drives that never came to the
  // roads.
  const double unexplained = results.final_count("loaded") - results.number(sure_drives);
  EXPECT_TRUE(unexplained >= 0 && unexplained <= results.number(possible_drives))
      << unexplained << " more vehicles came to the roads than have a row";
}

}  // namespace city
