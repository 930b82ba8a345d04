// A run's result file and skims as the inputs of the next run, and of `load`.
#include <gmock/gmock.h>

#include <numeric>

#include "Model_Folder.h"
#include "database_schema/Rows.h"
#include "database_schema/demand/Trips.h"
#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace city {
namespace {

constexpr Grid grid = {.size = 12, .zone_size = 4, .uneven = true};
constexpr int origin = grid.location(0, 2), destination = grid.location(10, 2);
constexpr int narrow_street = grid.east_street(8, 2);
constexpr int rush = 300;  // seconds into the run at which it starts, and how long it lasts

// 150 cars take an arterial whose far end lets few of them through. Most have left before a queue shows there.
City city_with_an_overloaded_road() {
  City city(grid);
  city.rows<io::Traffic_Incident>().push_back({narrow_street, 0, 0, 86400, 0.05});
  city.demand.push_back([](odb::database& database) {
    for (int second = rush; second < 2 * rush; second += 2) {
      io::Trip trip = {.start = 1.0 * second, .origin = origin, .destination = destination};
      io::insert_row(database, trip);
    }
  });
  for (const char* key :
       {"fix_connectivity_penetration_rate_cv", "write_demand_to_database", "write_skim_tables",
        "output_link_moe_for_assignment_interval", "output_turn_movement_moe_for_assignment_interval"})
    city.scenario[key] = "true";
  city.scenario["ending_time_hh_mm"] = R"("01:00")";
  city.scenario["output_directory"] = R"("results")";
  city.scenario["skim_interval_endpoint_minutes"] = "[0, 15, 1440]";
  // The trips are short. Drivers go by what they see for the next minute only, and beyond it by what they remember.
  city.scenario["time_dependent_routing_weight_scale"] = "60";
  city.scenario["skim_averaging_factor"] = "0.2";
  return city;
}

void follow(const Results& day_before, City& city) {
  city.scenario["time_dependent_routing"] = city.scenario["read_skim_tables"] = "true";
  city.scenario["input_result_database_name"] = '"' + (day_before.folder / "city-Result.sqlite").string() + '"';
  city.scenario["input_highway_skim_file"] = '"' + (day_before.folder / "highway_skim_file.omx").string() + '"';
}

TEST(Following_Days, FindTheWayRoundAnOverloadedRoad) {
  City city = city_with_an_overloaded_road();
  Model_Folder model(city);
  std::vector<double> seconds;
  for (int day = 0; day < 6; ++day) {
    const Results results = model.run();
    ASSERT_EQ(model.failure, "");
    seconds.push_back(results.number(R"(SELECT avg("end" - start) FROM Trip WHERE type = 22)"));
    follow(results, city);
    city.write(model.path());
  }
  // All who leave at one time go by the same times, so some days try the old road again.
  EXPECT_LT(seconds[1], 0.6 * seconds[0]);
  EXPECT_LT(std::reduce(seconds.begin() + 1, seconds.end()) / 5, 0.75 * seconds[0]);
}

TEST(Following_Days, TellAHostThatOnlyAsksForRoutes) {
  City city = city_with_an_overloaded_road();
  Model_Folder model(city);
  follow(model.run(), city);

  constexpr const char* shifted = "Its skims are taken for those of other hours";
  city.scenario["starting_time_hh_mm"] = R"("00:30")";
  EXPECT_TRUE(Loaded_City(city).log.contains(shifted));
  city.scenario.erase("starting_time_hh_mm");

  const Loaded_City loaded(city);
  EXPECT_FALSE(loaded.log.contains(shifted));
  const auto takes_narrow_street = [](int departure) {
    const Route route = ask(compute_location_route, origin, destination, departure);
    return std::ranges::count(route.links, 2 * narrow_street) > 0;
  };
  EXPECT_FALSE(takes_narrow_street(2 * rush));
  EXPECT_TRUE(takes_narrow_street(3000));
  const auto skimmed = [&network = loaded.network()](float departure) {
    return network.Get_TTime_impl(network.get_location_by_uuid(origin), network.get_location_by_uuid(destination),
                                  Vehicle_Type_Keys::SOV, departure);
  };
  EXPECT_THAT(skimmed(2 * rush), testing::AllOf(testing::Gt(60), testing::Lt(1200)));
}

}  // namespace
}  // namespace city
