/*
 * Asks Destination_Chooser for places in a small loaded city and checks which zones come out. A
 * test mostly adds a person with a plan that has no location, and zones_of then draws a thousand
 * places and gives their shares by zone, with -1 for draws that found none. Plans made with
 * settled_plan act as neighbours in the schedule. zones_of builds a new chooser for each draw, so
 * changes to parameters, scenario or schedule take effect at its next call.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <map>
#include <ranges>

#include "activity_simulator/choice/Destination_Chooser.h"
#include "choice/Choosing_City.h"

namespace {

using namespace Person_Components::Implementations;
using city::Choosing_City;
using city::zones_of;
using testing::ElementsAre;
using testing::Key;
using enum Vehicle_Type_Keys;
using enum ACTIVITY_TYPES;

constexpr float hour = 3600;

TEST(Destination_Choice, TheNearPlaceBeatsTheFarOneAlsoWithoutCarOrBus) {
  Choosing_City city;
  for (const std::int16_t cars : {1, 0}) {
    Person& person = city.resident(city.at(0, 0), {.income = 60000, .vehicles = cars});
    auto zones = zones_of(city.plan(person, {SHOP_OTHER}));
    EXPECT_GT(zones[city.grid.zone(3, 0)], 1.5 * zones[city.grid.zone(9, 6)]) << cars;
    EXPECT_FALSE(zones.contains(-1));
    EXPECT_FALSE(zones_of(city.plan(person, {SHOP_OTHER, nullptr, 10 * hour, hour, WALK})).contains(-1)) << cars;
  }
}

TEST(Destination_Choice, WhoHasSettledOnTheTrainGoesWhereItGoes) {
  Choosing_City city;
  Zone* const stations[] = {city.at(0, 0)->_zone, city.at(9, 6)->_zone};
  connect_zones(city, {{RAIL, stations}});
  Person& person = city.resident(city.at(0, 0), {.income = 60000});
  EXPECT_THAT(zones_of(city.plan(person, {SHOP_OTHER, nullptr, 10 * hour, hour, RAIL})),
              ElementsAre(Key(stations[0]->_uuid), Key(stations[1]->_uuid)));
}

TEST(Destination_Choice, WhoHasNoCarGoesOutAlsoAtAnHourWithoutBuses) {
  Choosing_City city;
  Person& person = city.resident(city.at(0, 0), {.income = 60000});
  // Gives the home zone a transit average while the skims hold no trip by bus. The zone looks
  // served although nothing can be ridden: with a free choice of mode the person still finds more
  // than five zones, bound to BUS none.
  person.home()->_zone->_avg_ampeak_transit_ivtt = 600;
  EXPECT_GT(zones_of(city.plan(person, {EAT_OUT, nullptr, 21 * hour, hour})).size(), 5);
  EXPECT_THAT(zones_of(city.plan(person, {EAT_OUT, nullptr, 21 * hour, hour, BUS})), ElementsAre(Key(-1)));

  city.settled_plan(person, {SOCIAL, city.at(3, 3), 18 * hour, 2 * hour, BUS});
  EXPECT_FALSE(zones_of(city.plan(person, {EAT_OUT, nullptr, 21 * hour, hour, WALK})).contains(-1)) << "the way home";
}

TEST(Destination_Choice, WhoHasNoCarGoesWhereABusGoes) {
  Choosing_City city;
  Zone* const served[] = {city.at(0, 0)->_zone, city.at(9, 6)->_zone};
  connect_zones(city, {{BUS, served}});
  city.at(0, 0)->_zone->_avg_ampeak_transit_ivtt = 600;
  for (const std::int16_t cars : {0, 3})
    for (const std::int16_t age : {40, 15})
      for (const bool no_car : {false, true}) {
        Household& household = city.resident(city.at(0, 0), {.income = 60000, .vehicles = cars})._household;
        Person& person = city.member_of(household, age);
        person._properties.no_car = no_car;
        // Of the eight combinations, two reach more than the two served zones: three cars with
        // no_car unset, at age 40 as well as 15. The others have to stay where the bus goes.
        EXPECT_EQ(zones_of(city.plan(person, {SHOP_OTHER})).size() > 2, cars > 0 && !no_car) << age;
      }
}

TEST(Destination_Choice, WhoDrivesToTheTrainRidesBackToTheCar) {
  Choosing_City city;
  Zone* const home[] = {city.at(0, 0)->_zone};
  Zone* const station[] = {city.at(9, 6)->_zone};
  // Out and back are separate modes with their own skims. Without RIDE_AND_UNPARK to the home
  // zone, there would be a way to the station but none back to the parked car.
  connect_zones(city, {{PARK_AND_RAIL, station}, {RIDE_AND_UNPARK, home}});
  Person& person = city.resident(city.at(0, 0));
  EXPECT_THAT(zones_of(city.plan(person, {SHOP_OTHER, nullptr, 10 * hour, hour, PARK_AND_RAIL})),
              ElementsAre(Key(station[0]->_uuid)));
}

TEST(Destination_Choice, ASampleStandsForItsStratum) {
  Choosing_City city(city::city_with_choices({.size = 24}), 2);
  const Activity_Plan& plan = city.plan(city.resident(city.at(0, 0)), {SHOP_MAJOR});
  const auto share_of_the_west = [&] {
    double share = 0;
    // Zones count from 1, eight to a row: zone 9 gives 8 % 8 = 0 and lies in the two western
    // columns, zone 11 gives 2 and does not.
    for (const auto& [zone, percent] : zones_of(plan)) share += (zone - 1) % 8 < 2 ? percent : 0;
    return share;
  };
  // Has to be measured before the set size is raised. The zones drawn must carry the weight of
  // those left out, so a set of 400 may shift the share by less than about 6 points.
  const double sampled = share_of_the_west();
  city.parameters.destination._choice_set_size = 400;
  EXPECT_NEAR(sampled, share_of_the_west(), 6);
  city.parameters.destination._choice_set_size = 0;
  EXPECT_THAT(zones_of(plan), ElementsAre(Key(1)));
}

TEST(Destination_Choice, WhoGoesOutFromWorkHasOnlyTheTimeThatIsLeftAfterIt) {
  Choosing_City city;
  Person& person = city.resident(city.at(0, 0));
  city.settled_plan(person, {WORK, city.at(9, 9), 8 * hour, 9 * hour, SOV});
  // Lies within the work of 8:00 to 17:00. Once SOCIAL is settled at 17.1 h, the gap after work is
  // 0.1 h = 360 s, in which a car at 5 m/s covers 1800 m.
  const Activity_Plan& lunch = city.plan(person, {EAT_OUT, nullptr, 12 * hour, hour / 2});
  const std::size_t unhurried = zones_of(lunch).size();
  city.settled_plan(person, {SOCIAL, city.at(9, 9), 17.1f * hour, hour, SOV});
  EXPECT_LT(zones_of(lunch).size(), unhurried);
}

TEST(Destination_Choice, ATightScheduleKeepsItNearAndAFailedTripIsIgnored) {
  Choosing_City city(city::city_with_choices(), 1);
  Person& person = city.resident(city.at(0, 0));
  city.settled_plan(person, {SOCIAL, city.at(1, 1), 9 * hour, hour, SOV});
  city.settled_plan(person, {SOCIAL, city.at(1, 1), 11.25f * hour, hour, SOV}).mode(FAIL_ROUTE_SOV);
  // The first visit ends at 10:00. That leaves 0.1 h = 360 s, or 360 m at this city's 1 m/s, until
  // the shopping starts, and confines it to the home zone and two others close by.
  EXPECT_THAT(zones_of(city.plan(person, {SHOP_MAJOR, nullptr, 10.1f * hour, hour})),
              ElementsAre(Key(1), Key(2), Key(5)));
}

TEST(Destination_Choice, OnlyPlacesThatCanHostTheActivityAreChosen) {
  Choosing_City city(city::city_with_choices({}));
  Person& person = city.resident(city.at(0, 0));
  const Activity_Plan& school = city.plan(person, {SCHOOL});
  EXPECT_FATAL(zones_of(school), "Invalid grade level 0 for school type");
  person._static_properties.school_grade_level = Person_Components::Types::SCHOOL_GRADE_LEVEL{11};
  EXPECT_EQ(Destination_Chooser(person).Choose_Destination(school), city.at(4, 0));

  for (Zone* zone : city.network()._zones_by_index)
    zone->_assigned_workers = zone->_uuid == 3 ? 0 : 2 * zone->_employment_total;
  EXPECT_THAT(zones_of(city.plan(person, {WORK})), ElementsAre(Key(3)));

  const std::vector<Activity_Location*> places = {city.at(5, 5)};
  EXPECT_EQ(Destination_Chooser(person).Choose_Destination(city.plan(person, {SOCIAL}), places), places[0]);

  city.parameters.destination._choice_set_size = 4;
  for (Zone* zone : city.network()._zones_by_index) zone->_employment_total = 0;
  // Computed from the network, so it must follow the loop that takes the employment away. Even
  // then, and with a quarter of the zones known, the school has to be among the alternatives.
  city.parameters.zone_sizes = velmora::Zone_Sizes(city.network());
  city.scenario().zone_sample_fraction = 0.25;
  EXPECT_THAT(zones_of(school), ElementsAre(Key(city.at(4, 0)->_zone->_uuid))) << "every pupil knows the only school";
}

TEST(Destination_Choice, EqualSchoolsOfAZoneGetAsManyPupils) {
  city::City all_schools = city::city_with_choices({});
  for (io::Location& location : all_schools.rows<io::Location>()) location.land_use = "EDUCATION_9_12";
  all_schools.sql.emplace_back("UPDATE location_attributes SET enrolments = 300");
  Choosing_City city(all_schools);
  Person& pupil = city.resident(city.at(0, 0));
  pupil._static_properties.school_grade_level = Person_Components::Types::SCHOOL_GRADE_LEVEL{11};
  const Activity_Plan& school = city.plan(pupil, {SCHOOL});
  std::map<int, std::map<int, int>> pupils;  // by zone and school
  for (int i = 0; i < 4000; ++i) {
    const Activity_Location* const chosen = Destination_Chooser(pupil).Choose_Destination(school);
    ++pupils[chosen->_zone->_uuid][chosen->_uuid];
  }
  for (const auto& [zone, schools] : pupils) {
    const auto [least, most] = std::ranges::minmax(schools | std::views::values);
    EXPECT_EQ(schools.size(), 9) << zone;
    // The 20 absorbs chance in zones that are drawn rarely: if the least popular school has 5
    // pupils, the fullest may have 29.
    EXPECT_LT(most, 2 * least + 20) << zone;
  }
}

TEST(Destination_Choice, APersonKnowsTheSameZonesAndHasTheSameFavourite) {
  Choosing_City city;
  Person& person = city.resident(city.at(0, 0));
  const Activity_Plan& plan = city.plan(person, {SOCIAL});
  city.scenario().zone_sample_fraction = 0.25;
  auto zones = zones_of(plan);
  // Home is left out of the count. That a thousand draws reach just three or four other zones
  // shows that the sample belongs to the person and is not renewed at each choice.
  zones.erase(1);
  EXPECT_THAT(zones.size(), testing::AnyOf(3, 4));

  city.scenario().utility_based_choice = city.scenario().log_traveler_utility = true;
  EXPECT_EQ(zones_of(plan).size(), 1);
  // The thousand choices were all for one plan, and they leave one log sum, not a thousand.
  EXPECT_EQ(person._chooser_state.log_sums().size(), 1);
}

}  // namespace
