/*
 * Checks which modes of travel a person is offered and which they choose. modes_of draws a
 * thousand answers from Mode_Chooser and gives their shares in percent, while
 * Define_Travel_Context shows what is available and at what level of service. That comes from the
 * skims, from zone averages where the destination is open, or from the router if the scenario asks
 * for it. Several tests first settle earlier trips, because these decide where the car or bicycle
 * stands. Both work from the current state, so a test can change scenario, network or schedule
 * between calls.
 */
#include <gmock/gmock.h>

#include <log4cpp/Category.hh>

#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/choice/mode/Routed_LOS.h"
#include "activity_simulator/choice/mode/Travel_Context.h"
#include "activity_simulator/choice/mode/Value_Of_Time.h"
#include "choice/Choosing_City.h"
#include "city/Transit.h"
#include "core/Logging.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace {

using namespace Person_Components::Implementations;
using city::Choosing_City;
using city::modes_of;
using city::zones_of;
using testing::ElementsAre;
using testing::Key;
using enum Vehicle_Type_Keys;
using enum ACTIVITY_TYPES;

constexpr float hour = 3600;

// Lets debug lines reach the log while it lives.
struct Debug_Logging {
  Debug_Logging() { velmora::Log::Log().setPriority(velmora::log_priority::debug); }
  ~Debug_Logging() { velmora::Log::Log().setPriority(velmora::log_priority::info); }
};

TEST(Mode_Choice, MostDriveAndNobodyTakesAModeWithoutService) {
  Choosing_City city;
  const Debug_Logging debugging;
  Person& person = city.resident(city.at(0, 0));
  const Activity_Plan& work = city.plan(person, {WORK, city.at(9, 9), 8 * hour, 8 * hour});
  auto modes = modes_of(work);
  EXPECT_GT(modes[SOV], 70);
  EXPECT_FALSE(modes.contains(BUS) || modes.contains(RAIL) || modes.contains(FAIL_MODE));
  EXPECT_FALSE(city.log.contains("# Person="));
  EXPECT_FALSE(modes_of(work, {.sov = false}).contains(SOV));
  EXPECT_THAT(modes_of(city.plan(person, {ERRANDS, city.at(1, 1)})), ElementsAre(Key(WALK))) << "within 250 m";
}

TEST(Mode_Choice, OwnParametersDecideAndAFailureKeepsTheCommuteMode) {
  Choosing_City city;
  const Debug_Logging debugging;
  Person& person = city.resident(city.at(0, 0), {.income = 60000, .vehicles = 1, .bikes = 1});
  const Activity_Plan& work = city.plan(person, {WORK, city.at(9, 9), 8 * hour, 8 * hour});
  // A copy: the shared parameters stay as they are, and the changes reach this person alone
  // through set_mode_parameters.
  Drawn_Mode_Parameters own = city.parameters.mode.shared_parameters;
  own.constants[HBW]._ASC_Bike = 95;
  own._b_IVTT_Auto *= 2;
  person._chooser_state.set_mode_parameters(own);
  EXPECT_THAT(modes_of(work), ElementsAre(Key(BIKE)));
  EXPECT_NEAR(Mode_Chooser(person)._Value_of_Travel_Time(SOV, ERRANDS), 36, 0.1);

  // With all these constants at -500 no mode is left to choose, and the answer is FAIL_MODE, not
  // the least bad mode. The failed choice must also leave the recorded commute mode alone.
  own.constants[HBW] = {-500, -500, -500, -500, -500, -500};
  person._chooser_state.set_mode_parameters(own);
  EXPECT_EQ(Mode_Chooser(person)._Choose_Mode(work), FAIL_MODE);
  EXPECT_EQ(person._static_properties.journey_to_work_mode, 9);
  EXPECT_TRUE(city.log.contains(", paramaters: , ASC_Bike=-500"));
}

TEST(Mode_Choice, WhereOperatorsAreSimulatedTheyDecideOnTaxis) {
  Choosing_City city;
  Person& person = city.resident(city.at(0, 0));
  const Activity_Plan& work = city.plan(person, {WORK, city.at(9, 9), 8 * hour, 8 * hour});
  for (const bool simulated : {false, true}) {
    city.scenario().use_tnc_system = simulated;
    EXPECT_EQ(Define_Travel_Context(work).available.taxi, !simulated) << "there is none";
  }
}

TEST(Mode_Choice, TheCarIsWhereItsLastDriverTookIt) {
  Choosing_City city;
  Person& driver = city.resident(city.at(0, 0));
  Person& partner = city.member_of(driver._household);
  const Activity_Plan& errand = city.plan(partner, {ERRANDS, city.at(9, 0), 10 * hour, hour});
  EXPECT_TRUE(Define_Travel_Context(errand).available.household_ride);

  // The visit lasts from 9:00 to 11:00 and takes the household's one car along, so the partner's
  // errand at 10:00 finds neither a car to drive nor a ride.
  city.settled_plan(driver, {SOCIAL, city.at(9, 9), 9 * hour, 2 * hour, SOV});
  const Available_Modes left = Define_Travel_Context(errand).available;
  EXPECT_FALSE(left.sov || left.household_ride);
  // The driver goes on from (9, 9) six minutes after the visit ends, and the car is there too.
  // Though the next stop is a block away, leaving the car behind is not an option.
  EXPECT_THAT(modes_of(city.plan(driver, {EAT_OUT, city.at(9, 10), 11.1f * hour, hour})), ElementsAre(Key(SOV)));

  Person& commuter = city.resident(city.at(0, 0));
  city.settled_plan(commuter, {WORK, city.at(9, 9), 9 * hour, 2 * hour, PARK_AND_RAIL});
  const Activity_Plan& shopping =
      city.plan(city.member_of(commuter._household), {ERRANDS, city.at(9, 0), 10 * hour, hour});
  EXPECT_FALSE(Define_Travel_Context(shopping).available.sov) << "it stands at the station";
}

// A way of having come to work and, if so set, of having walked on to lunch. has_car and
// has_bicycle are the answers expected, not what the household owns: in the test it has one of
// each.
struct Tour_Case {
  const char* why;
  Vehicle_Type_Keys to_work;
  bool walks_to_lunch;
  bool has_car;
  bool has_bicycle;
};

TEST(Mode_Choice, AwayFromHomeOneHasWhatOneCameWithToday) {
  Choosing_City city;
  for (const auto& [why, to_work, walks_to_lunch, has_car, has_bicycle] : std::initializer_list<Tour_Case>{
           {"a driver has the car", SOV, false, true, false},
           {"and walks back to it", SOV, true, true, false},
           {"a cyclist has the bicycle", BIKE, false, false, true},
           {"where it was left", BIKE, true, false, false},
           {"a passenger has neither", HOV, false, false, false},
       })
    for (const std::int16_t usual_commute : {0, 1, 9}) {
      Person& person = city.resident(city.at(0, 0), {.income = 60000, .vehicles = 1, .bikes = 1});
      // Runs through three commute modes, none of which may change the result: what counts is the
      // trip of today, not the habit.
      person._static_properties.journey_to_work_mode = usual_commute;
      person._properties.work_location_index = city.at(9, 9)->_internal_id;
      city.settled_plan(person, {WORK, city.at(9, 9), 8 * hour, 4 * hour, to_work});
      // settled_plan lets a trip begin at home, so lunch needs its origin moved to the workplace.
      // It starts at 12.1 h = 43560 s and lasts 300 s, which leaves 420 s until the errand at 12.3
      // h = 44280 s.
      if (walks_to_lunch)
        city.settled_plan(person, {EAT_OUT, city.at(10, 9), 12.1f * hour, 300, WALK})._trip.origin = city.at(9, 9);
      const Activity_Plan& errand = city.plan(person, {ERRANDS, city.at(10, 5), 12.3f * hour, hour});
      const Available_Modes available = Define_Travel_Context(errand).available;
      EXPECT_EQ(available.sov, has_car) << why << ", " << usual_commute;
      EXPECT_EQ(available.bike, has_bicycle) << why << ", " << usual_commute;
      EXPECT_EQ(modes_of(errand)[BIKE] > 50, has_bicycle) << why << ": few leave theirs behind";
    }
}

TEST(Mode_Choice, NobodyCyclesWithoutABicycle) {
  Choosing_City city;
  for (const std::int16_t bicycles : {0, 2}) {
    Household& household = city.resident(city.at(0, 0), {.income = 60000, .bikes = bicycles})._household;
    for (const std::int16_t age : {40, 12})
      for (const float start : {10 * hour, 15 * hour}) {
        const Activity_Plan& plan = city.plan(city.member_of(household, age), {SOCIAL, city.at(9, 0), start, hour});
        EXPECT_EQ(modes_of(plan).contains(BIKE), bicycles > 0) << age;
      }
  }
}

TEST(Mode_Choice, TimeIsCheapInACarThatDrivesItself) {
  Choosing_City city;
  Person& person = city.resident(city.at(0, 0));
  const Activity_Plan& errand = city.plan(person, {ERRANDS, city.at(9, 0), 10 * hour, hour});
  // Evaluated anew at each call, so it sees the vehicle and the scenario switch that are set
  // further down. The automated car alone leaves the factor at 1; with do_cav_vott_adjustment it
  // drops to a half.
  const auto factor = [&] {
    return _Value_of_Travel_Time_Adjustment(SOV, 10 * hour, errand, *city.at(0, 0), *city.at(9, 0));
  };
  static constexpr velmora::Vehicle_Characteristics automated = {.automation_level = 2};
  person._household._vehicles = {city.network().make<Vehicle>(1, velmora::Vehicle_Use::household, automated)};
  EXPECT_EQ(factor(), 1) << "not asked for";
  city.scenario().do_cav_vott_adjustment = true;
  EXPECT_EQ(factor(), 0.5f);
}

TEST(Mode_Choice, AnOpenDestinationTakesTheAveragesOfThePeriod) {
  using namespace Zone_Components::Implementations;
  Choosing_City city;
  Zone& zone = *city.at(0, 0)->_zone;
  zone._avg_distance = 5000;
  const Service_Averages bus = {600, 200, 100, 300, 2, 0};
  // Fills one period and one direction. The plan without a start falls into it and so gets 400 s
  // by car and 600 s in the vehicle of a service. A start one second before nine, at 32399 s,
  // belongs to another period and finds no transit.
  zone.set_averages(Day_Period::offpeak, Direction::outbound, {bus, bus, bus, bus, 400, 1, 0});
  Person& person = city.resident(city.at(0, 0));

  const Travel_Context at_nine = Define_Travel_Context(city.plan(person, {ERRANDS}));
  EXPECT_EQ(at_nine.los._auto_ttime, 400);
  EXPECT_EQ(at_nine.los._ivttime(TNC_AND_RIDE), 600);
  EXPECT_TRUE(at_nine.available.transit && at_nine.available.drive_to_transit);
  EXPECT_FALSE(Define_Travel_Context(city.plan(person, {ERRANDS, nullptr, 9 * hour - 1})).available.transit);
}

TEST(Mode_Choice, TheRouterReplacesTheSkimsAndMayFindNoRoad) {
  Choosing_City city;
  city.scenario().use_router_on_mode_choice = true;
  Person& person = city.resident(city.at(0, 0));
  const Activity_Plan& work = city.plan(person, {WORK, city.at(9, 9), 8 * hour, hour});
  EXPECT_THAT(Define_Travel_Context(work).los._auto_ttime, testing::AllOf(testing::Gt(180), testing::Lt(500)));
  EXPECT_EQ(Define_Travel_Context(work).los._auto_cost, 0) << "the distance is paid for apart";
  for (Link* const last : city.at(9, 9)->_drive_links) last->toll_auto = 2;
  EXPECT_EQ(Define_Travel_Context(work).los._auto_cost, 2);
  // With no road left to the door the router finds no route, and driving is withdrawn even though
  // the skims still hold a time for it. This comes last, as the tolls above need those links.
  city.at(9, 9)->_drive_links.clear();
  EXPECT_FALSE(Define_Travel_Context(work).available.sov);
}

// Along the bus of row 2.
TEST(Mode_Choice, TheRouterReplacesTheSkimsOfTransit) {
  city::City plan = city::city_with_choices();
  add_transit(plan, {.rail = {}});
  plan.scenario["use_router_on_mode_choice"] = "true";
  Choosing_City city(plan);
  const std::span<Zone* const> everywhere = city.network()._zones_by_index;
  // The skims promise half an hour, 1800 s, by all three services. Other times below must
  // therefore come from the router: about 300 s by bus, and a value near the largest float for the
  // train, which does not run.
  connect_zones(city, {{BUS, everywhere}, {RAIL, everywhere}, {PARK_AND_RIDE, everywhere}});
  Person& person = city.resident(city.at(0, 2));
  const auto trip_to = [&](int x) {
    return Define_Travel_Context(city.plan(person, {WORK, city.at(x, 2), 8 * hour, hour}));
  };

  const Travel_Context far = trip_to(11);
  EXPECT_TRUE(far.available.transit);
  EXPECT_NEAR(far.los._ivttime(BUS), 300, 60);
  EXPECT_EQ(far.los._fare(BUS), 2.5);
  EXPECT_EQ(far.los._transfers(BUS), 0);
  EXPECT_GT(far.los._ivttime(RAIL), 1e38) << "the skims have it, but no train runs";
  EXPECT_FALSE(trip_to(1).available.transit) << "the route is a walk";
}

TEST(Mode_Choice, TheRouterBillsOnlyTheTicketToWhoDrivesToTheTrain) {
  city::City plan = city::city_with_choices({.size = 24});
  add_transit(plan);
  Choosing_City city(plan);
  Person& person = city.resident(city.at(0, 0));
  Travel_Context trip = Define_Travel_Context(city.plan(person, {WORK, city.at(22, 20), 8 * hour, hour}));
  // Enters a ride by hand, as no service was put in the skims and the scenario does not ask for
  // the router. The fare that Update_LOS_From_Router then sets is the ticket, without the drive to
  // the station.
  trip.los.GetTransitLOS(PARK_AND_RIDE) = {.ivttime = 1800};
  EXPECT_TRUE(Update_LOS_From_Router(trip, PARK_AND_RIDE));
  EXPECT_EQ(trip.los._fare(PARK_AND_RIDE), 3.5);
}

TEST(Mode_Choice, TheRouterFindsFerriesToo) {
  city::City plan = city::city_with_choices();
  // Route type 4 is a ferry in GTFS. It is expected under BUS, with a time below 360 + 900 = 1260
  // s, a bound that the 1800 s of the skims would miss.
  add_transit(plan, {.bus = {.first = 2, .spacing = 4, .service = {.route_type = 4}}, .rail = {}});
  plan.scenario["use_router_on_mode_choice"] = "true";
  Choosing_City city(plan);
  connect_zones(city, {{BUS, city.network()._zones_by_index}});
  Person& person = city.resident(city.at(0, 2));
  const Travel_Context trip = Define_Travel_Context(city.plan(person, {WORK, city.at(11, 2), 8 * hour, hour}));
  EXPECT_TRUE(trip.available.transit);
  EXPECT_THAT(trip.los._ivttime(BUS), testing::AllOf(testing::Gt(240), testing::Lt(360 + 900)));
}

TEST(Mode_Choice, FeedbackReplacesWhatIsAssumedOfSharedVehicles) {
  Choosing_City city;
  connect_zones(city, {{TNC_AND_RIDE, city.network()._zones_by_index}});
  Network& network = city.network();
  const std::size_t zones = network._zones_by_index.size();
  Ride_Hailing_Service service{"fleet", std::vector(zones, true), true};
  network._person_tnc_operators = {&service};
  network._escooter_service_zones = service._service_area;
  city.scenario().use_tnc_system = city.scenario().use_micromobility = city.scenario().tnc_feedback = true;
  Person& person = city.resident(city.at(0, 0));
  const auto errand_at = [&](float start) -> auto& { return city.plan(person, {ERRANDS, city.at(9, 9), start, 60}); };
  const auto terms_of = [&](const auto& plan) { return trip_variables(plan, Define_Travel_Context(plan)); };
  const Activity_Plan& at_eight = errand_at(8.5 * hour);
  // The tables have no entries yet, so the wait is the zone's own, divided by 60 to get minutes.
  // They must not be filled before this check.
  EXPECT_EQ(terms_of(at_eight).taxi_wait, city.at(0, 0)->_zone->_tnc_wait_time / 60) << "nothing was measured";

  auto& tables = network._zone_hourly_tables;
  network._tnc_wait_tables.resize(zones);
  tables.last_mile.resize(zones);
  tables.escooters.resize(zones);
  // The last index is the hour: 8.5 * hour falls into hour 8, where values are entered, and 7.5 *
  // hour into hour 7, which is left without any. Hence the errand at seven has no scooter to ride
  // and no drive to the stop.
  network._tnc_wait_tables[0][1][8] = 7;
  tables.last_mile[city.at(9, 9)->_zone->_internal_id][8] = {.share = 0.2f, .attempts = 6};
  tables.escooters[0][8] = 1;
  EXPECT_EQ(terms_of(at_eight).taxi_wait, 7);
  EXPECT_EQ(terms_of(at_eight).tnc_and_ride.drive, 1000);
  EXPECT_TRUE(modes_of(at_eight).contains(MICROM_NODOCK));
  const Activity_Plan& at_seven = errand_at(7.5 * hour);
  EXPECT_EQ(terms_of(at_seven).tnc_and_ride.drive, 0);
  EXPECT_FALSE(modes_of(at_seven).contains(MICROM_NODOCK));
}

TEST(Mode_Choice, SharedVehiclesTakeTheirShares) {
  auto short_rides = city::city_with_choices();
  // Must be set before the city is loaded from these rows. Scooters then go to (1, 1) but not to
  // (9, 9), and this holds both when a mode is chosen and when a destination is sought for a mode
  // already settled.
  short_rides.routing_model["bikeThreshold"] = "2000";
  Choosing_City city(short_rides);
  Network& network = city.network();
  const std::vector<bool> everywhere(network._zones_by_index.size(), true);
  Person& person = city.resident(city.at(0, 0));
  person._properties.escooter_use_level = 3;
  city.scenario().use_micromobility = true;
  network._escooter_service_zones = everywhere;
  EXPECT_NEAR(modes_of(city.plan(person, {ERRANDS, city.at(1, 1)}))[MICROM_NODOCK], 60, 5);
  EXPECT_FALSE(modes_of(city.plan(person, {ERRANDS, city.at(9, 9)})).contains(MICROM_NODOCK))
      << "farther than one rides";
  EXPECT_FALSE(zones_of(city.plan(person, {ERRANDS, nullptr, 10 * hour, hour, MICROM_NODOCK}))
                   .contains(city.at(9, 9)->_zone->_uuid))
      << "also for who has settled on riding";

  city.scenario().use_tnc_system = true;
  Ride_Hailing_Service service;
  service._service_area = everywhere;
  service._excludes_private_cars = true;
  network._tnc_operators_container = network._person_tnc_operators = {&service};
  const auto modes = modes_of(city.plan(person, {ERRANDS, city.at(9, 9)}));
  EXPECT_TRUE(modes.contains(TAXI) && !modes.contains(SOV) && !modes.contains(HOV));
}

TEST(Mode_Choice, TheSchoolBusTakesTheRestOfThePupils) {
  Choosing_City city;
  Person& child = city.member_of(city.resident(city.at(0, 0))._household, 10);
  auto modes = modes_of(city.plan(child, {SCHOOL, city.at(9, 9), 8 * hour, hour}));
  EXPECT_NEAR(modes[SCHOOLBUS], 36.5, 5);
  EXPECT_FALSE(modes.contains(BUS)) << "none runs";
  EXPECT_FALSE(modes_of(city.plan(child, {WORK, city.at(9, 9), 8 * hour, hour})).contains(SCHOOLBUS)) << "to a job";

  for (const ACTIVITY_TYPES day : {SCHOOL, WORK}) {
    // A new sibling for each pass, since a second settled day would mix with the first. The way
    // home offers a school bus after a morning at school but not after one at work, though both
    // end at noon.
    Person& sibling = city.member_of(child._household, 14);
    city.settled_plan(sibling, {day, city.at(9, 9), 8 * hour, 4 * hour, HOV});
    const Activity_Plan& home = city.plan(sibling, {HOME, sibling.home(), 13 * hour, hour});
    EXPECT_EQ(modes_of(home).contains(SCHOOLBUS), day == SCHOOL);
  }
}

TEST(Mode_Choice, AChildTakesTheBusOnlyWhereTransitIsAllowed) {
  Choosing_City city;
  // Without this no bus would run, and the second check would hold even if the allowed modes were
  // ignored.
  connect_zones(city, {{BUS, city.network()._zones_by_index}});
  Person& child = city.member_of(city.resident(city.at(0, 0))._household, 10);
  const Activity_Plan& school = city.plan(child, {SCHOOL, city.at(9, 9), 8 * hour, hour});
  EXPECT_TRUE(modes_of(school).contains(BUS));
  EXPECT_FALSE(modes_of(school, {.transit = false}).contains(BUS));
}

}  // namespace
