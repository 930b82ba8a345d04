#include <gmock/gmock.h>

#include <fstream>
#include <string>
#include <vector>

#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Network.h"

namespace {

using namespace city;
using namespace testing;

std::vector<int> times_in(const std::string& records) {
  const support::Temporary_Folder folder;
  std::ofstream(folder / "snapshots") << "1 2\nsecond header\nthird header\n" << records;
  City city;
  city.scenario["read_network_snapshots"] = "true";
  city.scenario["input_network_snapshots_file_path_name"] = '"' + (folder / "snapshots").string() + '"';
  return Loaded_City(city, quendar::Start_Settings::for_a_day(1)).network()._snapshot_times;
}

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

}  // namespace
