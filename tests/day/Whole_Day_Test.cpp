#include <gmock/gmock.h>

#include <map>
#include <sstream>

#include "Books.h"
#include "city/Day.h"

namespace city {
namespace {

constexpr int hour = 3600;

TEST(Whole_Day, HasEverythingAndBalancesItsBooks) {
  Model_Folder model(city_with_a_day(8));
  const Results results = model.run(2);
  ASSERT_EQ(model.failure, "");
  expect_balance(results, 0, 24 * hour);

  for (const char* rows :
       {"Trip WHERE person AND mode = 0", "Trip WHERE mode = 4", "Trip WHERE mode = 5", "Trip WHERE mode = 9",
        "Trip WHERE type = 22", "MM_Trip", "Parking_Records WHERE person", "EV_Charging WHERE Station_ID < 0",
        "EV_Charging WHERE Station_ID > 0", "TNC_Trip WHERE passengers > 1", "TNC_Trip WHERE init_battery > 0"})
    EXPECT_GT(results.number(std::string("SELECT count(*) FROM ") + rows), 0) << rows;
  EXPECT_EQ(results.number("SELECT count(*) FROM Trip WHERE type = 44"), 5 * Model_Folder::trucks);
  EXPECT_LT(results.number("SELECT avg(has_artificial_trip > 1 OR mode BETWEEN 999 AND 1014) FROM Trip"), 0.02);
}

// Every table, row by row in the order of the file. Paths and parking choices are numbered as the workers come.
std::map<std::string, std::string> tables_of(const Results& results, bool with_serial_ids) {
  std::map<std::string, std::string> tables;
  std::istringstream names(results.ask("SELECT name FROM main.sqlite_master WHERE type = 'table'"));
  for (std::string name; std::getline(names, name);) {
    const std::string columns =
        results.ask("SELECT group_concat('\"' || name || '\"') FROM pragma_table_info('" + name + "')" +
                    (with_serial_ids ? "" : " WHERE name NOT LIKE 'path%' AND name NOT LIKE 'choice_id'"));
    tables[name] = results.ask("SELECT " + columns + " FROM main.\"" + name + '"');
  }
  return tables;
}

void expect_same_records(const Results& one, const Results& other, bool with_serial_ids) {
  const auto others = tables_of(other, with_serial_ids);
  for (const auto& [name, rows] : tables_of(one, with_serial_ids)) EXPECT_TRUE(rows == others.at(name)) << name;
  for (const char* count : {"loaded", "arrived", "switched"})
    EXPECT_EQ(one.final_count(count), other.final_count(count)) << count;
}

class Both_Models : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(Day, Both_Models, testing::Values("MESOSCOPIC", "LAGRANGIAN"));

TEST_P(Both_Models, OneSeedGivesTheSameRecordsOnAnyNumberOfWorkers) {
  City city = city_with_a_morning(8);
  city.scenario["traffic_model"] = '"' + std::string(GetParam()) + '"';
  Model_Folder model(city);
  const Results first = model.run(1);
  expect_balance(first, 7 * hour, 9 * hour);
  expect_same_records(first, model.run(1), /*with_serial_ids=*/true);
  expect_same_records(first, model.run(3), /*with_serial_ids=*/false);

  city.scenario["seed"] = "2";
  city.write(model.path());
  EXPECT_FALSE(tables_of(model.run(1), false).at("Trip") == tables_of(first, false).at("Trip"));
}

// From 7:40 on nobody gets off any street.
TEST_P(Both_Models, ALockedUpCityEndsOnTimeAndSaysHowManyAreStuck) {
  City city = city_with_a_morning(6);
  city.scenario["traffic_model"] = '"' + std::string(GetParam()) + '"';
  city.scenario["fix_connectivity_penetration_rate_cv"] = "true";  // without which incidents aren't read
  for (const io::Link& street : city.rows<io::Link>())
    for (const unsigned direction : {0, 1})
      city.rows<io::Traffic_Incident>().push_back({static_cast<unsigned>(street.link), direction, 2400, 2 * hour, 0});
  Model_Folder model(city);
  const Results results = model.run();
  ASSERT_EQ(model.failure, "");
  expect_balance(results, 7 * hour, 9 * hour);
  EXPECT_GE(results.final_count("simulated_time"), 9 * hour - 6);

  const double stuck = results.number("SELECT count(*) FROM Trip WHERE person IS NULL AND has_artificial_trip > 2");
  EXPECT_GT(stuck, 2000);
  const std::string log = model.log.text();
  const std::size_t told = log.find("\t cars are printed!");
  ASSERT_NE(told, log.npos);
  EXPECT_GE(std::stoi(log.substr(log.rfind(' ', told))), stuck);
}

}  // namespace
}  // namespace city
