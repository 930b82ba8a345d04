/*
 * Checks which ride-hailing operators may serve a trip and how their rides to and from transit are
 * counted. The fixture loads a small city and fills the network's lists with three operators of
 * its own; its tests then ask the chooser and the first-mile check without running a world. They
 * flip switches halfway, so the order of the expectations matters.
 */
#include "Transit_City.h"
#include "scenario_manager/Scenario.h"
#include "tnc_operator/TNC_Operator_Chooser.h"

namespace city {
namespace {

namespace Types = TNC_Operator_Components::Types;
using testing::ElementsAre;
using testing::IsEmpty;
using velmora::_Evaluate_FMLM_Availability;
using velmora::Idle_Structure;

// Zones 1 and 2 are the south-west and the south-east, 3 and 4 lie north of them.
class Ride_Hailing : public testing::Test {
 protected:
  // South serves zones 1 and 2, courier 1 and 3, and everywhere keeps the area it was built with.
  // The order in the lists counts, as results are expected in it: courier before everywhere for
  // mixed.
  Ride_Hailing() {
    loaded.scenario().use_tnc_system = true;
    south._service_area = {true, true, false, false};
    courier._service_area = {true, false, true, false};
    south._log_tnc_and_ride = everywhere._log_tnc_and_ride = true;
    loaded.network()._tnc_operators_container = {&courier, &south, &everywhere};
    loaded.network()._person_tnc_operators = {&south, &everywhere};
    loaded.network()._meals_and_grocery_tnc_operators = {&courier};
  }

  std::vector<TNC_Operator*> serving(int origin, int destination, Types::TNC_Operator_Delivery_Types type) {
    const auto& zones = loaded.network()._zones_container;
    std::vector<TNC_Operator*> found;
    const bool any =
        TNC_Operator_Chooser::_get_operators_in_service_area(zones.find(origin), zones.find(destination), type, found);
    EXPECT_EQ(any, !found.empty());
    return found;
  }

  bool available(int street) { return _Evaluate_FMLM_Availability(loaded.link(street)); }

  const Loaded_Transit loaded{City(grid)};
  TNC_Operator south{"south", Idle_Structure::none};
  TNC_Operator everywhere{"everywhere", Idle_Structure::none};
  TNC_Operator courier{"courier", Idle_Structure::none};
};

TEST_F(Ride_Hailing, OperatorsOfTheDeliveryTypeThatServeBothZonesAreListed) {
  EXPECT_THAT(serving(1, 2, Types::person), ElementsAre(&south, &everywhere));
  EXPECT_THAT(serving(1, 3, Types::person), ElementsAre(&everywhere));
  EXPECT_THAT(serving(1, 3, Types::mixed), ElementsAre(&courier, &everywhere));
  EXPECT_THAT(serving(1, 3, Types::meals_and_grocery), ElementsAre(&courier));
  EXPECT_THAT(serving(1, 3, Types::relocator), IsEmpty());
  EXPECT_THAT(serving(1, 99, Types::person), IsEmpty());
  loaded.scenario().use_tnc_system = false;
  EXPECT_THAT(serving(1, 2, Types::person), IsEmpty());
}

// From zone 1 to 2 south comes first at both ends. From 1 to 3 it is south at one end and
// everywhere at the other, so there is no ride although everywhere serves both.
TEST_F(Ride_Hailing, FirstMileRidesNeedTheSameFirstOperatorAtBothEnds) {
  EXPECT_TRUE(available(grid.east_street(2, 0))) << "from zone 1 to 2";
  EXPECT_FALSE(available(grid.north_street(0, 2))) << "from zone 1 to 3";
  south._log_tnc_and_ride = false;
  EXPECT_FALSE(available(grid.east_street(0, 0))) << "only the second operator offers them";
  EXPECT_TRUE(available(grid.east_street(0, 4)));
  loaded.scenario().use_tnc_system = false;
  EXPECT_FALSE(available(grid.east_street(0, 4)));
}

TEST(Ride_Hailing_Statistics, CountEveryRequestAndThoseWithARoute) {
  velmora::Zone_Statistics statistics(3, 2);
  // The limit for having a route lies between these two times, so both count as requests but only
  // one as a leg with a route.
  for (const float time : {59939.9f, 59940.0f}) statistics._log_access_egress_TNC_AND_RIDE(0, 2, time, 1);

  EXPECT_EQ(statistics.access_requests(0, 1), 2);
  EXPECT_EQ(statistics.egress_requests(2, 1), 2);
  EXPECT_EQ(statistics.access_legs_with_route(0, 1), 1);
  EXPECT_EQ(statistics.egress_legs_with_route(2, 1), 1);
}

}  // namespace
}  // namespace city
