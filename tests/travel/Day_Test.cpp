// What arrivals do to the rest of the day.
#include "Morning.h"
#include "activity_simulator/persons/Person.h"
#include "city/Operations.h"
#include "city/Population.h"
#include "traffic_simulator/Network.h"

namespace city {
namespace {

constexpr const char* activities =
    "SELECT group_concat(type, ' ') FROM (SELECT type FROM Activity ORDER BY start_time)";

TEST(Arrivals, LeadHomeInBetweenOnlyIfThereIsTime) {
  for (const auto& [second_start, day] :
       {std::pair{at(7, 50), "SHOP-OTHER SOCIAL HOME"}, {at(9, 0), "SHOP-OTHER HOME SOCIAL HOME"}}) {
    Morning morning;
    morning.add_household({0, 0}, {{{"SOV", {9, 9}}, {"SOV", {15, 3}, second_start, 20, "SOCIAL"}}}, {petrol_car});
    morning.run();
    EXPECT_EQ(morning.ask(activities), day);
    expect_books_to_balance(morning.loaded.scenario());
  }
}

// The skims know nothing of the streets round the first place, on which a car needs half an hour.
TEST(Arrivals, ThatAreLateCutTheActivityAndDropWhatNoLongerFits) {
  City city = morning_city();
  for (const int street : {grid.east_street(8, 9), grid.east_street(10, 9), grid.north_street(9, 8),
                           grid.north_street(9, 9), grid.north_street(10, 8), grid.north_street(10, 9)})
    city.rows<io::Link_Overrides>().push_back({.link = street, .field = "fspd_ab", .data_value = 1});
  Morning morning(city);
  morning.add_household(
      {0, 0}, {{{"SOV", {9, 9}}, {"SOV", {15, 3}, at(7, 38), 12, "SOCIAL"}, {"SOV", {3, 15}, at(8, 0), 90, "LEISURE"}}},
      {petrol_car});
  morning.run();
  EXPECT_EQ(morning.ask(activities), "SHOP-OTHER LEISURE HOME");
  EXPECT_EQ(morning.number("SELECT duration FROM Activity WHERE type = 'SHOP-OTHER'"), 900);
}

}  // namespace
}  // namespace city
