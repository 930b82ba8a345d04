/*
 * Runs small cities from input files to result files and checks what they wrote. One test wants
 * every kind of record in a full day. Others compare runs table by table and path by path, since
 * one seed must give the same records however many workers share the work. The last one blocks all
 * streets and checks that the run still ends and reports the cars left on them. The comparisons
 * read the files of a finished run, so an earlier run's results must outlast the later ones.
 */
#include <gmock/gmock.h>

#include <map>
#include <sstream>

#include "Books.h"
#include "city/Day.h"
#include "repository/HDF5_Read_Write.h"

namespace city {
namespace {

constexpr int hour = 3600;

TEST(Whole_Day, HasEverythingAndBalancesItsBooks) {
  Model_Folder model(city_with_a_day(8));
  const Results results = model.run(2);
  ASSERT_EQ(model.failure, "");
  expect_balance(results, 0, 24 * hour);

  // Each text completes a count query, from the table name on. A bare "person" is true for a
  // number other than 0, so rows with NULL or 0 don't count.
  for (const char* rows :
       {"Trip WHERE person AND mode = 0", "Trip WHERE mode = 4", "Trip WHERE mode = 5", "Trip WHERE mode = 9",
        "Trip WHERE type = 22", "MM_Trip", "Parking_Records WHERE person", "EV_Charging WHERE Station_ID < 0",
        "EV_Charging WHERE Station_ID > 0", "TNC_Trip WHERE passengers > 1", "TNC_Trip WHERE init_battery > 0"})
    EXPECT_GT(results.number(std::string("SELECT count(*) FROM ") + rows), 0) << rows;
  // An exact count: five such trips for each truck, so a lost or doubled tour leg shows.
  EXPECT_EQ(results.number("SELECT count(*) FROM Trip WHERE type = 44"), 5 * Model_Folder::trucks);
  // The average of a condition is the share of rows that meet it: 1 row in 100 gives 0.01, and
  // 0.02 or more fails.
  EXPECT_LT(results.number("SELECT avg(has_artificial_trip > 1 OR mode BETWEEN 999 AND 1014) FROM Trip"), 0.02);
}

// Every table, row by row in the order of the file.
std::map<std::string, std::string> tables_of(const Results& results) {
  std::map<std::string, std::string> tables;
  // The prefix "main." keeps to the result database itself, as siblings may be attached to the
  // same connection.
  std::istringstream names(results.ask("SELECT name FROM main.sqlite_master WHERE type = 'table'"));
  for (std::string name; std::getline(names, name);) tables[name] = results.ask("SELECT * FROM main.\"" + name + '"');
  return tables;
}

// Every table of paths in the result file.
std::map<std::string, std::vector<int>> paths_of(const Results& results) {
  const velmora::h5::File file(results.folder / "city-Result.h5", velmora::h5::File::read_only);
  std::map<std::string, std::vector<int>> tables;
  for (const std::string& name : file.names_in("paths"))
    tables[name] = velmora::HDF5_Read_Write::Read_Matrix_Into_Array<int>(file, "paths", name);
  return tables;
}

// Compares as strings, so the order of rows counts, too. A table that the other run lacks makes
// at() throw. The check for empty paths keeps two runs without any paths from passing as equal.
void expect_same_records(const Results& one, const Results& other) {
  const auto others = tables_of(other);
  for (const auto& [name, rows] : tables_of(one)) EXPECT_TRUE(rows == others.at(name)) << name;
  EXPECT_FALSE(paths_of(one).empty());
  EXPECT_TRUE(paths_of(one) == paths_of(other));
  for (const char* count : {"loaded", "arrived", "switched"})
    EXPECT_EQ(one.final_count(count), other.final_count(count)) << count;
}

class Both_Models : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(Day, Both_Models, testing::Values("MESOSCOPIC", "LAGRANGIAN"));

TEST_P(Both_Models, OneSeedGivesTheSameRecordsOnAnyNumberOfWorkers) {
  City city = city_with_a_morning(8);
  // The quotes belong to the value, as this setting is a text; true and numbers are written
  // without them.
  city.scenario["traffic_model"] = '"' + std::string(GetParam()) + '"';
  city.scenario["write_vehicle_trajectory"] = "true";
  for (io::Parking& kerb : city.rows<io::Parking>()) kerb.type = "street", kerb.space = 3;
  Model_Folder model(city);
  const Results first = model.run(1);
  expect_balance(first, 7 * hour, 9 * hour);
  // The repetition on one worker comes first: if it differs, the cause isn't the number of
  // workers.
  expect_same_records(first, model.run(1));
  expect_same_records(first, model.run(3));

  // The counter-check: another seed must change the trips, or the equal tables above would prove
  // nothing. The changed city has to be written again, since the model runs on the files in its
  // folder.
  city.scenario["seed"] = "2";
  city.write(model.path());
  EXPECT_FALSE(tables_of(model.run(1)).at("Trip") == tables_of(first).at("Trip"));
}

// What is due a second later must not run in the same iteration once more, on another worker perhaps.
TEST(Whole_Day, GivesTheSameRecordsOnAnyNumberOfWorkersWithLongIterationsToo) {
  City city = city_with_a_morning(8);
  city.scenario["miliseconds_per_iteration"] = "6000";
  city.scenario["write_vehicle_trajectory"] = "true";
  Model_Folder model(city);
  expect_same_records(model.run(1), model.run(3));
}

// From 7:40 on nobody gets off any street, or is taken off it.
TEST_P(Both_Models, ALockedUpCityEndsOnTimeAndSaysHowManyAreStuck) {
  City city = city_with_a_morning(6);
  city.scenario.erase("maximum_link_delay_ratio");
  city.scenario["traffic_model"] = '"' + std::string(GetParam()) + '"';
  city.scenario["fix_connectivity_penetration_rate_cv"] = "true";  // without which incidents aren't read
  // Both directions of every street are closed. The 2400 seconds count from the start of the run
  // at 7:00, and 40 minutes later is 7:40.
  for (const io::Link& street : city.rows<io::Link>())
    for (const unsigned direction : {0, 1})
      city.rows<io::Traffic_Incident>().push_back({static_cast<unsigned>(street.link), direction, 2400, 2 * hour, 0});
  Model_Folder model(city);
  const Results results = model.run();
  ASSERT_EQ(model.failure, "");
  expect_balance(results, 7 * hour, 9 * hour);
  // The last iteration may begin up to 6 seconds before 9:00, so 32394 is enough.
  EXPECT_GE(results.final_count("simulated_time"), 9 * hour - 6);

  const double stuck = results.number("SELECT count(*) FROM Trip WHERE person IS NULL AND has_artificial_trip > 2");
  EXPECT_GT(stuck, 2000);
  const std::string log = model.log.text();
  // The number stands between the last blank before this text and its tab. From " 2100\t cars are
  // printed!" the substring starts at the blank, which stoi skips, and the tab ends the number.
  const std::size_t told = log.find("\t cars are printed!");
  ASSERT_NE(told, log.npos);
  // The log may count more cars than the query, which leaves out the trips of persons.
  EXPECT_GE(std::stoi(log.substr(log.rfind(' ', told))), stuck);
}

}  // namespace
}  // namespace city
