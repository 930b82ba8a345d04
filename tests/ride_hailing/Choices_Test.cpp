// The choice of operator, service and pooling.
#include <cmath>
#include <map>

#include "Cab_City.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"

namespace city {
namespace {

using testing::HasSubstr;

class Choices : public testing::Test {
 protected:
  // Each call replaces the request, so a reference from an earlier call must not be used after the
  // next.
  TNC_Request& choose() {
    request = velmora::Make_Owned<TNC_Request>(city.place({0, 0}), city.place({7, 0}), &rider);
    request->_estimated_od_travel_time = 120;
    city.chooser._Choose_Operator(*request, Types::person);
    return *request;
  }

  Cab_City city;
  Rider rider{1};
  velmora::Owned<TNC_Request> request;
};

TEST_F(Choices, TheCheapestOperatorIsTakenUnlessOneIsPreferred) {
  TNC_Operator& rival = TNC_Operator::add("Rival");
  EXPECT_EQ(choose()._operator, &city.cabs) << "the first of equals";
  // A wait of 2 minutes at 0.5 each adds 1 to the cost of the first operator in the origin's zone,
  // which breaks the tie in favour of the rival.
  city.chooser._wait_time_cost = 0.5f;
  city.cabs._zone_wait_minutes[0] = 2;
  EXPECT_EQ(choose()._operator, &rival);
  rider.who.preferred_operator = &city.cabs;
  EXPECT_EQ(choose()._operator, &city.cabs);

  city.cabs._services = {Types::STANDARD, Types::LUX};
  EXPECT_EQ(choose()._service_type, Types::STANDARD);
  rider.who.household_income = 300'000;
  EXPECT_EQ(choose()._service_type, Types::LUX) << "$6.00 less 3 against $3.00 and 1 for the wait";

  // The destination lies in zone 1, but its road begins in zone 2, and that is the zone asked
  // about. Closing zone 1 therefore changes nothing, while closing zone 2 below leaves nobody, as
  // the rival does not serve the origin.
  city.cabs._service_area[1] = rival._service_area[0] = false;
  EXPECT_EQ(choose()._operator, &city.cabs) << "the destination's road starts in the next zone";
  city.cabs._service_area[2] = false;
  EXPECT_EQ(choose()._operator, nullptr);
}

TEST_F(Choices, EachKindOfRideGetsItsShareOfTheDraws) {
  EXPECT_TRUE(choose()._pooled);
  city.cabs._strategies.assignment->_default_pooling = false;
  EXPECT_FALSE(choose()._pooled);

  Service_Coefficients coefficients;
  // The ride takes 120 seconds, or 2 minutes, so the utility is ln 9 + 2 - 2 = ln 9. This kind
  // weighs 9 and each of the other seven weighs 1, with all their coefficients at zero.
  coefficients.drs_yes.four_seater.lux = {._ASC = std::log(9.0f) + 2, ._B_IVTT = -1};
  city.chooser._service_choice.emplace(coefficients, Service_Choice::all_kinds(1));
  std::map<std::tuple<bool, int, int>, int> counts;
  for (int i = 0; i < 160; ++i) {
    // The draws are spread evenly over 0 to 1, so the counts are exact: of 160 draws, 9/16 make 90
    // and 1/16 makes 10.
    rider.next_draw = (i + 0.5) / 160;
    const TNC_Request& chosen = choose();
    ++counts[{chosen._pooled, chosen._seating_type, chosen._service_type}];
  }
  // Pooled or not, two seating types and two service types make eight kinds.
  ASSERT_EQ(counts.size(), 8U);
  for (const auto& [kind, count] : counts) EXPECT_EQ(count, (kind == std::tuple(true, 4, 1) ? 90 : 10));
}

TEST_F(Choices, GoOnWithoutAFareThatIsNoNumber) {
  struct Standard_Only final : velmora::Fare_Strategy {
    float _get_fare(TNC_Request&, TNC_Service_Types service, float, float) const override {
      return service == Types::STANDARD ? 1 : std::nanf("");
    }
  };
  city.cabs._strategies.fare = std::make_unique<Standard_Only>();
  // The service without a valid fare comes first. Comparisons with NaN are false, so a plain
  // search for the lowest cost that began with it would never move on to STANDARD.
  city.cabs._services = {Types::LUX, Types::STANDARD};
  city.chooser._service_choice.emplace(Service_Coefficients(), Service_Choice::all_kinds(1));
  EXPECT_EQ(choose()._service_type, Types::STANDARD) << "by the service choice";
  // With a second operator present the lowest cost decides. The rival offers no service, so it
  // cannot win.
  TNC_Operator::add("Rival")._services.clear();
  EXPECT_EQ(choose()._service_type, Types::STANDARD) << "by the lowest cost";
  // The 120 seconds are the estimated travel time that choose() sets.
  EXPECT_TRUE(city.loaded.log.contains("Cabs quotes a fare of nan for 120 s"));
}

struct Pooling_Case {
  const char* why;
  const char* model;
  std::function<void(Pooling_Models&)> set;
  bool pooled;
  int start = 6 * 3600;
};

// Utilities are so large that the draw plays no part, and that their exponentials would overflow. Nobody lives in this
// city's zones.
TEST_F(Choices, PoolingFollowsTheNamedModel) {
  rider.who = {.age = 54, .gender = 2, .household_income = 80'000, .household_adults = 1, .household_children = 2};
  // The logit is -250 by day and -250 + 500 = 250 at night, so the time alone decides.
  const auto night_only = [](Pooling_Models& m) { m.zy = {._ZY_Constant_M = -250, ._ZY_TOD_NIGH = 500}; };
  // Sums are chosen so that one missing or surplus term turns the answer. For the age of 54, -1000
  // + 3 x 400 = 200 pools, while two bands would leave -200. The peak case gives -250 + 500 = 250
  // for riding alone.
  const Pooling_Case cases[] = {
      {"this logit is that of riding alone", "zonebased", [](auto& m) { m.zonebased._B_TRIP_DIST = 500; }, false},
      {"and so its opposite pools", "zonebased", [](auto& m) { m.zonebased._B_TRIP_COST = -500; }, true},
      {"a run may start in the rush hours", "zonebased",
       [](auto& m) { m.zonebased = {._B_CONSTANT = -250, ._B_PEAK_AM = 500}; }, false, 7 * 3600},
      {"or at night", "zy", night_only, true, 18 * 3600},
      {"which ends at midnight", "zy", night_only, false, 24 * 3600},
      {"nothing speaks for it", "wtp", [](auto&) {}, false},
      {"a middle income does", "wtp", [](auto& m) { m.wtp._B_WTP_HH_INC_INDICATOR = 0.1f; }, true},
      {"the zone's detour stands in for an empty table", "wtp", [](auto& m) { m.wtp._B_WTP_TT_DIFF = 1; }, true},
      {"children shape an attitude", "kx",
       [](auto& m) {
         // Two children make 600, which beats the 500 for riding alone. Counting them as one would
         // give 300 and lose.
         m.kx._PRIVACY._NUM_CHILD = 300;
         m.kx._LV_PRIVACY_POOLED = 1;
         m.kx.solo._AV = 500;
       },
       true},
      {"the other alternative wins", "kx", [](auto& m) { m.kx.solo._FEMALE_AND_UNSTAFFED = 500; }, false},
      {"three bands hold the age of 54", "zy",
       [](auto& m) { m.zy = {._ZY_Constant_M = -1000, ._ZY_AGE_35 = 400, ._ZY_AGE_45 = 400, ._ZY_AGE_55 = 400}; },
       true},
      {"no car for the adult", "zy", [](auto& m) { m.zy._ZY_VPA_LESS = -500; }, false},
      {"who has no income weighs the rest all the same", "kx",
       [this](auto& m) {
         // This changes the rider for whatever follows, so the case has to stay last or the income
         // has to be restored.
         rider.who.household_income = 0;
         m.kx.pooled._AV = 500;
       },
       true},
  };
  city.loaded.scenario().tnc_feedback = true;
  // The models are asked during the run, five seconds after its start. Moving the scenario's start
  // time then moves the time of day for each case.
  city.script.at(5, [&] {
    for (const auto& [why, model, set, pooled, start] : cases) {
      city.loaded.scenario().start_time_in_seconds = start;
      // New models for each case, so that no coefficient carries over.
      Pooling_Models models;
      models._model_name = model;
      set(models);
      EXPECT_EQ(models._Calculate_TNC_Pooling_Choice(choose()), pooled) << why;
    }
  });
  city.run();
}

City city_with_pooling_model(const char* model) {
  City city = cab_city();
  city.scenario["use_TNC_pooling_model"] = "true";
  // Scenario values are JSON, so a string needs its own quotes within the raw literal.
  city.scenario["pooling_model_file"] = R"("pooling.json")";
  city.files["pooling.json"] = model;
  return city;
}

TEST(Pooling_Model_File, NamesTheModelAndItsCoefficients) {
  const Cab_City city(city_with_pooling_model(R"({
      "model_name": "kx",
      "attitudes": {"NUM_CHILD_PRIVACY": 1, "LV_PRIVACY_POOLED": 2},
      "alternatives": {"AV_SOLO": 3, "AV_TECH_SAFETY_AND_AV_POOLED": 4},
      "others": {"B_PEAK_AM": 5, "B_WTP_AGE": 6, "ZY_Constant_M": 7, "PRESCREENING_ON": 1}})"));
  const Pooling_Models& models = city.chooser._pooling;
  EXPECT_EQ(models._model_name, "kx");
  // Coefficients of models other than the named one are read as well. Keys for "kx" carry the
  // attitude or alternative at their end, which selects the structure: NUM_CHILD_PRIVACY becomes
  // _NUM_CHILD of _PRIVACY.
  EXPECT_THAT((std::vector{models.kx._PRIVACY._NUM_CHILD, models.kx._LV_PRIVACY_POOLED, models.kx.solo._AV,
                           models.kx.pooled._AV_TECH_SAFETY_AND_AV, models.zonebased._B_PEAK_AM, models.wtp._B_WTP_AGE,
                           models.zy._ZY_Constant_M, models.zy._PRESCREENING_ON}),
              testing::ElementsAre(1, 2, 3, 4, 5, 6, 7, 1));
}

TEST(Pooling_Model_File, HasToBeThereAndToNameAModel) {
  // Four ways to fail: no key in the scenario, no file behind the key, no model name in the file,
  // and a name in the wrong case, since "zy" is matched exactly. The message has to mention the
  // scenario key each time.
  City without_key = city_with_pooling_model("{}");
  without_key.scenario.erase("pooling_model_file");
  City without_file = city_with_pooling_model("{}");
  without_file.files.clear();
  for (const City& plan :
       {without_key, without_file, city_with_pooling_model("{}"), city_with_pooling_model(R"({"model_name": "ZY"})")})
    EXPECT_THAT(support::error_of([&] { Cab_City city(plan); }), HasSubstr("pooling_model_file"));
}

TEST_F(Choices, OnlyAPassengerNeedsAPoolingModel) {
  // Set after loading, so no model file has been read and the models are still without a name.
  city.loaded.scenario().use_TNC_pooling_model = true;
  // Without a passenger the request passes, and its pooling stays as set here. The same call with
  // a rider's request has to fail.
  auto goods = velmora::Make_Owned<TNC_Request>(city.place({0, 0}), city.place({7, 0}));
  goods->_pooled = false;
  EXPECT_FALSE(city.cabs._assign_TNC(std::move(goods))._pooled);
  choose();
  EXPECT_THAT(support::error_of([&] { city.cabs._assign_TNC(std::move(request)); }),
              HasSubstr("Uninitialized pooling model"));
}

TEST(Delivery_Types, HaveExactNames) {
  EXPECT_EQ(Types::tnc_delivery_type_from_string("meals_and_grocery"), Types::meals_and_grocery);
  EXPECT_THAT(support::error_of([] { Types::tnc_delivery_type_from_string("Mixed"); }),
              HasSubstr("Unknown TNC Delivery Type: Mixed"));
  // An empty name gets a message of its own, apart from that for an unknown one.
  EXPECT_THAT(support::error_of([] { Types::tnc_delivery_type_from_string(""); }), HasSubstr("not specified"));
}

}  // namespace
}  // namespace city
