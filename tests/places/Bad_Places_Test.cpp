#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "city/Transit.h"
#include "loaded_city/Loaded_City.h"

namespace {

struct Damage {
  const char* sql;
  std::vector<const char*> in_log;
};

TEST(BadPlaces, AreRefusedWithAMessageThatFindsTheRow) {
  for (const auto& [sql, in_log] : std::initializer_list<Damage>{
           {"UPDATE Zone SET electricity_provider = 9 WHERE zone = 2", {R"(Zone 2, column "electricity_provider")"}},
           {"UPDATE Zone SET electric_grid_transmission = 0", {R"(Zone 1, column "electric_grid_transmission")"}},
           {"UPDATE Electricity_Provider_Pricing SET type = 'uniform'",
            {"Unknown electricity pricing type: uniform", R"(Electricity_Provider_Pricing 1, column "type")"}},
           {"UPDATE Electricity_Provider_Pricing SET type = ''",
            {"Need to specify one of the following pricing types"}},
           {"UPDATE Land_Use SET land_use = 'all'",
            {"Error: undefined land use code 'all' found in database.", R"(Land_Use row 1, column "land_use")"}},
           {"UPDATE Location SET land_use = 'res' WHERE location = 5",
            {"undefined land use code 'res'", R"(Location 5, column "land_use")"}},
           {"UPDATE Location SET zone = 9 WHERE location = 5", {R"(Location 5, column "zone": Zone 9 does not exist)"}},
           {"UPDATE Location SET y = 1e300 WHERE location = 5",
            {"x position: 800, y position: inf", "geo-location", R"(Location 5, column "y")"}},
           {"UPDATE Location SET walk_link = 999 WHERE location = 5", {R"(Location 5, column "walk_link")"}},
           {"UPDATE Location SET bike_setback = 1e300 WHERE location = 5", {R"(Location 5, column "bike_link")"}},
           {"UPDATE Location SET zone = 1 WHERE zone > 2",
            {"Zone '3' has no activity locations.Zone '4' has no activity locations."}},
           {"INSERT INTO Location_Links (distance, location, link) VALUES (1, 99, 1)", {"Location 99 does not exist"}},
           {"UPDATE Location_Links SET link = 999 WHERE location = 5",
            {"Neither direction of link 999 exist for location 5"}},
           {"DROP TABLE location_attributes", {"No location_attributes table found", "'enrolments' not found"}},
           {"DELETE FROM location_attributes", {"No data in location_attributes", "'enrolments' not found"}},
           {"DELETE FROM location_attributes WHERE location = 5", {"expected: 36, found: 35"}},
           {"UPDATE location_attributes SET location = 99 WHERE location = 5", {"no row has the id 5."}},
           {"UPDATE location_attributes SET location = 4 WHERE location = 5", {"the id 4 is repeated"}},
           {"UPDATE Parking SET link = 999 WHERE parking = 2", {R"(Parking 2, column "link": Parking: Bad linkage)"}},
           {"UPDATE Parking SET walk_link = 999 WHERE parking = 2", {R"(Parking 2, column "walk_link")"}},
           {"UPDATE Parking SET zone = 9 WHERE parking = 2", {R"(Parking 2, column "zone")"}},
           {"UPDATE Parking SET type = 'Garage'",
            {"undefined parking type code 'Garage'", R"(Parking 1, column "type")"}},
           {"DELETE FROM Parking_Rule WHERE parking = 2",
            {"No rules by parking for parking uuid 2", R"(Parking 2, column "parking")"}},
           {"UPDATE Parking_Rule SET rule_type = 7 WHERE parking = 2", {R"(Parking_Rule 2, column "rule_type")"}},
           {"DELETE FROM Parking_Pricing WHERE parking = 2",
            {"No pricing rules defined for parking uuid 2", R"(Parking 2, column "parking")"}},
           {"UPDATE Parking_Pricing SET parking_rule = 1",
            {"No pricing defined for parking rule 2 at parking 2", R"(Parking_Rule 2, column "parking_rule")"}},
           {"UPDATE Location_Parking SET parking = 9", {"Parking 9 does not exist", R"(column "parking")"}},
           {"UPDATE Location_Parking SET location = 99", {"Location 99 does not exist"}},
       }) {
    SCOPED_TRACE(sql);
    city::City city;
    city::add_transit(city);
    city.sql = {sql};
    const support::Log_Capture log;
    EXPECT_THROW(city::Loaded_City{city}, std::runtime_error);
    for (const char* text : in_log) EXPECT_THAT(log.text(), testing::HasSubstr(text));
  }
}

}  // namespace
