/*
 * Writes small snapshot files, loads a city with them and compares the times it has found. The
 * helpers build on each other: one puts a header before some records and passes the file on to the
 * other, which loads it. The last test closes the circle by reading what a run has written.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <string>
#include <vector>

#include "measures/Measured_City.h"
#include "traffic_simulator/Network.h"

namespace {

using namespace measures_test;
using namespace testing;

// The city lasts only for the return statement, so the times are handed back by value.
std::vector<int> times_of(const std::filesystem::path& file) {
  City city;
  city.scenario["read_network_snapshots"] = "true";
  city.scenario["input_network_snapshots_file_path_name"] = quoted(file.string());
  return Loaded_City(city, quendar::Start_Settings::for_a_day(1)).network()._snapshot_times;
}

// No path is set here: the file is found by its default name in the scenario's folder.
TEST(Snapshots, AreFoundByLoadBesideTheScenario) {
  City city;
  city.scenario["read_network_snapshots"] = "true";
  const support::Temporary_Folder folder;
  const support::Log_Capture log;
  folder.write("input_network_snapshots", "1\n2\n3\n3600 1.5\n");
  EXPECT_THAT(quendar::Region(city.write(folder.path())).network()._snapshot_times, ElementsAre(3600));
}

std::vector<int> times_in(const std::string& records) {
  const support::Temporary_Folder folder;
  return times_of(folder.write("snapshots", "1 2\nsecond header\nthird header\n" + records));
}

// The last field of a link's record says how many lines belong to it. After `2 1 0 20.0 2` the
// lines `7 1.0` and `8 2.0` are therefore skipped, though they look like the start of a snapshot.
// Commas, tabs and a carriage return may stand between or after fields.
TEST(Snapshots, KeepTheirTimes) {
  EXPECT_THAT(times_in(""), IsEmpty());
  EXPECT_THAT(times_in("3600 1.5\n2 1 0 20.0 2\n7 1.0\n8 2.0\nno record here\n0,9999,0,1,0\n7200,\t2\r\n"),
              ElementsAre(3600, 7200))
      << "vehicle lines are no snapshots, and odd lines and links are passed over";
}

TEST(Snapshots, WithFieldsThatAreNoNumbersAreRefused) {
  EXPECT_FATAL(times_in("3600 fast\n"), "line 4: a number is needed (stof)");
  EXPECT_FATAL(times_in("3600 1\n2 1 0 20.0 2000000000\n7 1.0\n"), "line 7: a number is needed");
}

TEST(Snapshots, OfEachAssignmentIntervalOfARunCanBeRead) {
  const support::Temporary_Folder kept;
  {
    Measured_City city(city_with({{"ending_time_hh_mm", quoted("06:02")}, {"write_network_snapshots", "true"}}));
    city.run();
    EXPECT_THAT(city.lines("output_network_snapshots", "2\t 1\t 0\t 20\t 2"), SizeIs(2)) << "a link and its turns";
    std::filesystem::copy(city.scenario().output_directory / "output_network_snapshots", kept / "snapshots");
  }
  // Times are seconds of the day at the end of each interval: 06:00 is 21600, and two minutes
  // follow.
  EXPECT_THAT(times_of(kept / "snapshots"), ElementsAre(21660, 21720));
}

}  // namespace
