// The formulas and tables of the choice models, without a world.
#include <gmock/gmock.h>

#include <cmath>
#include <limits>

#include "activity_simulator/choice/destination/Destination_Utility.h"
#include "activity_simulator/choice/mode/Fixed_Shares.h"
#include "activity_simulator/choice/mode/Mode_Utility.h"
#include "activity_simulator/choice/mode/Value_Of_Time.h"
#include "activity_simulator/choice/parking/Parking_Utility.h"
#include "activity_simulator/choice/timing/Start_Times.h"
#include "activity_simulator/choice/timing/Timing_Utility.h"
#include "support/Log_Capture.h"

namespace {

using namespace Person_Components::Implementations;
using enum Vehicle_Type_Keys;
using enum ACTIVITY_TYPES;

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float not_a_number = std::numeric_limits<float>::quiet_NaN();

TEST(Value_Of_Time, IsTimeOverMoneyWithinBounds) {
  const Drawn_Mode_Parameters drawn = {
      .constants = {}, ._b_IVTT_Auto = -0.03f, ._b_IVTT_Walk = -1, ._b_IVTT_PT = -0.02f};
  // An hour is worth 60 times the coefficient of a minute over that of a dollar: 60 * -0.03 / -0.1
  // = 18 for SOV. RIDE_AND_UNPARK takes the transit coefficient, which gives 12. WALK would come
  // to 600 and is held at 150; BIKE, with no coefficient set here, ends at the lower bound of 5.
  for (const auto& [mode, dollars] : {std::pair(SOV, 18), {RIDE_AND_UNPARK, 12}, {WALK, 150}, {BIKE, 5}})
    EXPECT_FLOAT_EQ(*value_of_time(mode, -0.1f, drawn), dollars);
  // SCHOOLBUS has no value of time, so a cost of zero is no error for it, as it is for SOV.
  EXPECT_FALSE(value_of_time(SCHOOLBUS, 0, drawn));
  EXPECT_FATAL(value_of_time(SOV, 0, drawn),
               "For SOV a division by zero was detected in the VOT calculation. In \"mode_choice_model_file\"");
  EXPECT_FATAL(value_of_time(BUS, 0.5, drawn), "negative VOT was detected from the division of -0.020000/0.500000");

  const Mode_Coefficients costs = {.shared_parameters = {}, ._b_Monetary_Cost = -1, ._b_Monetary_Cost_Mandatory = -2};
  // The logarithm of the income makes a dollar weigh less for the rich: -2 / 10.82 = -0.185 for
  // WORK, which uses the mandatory coefficient. An income that is not a number counts as 1000.
  EXPECT_FLOAT_EQ(cost_coefficient(WORK, 50000, costs), -2 / std::log(50000.0f));
  EXPECT_FLOAT_EQ(cost_coefficient(SHOP_MAJOR, not_a_number, costs), -1 / std::log(1000.0f));
}

TEST(Value_Of_Time, FallsInAnAutomatedCar) {
  using enum Automation;
  for (const auto& [trip, factor] : std::initializer_list<std::pair<Automated_Trip, float>>{
           {{.automation = none, .highway_share = 1}, 1},
           {{.automation = partial, .mandatory = true, .highway_share = 1}, 0.45f},
           {{.automation = partial, .highway_share = 0.5}, 0.95f},
           {{.automation = full, .cautious = true, .congestion_index = 1.5}, 0.9f},
           {{.automation = full, .flexible = true, .congestion_index = 2}, 0.35f},
       })
    EXPECT_FLOAT_EQ(automation_factor(trip), factor);
}

TEST(Mode_Utility, SumsTheTermsOfEachMode) {
  // Values that all differ let a swapped coefficient show in the sum. The constants count up in
  // the order of the cases below, from 1 for SOV to 10 for PARK_AND_RAIL.
  Drawn_Mode_Parameters drawn = {{}, -0.1f, -0.2f, -0.3f, -0.4f, -0.5f, -0.6f, -0.7f, -0.8f, -0.9f, -1};
  drawn.constants[NHB] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
  const Mode_Coefficients b = {.shared_parameters = {},
                               ._NHB_ASC_TNC_AND_RIDE = 11,
                               ._NHB_PT_Walk_In_Suburbs = 0.5,
                               ._HBW_bIVTT_tncAcEg = -0.25,
                               ._HBW_bInitWait_TransferTime_tncXit = -0.5,
                               ._bTT_multiplier_suburb = 2,
                               ._b_female_bike = -2,
                               ._b_Has_License_GetDrive_HH = 0.25};
  // The transfers count as minutes: with the 10 in the vehicle they make 20, and 20 * -0.6 is the
  // -12 of BUS.
  const Transit_Variables ride = {.in_vehicle = 10, .walk = 5, .wait = 2, .drive = 3, .transfers = 10, .cost = 4};
  const Trip_Variables trip = {.purpose = NHB,
                               .in_suburbs = true,
                               .cost_coefficient = -0.5,
                               .auto_time = 10,
                               .taxi_time = 12,
                               .taxi_wait = 3,
                               .walk_time = 30,
                               .bike_time = 20,
                               .parking_cost = 5,
                               .toll = 2,
                               .operating_cost = 1,
                               .taxi_fare = 20,
                               .bus = ride,
                               .park_and_ride = ride,
                               .rail = ride,
                               .park_and_rail = ride,
                               .tnc_and_ride = ride,
                               .female = true};
  // SOV pays parking, toll and operation, 8 * -0.5 = -4, while HOV and household_ride bear half of
  // it. Here the suburbs double the times of BUS alone and add 0.5 to its constant of 7. Driving
  // to the stop costs 3 * -0.1 = -0.3, but 3 * -0.5 = -1.5 for TNC_AND_RIDE, which also takes HBW
  // coefficients although the trip is NHB.
  for (const auto& [mode, utility] : std::initializer_list<std::pair<Vehicle_Type_Keys, double>>{
           {SOV, -1 + 1 - 4},
           {HOV, -2 + 2 - 2},
           {household_ride, -2 + 3 - 2 + 0.25},
           {BIKE, -6 + 4 - 2},
           {WALK, -12 + 5},
           {TAXI, -6 + 6 - 10 - 3},
           {BUS, 2 * (-12 - 2 - 1.6) + 7.5 - 2},
           {PARK_AND_RIDE, -12 + 8 - 2 - 1.6 - 0.3 - 2},
           {RAIL, -14 + 9 - 2 - 2 - 1.8},
           {PARK_AND_RAIL, -14 + 10 - 2 - 1.8 - 0.3 - 2},
           {TNC_AND_RIDE, -1.5 + 11 - 5 - 1 - 2 - 2},
       })
    EXPECT_NEAR(mode_utility(mode, trip, drawn, b), utility, 1e-4) << static_cast<int>(mode);
  EXPECT_FATAL(mode_utility(SCHOOLBUS, trip, drawn, b), "UNKNOWN MODE TYPE.");
}

TEST(Mode_Rules, GiveChildrenFixedShares) {
  const Child_Trip to_school = {10, false, true, 0.3f, 0, 3750};
  const Child_Trip far_in_the_suburbs = {12, true, false, 3, 0, 3750};
  const Child_Trip near_a_bus = {12, false, false, 1, 1499, 3750};
  const Child_Trip far_from_a_bus = {12, false, false, 1, 1500, 3750};
  // The shares lie end to end along r, so one r can mean different modes: 0.95 is BUS at a
  // distance of 1499 and BIKE at 1500. At 0.99 the trip to school gets no mode at all.
  for (const auto& [trip, r, mode] :
       std::initializer_list<std::tuple<Child_Trip, float, std::optional<Vehicle_Type_Keys>>>{
           {to_school, 0.26f, HOV},
           {to_school, 0.96f, WALK},
           {to_school, 0.985f, BUS},
           {to_school, 0.99f, std::nullopt},
           {far_in_the_suburbs, 0.723f, HOV},
           {far_in_the_suburbs, 0.725f, BIKE},
           {near_a_bus, 0.95f, BUS},
           {far_from_a_bus, 0.95f, BIKE}})
    EXPECT_EQ(mode_of_child(trip, r), mode) << trip.kilometres << " km, r " << r;
}

TEST(Destination_Utility, HasAFormulaForWorkForSchoolAndForTheRest) {
  Destination_Coefficients b;
  Purpose_Coefficients& other = b.purposes.back();
  other._BTT = -0.1f;
  other._C_DISTANCE = 2;
  other._BRACED = -1;
  other._GAMMA = 0.5;
  other._BEmRet = 2;
  other._THETAS = 0.25;
  b._C_DISTANCE_ERRANDS = 3;
  b.schools[0] = {-0.4f, 2};
  // For work the detour counts half: -0.2 * 10 / 2 = -1, and by bus -0.4 * 10 / 2 = -2. The
  // teacher's related jobs are the 3000 of the government, 2 * 3 = 6, and the other 2000 add 0.5 *
  // 2 = 1. For the shop assistant the two groups swap roles.
  b.work._BTTAUTO = -0.2f;
  b.work._BTTTRAN = -0.4f;
  b.work._BEmRet = 1;
  b.work._BEmGov = 2;
  b.work._BEmUnrelated = 0.5;
  b.work._BLuArea_Related = 0.1f;
  // The school area is 1000 square feet in square metres. The term is the logarithm of one more,
  // ln 1001, so that an area of 0 adds 0 and not minus infinity.
  const Destination_Candidate zone = {.detour = 10,
                                      .sampling_weight = 5,
                                      .employment_total = 5000,
                                      .employment = {2000, 0, 0, 3000, 0, 0},
                                      .accessibility = {0, 0, 8000, 0, 0, 0},
                                      .areas = {.school = 92.90304f},
                                      .percent_white = 0.3f,
                                      .percent_black = 0.2f,
                                      .enrolment = 100};
  struct Case {
    const char* why;
    Destination_Seeker seeker;
    double utility;
  };
  // Each row gets ln 5 for the sampling weight on top. In the first, the detour gives -0.1 * 10 *
  // 2 = -2, race -1 * (1 - 0.3) = -0.7, jobs 0.5 * ln(2 * 2) = ln 2 and accessibility 0.25 * 8 =
  // 2, the last two in thousands. ERRANDS has a distance scale of 3, and race 3 takes the
  // remaining share of 0.5.
  for (const auto& [why, seeker, utility] : std::initializer_list<Case>{
           {"a type without a group", {.activity_type = OTHER, .race = 1}, -2 - 0.7 + std::log(2) + 2},
           {"one with a scale of its own", {.activity_type = ERRANDS, .race = 3}, -3 - 0.5 + std::log(2) + 2},
           {"another group", {.activity_type = SOCIAL}, 0},
           {"school", {.activity_type = SCHOOL}, std::log(100) - 4},
           {"a teacher", {.activity_type = WORK, .industry = 7870}, -1 + 6 + 1 + 0.1 * std::log(1001)},
           {"a shop assistant by bus", {.activity_type = PART_WORK, .mode = BUS, .industry = 5000}, -2 + 2 + 1.5},
       })
    EXPECT_NEAR(destination_utility(seeker, zone, b), utility + std::log(5), 1e-4) << why;
  // A candidate with nothing set and one at an infinite detour get fixed, finite floors in place
  // of a sum.
  EXPECT_EQ(destination_utility({.activity_type = WORK}, {}, b), -9999999);
  EXPECT_FLOAT_EQ(destination_utility({.activity_type = SOCIAL}, {.detour = infinity}, b), -9999.9f);
}

TEST(Parking_Utility, CountsARideOnAnEScooterAsAShorterWalk) {
  const Parking_Coefficients b = {{._dist = -1, ._fee = -0.5}, {._dist = -2, ._urg = 1}, 3};
  const Parking_Context context = {.urgent = true, .walk_speed = 1, .bike_speed = 4};
  using enum Parking_Option_Type;
  // On the street the walk counts in full although the last flag is true. In a garage the flag
  // cuts it to walk_speed / bike_speed = 1/4, from -3.219 to -0.805. The fee of 4 takes 4 * 0.5 =
  // 2 off the street, and the 1 of the garages is their term for urgency.
  EXPECT_NEAR(parking_utility({{}, on_street, nullptr, 4, 1, true}, context, b), -1.609 + 3 - 2, 1e-3);
  EXPECT_NEAR(parking_utility({{}, garage, nullptr, 4, 1, false}, context, b), -3.219 + 1, 1e-3);
  EXPECT_NEAR(parking_utility({{}, garage, nullptr, 4, 1, true}, context, b), -0.805 + 1, 1e-3);
}

TEST(Timing_Utility, PeriodsWithoutAWayDifferByNothing) {
  Timing_Coefficients b;
  b._S_AMPEAK_TT = b._S_EVENING_TT = -1;
  b.constants[EVENING]._LEISURE = 2;
  // A plain product with these minutes would be infinite or not a number. Instead each term of
  // travel time or occupancy settles at 5 * ln 2 = 3.47: one in AMPEAK, three in AMOFFPEAK, two in
  // each of the next two periods, one in EVENING. RECREATION reads the constant of LEISURE, hence
  // the 2.
  const auto utilities =
      timing_utilities({.activity_type = RECREATION,
                        .travel_minutes = {infinity, not_a_number, infinity, infinity, infinity, not_a_number}},
                       b);
  const float five = 5 * std::log(2.0f);
  EXPECT_THAT(utilities, testing::Pointwise(testing::FloatNear(1e-5), {-five, -3 * five, -2 * five, -2 * five, 2 - five,
                                                                       std::numeric_limits<float>::lowest()}));
}

TEST(Start_Times, MoveToTheEdgeOfAGap) {
  struct Case {
    const char* why;
    std::vector<std::pair<float, float>> gaps;
    std::optional<float> start;
  };
  // A stay of 60 minutes is meant to start at 450. Nothing comes back both when the window is free
  // and when no gap is long enough. Otherwise the start moves to an edge set by another activity,
  // the nearer of two: 520 - 60 = 460 is 10 away, 370 is 80. The window's own end is no such edge:
  // in the fourth row 540 - 60 = 480 would be nearer, yet 400 is taken.
  for (const auto& [why, gaps, start] : std::initializer_list<Case>{
           {"a free window", {{360, 540}}, std::nullopt},
           {"too short", {{440, 470}}, std::nullopt},
           {"before the next activity", {{360, 520}}, 460},
           {"after the last", {{400, 540}}, 400},
           {"between two, nearer the second", {{370, 520}}, 460},
           {"just long enough", {{360, 380}, {440, 500}}, 440},
       })
    EXPECT_EQ(start_within_gaps({450, 60, 1}, gaps, 360, 540), start) << why;
}

}  // namespace
