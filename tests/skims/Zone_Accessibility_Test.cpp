/*
 * Checks the averages and accessibilities that each zone gets from skim files. A test edits single
 * entries of the files, makes all zones equal in people and jobs, and loads the city, which
 * computes the values; they are then read from the Zone objects or, in the last test, from the
 * result database. As the zones weigh the same, expected values follow from the travel times
 * alone.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "loaded_city/Loaded_City.h"
#include "loaded_city/Skim_Files.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Zone.h"

namespace {

using namespace testing;
using velmora::Day_Period;
using velmora::Direction;

// All zones weigh the same, and have 300 jobs in retail.
city::City city_of(const Skim_Files& files) {
  city::City city = files.city();
  city.sql = {"UPDATE Zone SET pop_persons = 100, employment_total = 300, employment_retail = 300"};
  return city;
}

quendar::Start_Settings with_a_worker_but_no_outputs() {
  quendar::Start_Settings settings;
  settings.world.num_threads = 1;
  return settings;
}

// Averages the decays exp(-0.15 t) and turns the mean back into a time, so short trips count most.
// For 2, 10 and 10 minutes the mean decay is about 0.396, which gives some 371 s, where a plain
// mean would give 440 s.
double average_seconds(std::initializer_list<double> minutes) {
  double decays = 0;
  for (const double time : minutes) decays += std::exp(-0.15 * time);
  return -60 * std::log(decays / static_cast<double>(minutes.size())) / 0.15;
}

TEST(ZoneAccessibility, WeighsNearZonesMostInEachDirection) {
  Skim_Files files({420, 1440});
  // Shortens the drive from the first zone to the second, and only in the period after 07:00.
  files.at("auto_1440_time") = 2;
  const city::Loaded_City loaded(city_of(files), with_a_worker_but_no_outputs());
  const Zone& first = *loaded.network()._zones_by_index[0];
  const Zone& second = *loaded.network()._zones_by_index[1];

  const double by_day = average_seconds({2, 10, 10});
  EXPECT_NEAR(first._avg_ttime_auto_pmpeak, by_day, 0.01);
  EXPECT_NEAR(first._avg_ttime_auto_ampeak, (by_day + 600) / 2, 0.01) << "at 07:30 and at 06:00";
  // For two values, the standard deviation over the mean is half their difference over half their
  // sum: about 229 / 971 = 0.236.
  EXPECT_NEAR(first._avg_ttime_var_auto_ampeak, (600 - by_day) / (600 + by_day), 1e-5);
  EXPECT_NEAR(first._avg_ttime_auto_pmpeak_inbound, 600, 0.01);
  EXPECT_EQ(second.averages(Day_Period::offpeak, Direction::inbound).ttime_auto,
            second._avg_ttime_auto_offpeak_inbound);
  // The shorter drive ends in the second zone, so it lowers that zone's inbound average, while the
  // first zone's stays at 600.
  EXPECT_LT(second._avg_ttime_auto_offpeak_inbound, 599);
  EXPECT_NEAR(first._avg_cost_auto_night, 3, 1e-5);
  EXPECT_NEAR(first._avg_distance, 1609.344, 0.01);
  // The same decays as in average_seconds, summed instead of averaged: about 118.7.
  EXPECT_NEAR(first._accessibility_employment_retail, 100 * (std::exp(-0.3) + 2 * std::exp(-1.5)), 1e-3);
  EXPECT_NEAR(first._avg_walk_ttime, 1609.344 / (5 / 3.6 * 1.414), 1);
}

TEST(ZoneAccessibility, AveragesAServiceThatHasEnoughTrips) {
  Skim_Files files;
  for (const char* service : {"BUS_1440", "RAIL_1440"}) files.connect(service);
  for (const char* metric : {"time", "walk_access_time", "auto_access_time", "wait_time", "transfers", "fare"}) {
    const std::string rail = std::string("RAIL_1440_") + metric;
    // Gives the first zone rail trips to three zones, while the bus keeps its single one.
    files.at(rail, 2) = files.at(rail, 3) = files.at(rail, 1);
  }
  const city::Loaded_City loaded(city_of(files), with_a_worker_but_no_outputs());
  const Zone& zone = *loaded.network()._zones_by_index[0];

  EXPECT_THAT(zone.averages(Day_Period::night).rail,
              FieldsAre(FloatNear(1800, 0.01), FloatEq(600), 0, FloatEq(300), FloatEq(2), _));
  EXPECT_FLOAT_EQ(zone._avg_night_rail_wait, 300);
  EXPECT_EQ(zone._avg_night_transit_ivtt, INFINITY) << "one trip is too few";
  // The 45 minutes are 1800 s of riding, 600 s of walking and 300 s of waiting. One such trip
  // gives about 0.117; the rail trips would raise the sum.
  EXPECT_NEAR(zone._transit_accessibility_employment_retail, 100 * std::exp(-0.15 * 45), 1e-4) << "rail doesn't count";
}

TEST(ZoneAccessibility, IsStoredWithNullForTheDrivesOfALoneZone) {
  Skim_Files files;
  // Removes all drives out of zone 1. Its outbound time is then NULL, but drives into it remain.
  // Zone 2 loses just one inbound drive, and that already makes its inbound distance NULL.
  for (const int zone : {1, 2, 3}) files.at("auto_1440_distance", zone) = NAN;
  const city::Loaded_City loaded(city_of(files), quendar::Start_Settings::for_a_day(1));
  EXPECT_EQ(support::run_sql(the_run_files().result_db,
                             "SELECT zone, round(avg_ttime_auto_night), round(avg_distance_inbound), "
                             "roadway_length > 0 FROM ZoneAccessibility WHERE zone < 3"),
            "1||1609.0|1\n2|600.0||1");
}

}  // namespace
