/*
 * Checks how a plan turns a computed multimodal path into its trajectory. The path carries running
 * totals from link to link, while the plan keeps times and costs per link as well as totals for
 * the trip. One test reads those values, another spoils a good path and expects the conversion to
 * refuse it, and the last builds the same records from a road trip's entry times. A Loaded_City
 * comes first in each test, because links and trips are looked up in the network it loads.
 */
#include <gmock/gmock.h>

#include <functional>
#include <utility>
#include <vector>

#include "Transit_City.h"
#include "routing/Routable_Network.h"

namespace city {
namespace {

using Path = std::vector<velmora::Multimodal_Path_Element>;

// Elements 0 and 1 walk to the stop, 2 and 3 ride one bus, 4 to 6 another, 7 and 8 walk.
Path path_with_transfer(const Loaded_City& loaded) {
  const Grid grid;
  const velmora::Candidate origin = {&link_of(walkway(grid.east_street(0, 2)), 1), 10};
  const velmora::Candidate destination = {&link_of(walkway(grid.east_street(2, 5))), 10};
  return loaded.network()
      ._routable_networks.front()
      ->_compute_multimodal_network_path({}, {{&origin, 1}, {&destination, 1}, Mode::BUS, eight - 60})
      .elements;
}

TEST(Multimodal_Trajectory, HoldsEachLinksShareAndTheTotalsUpToTheLastLink) {
  const Loaded_City loaded(city_with_transit());
  Movement_Plan plan;
  plan.departed_time = eight - 60;
  plan._set_multimodal_trajectory(path_with_transfer(loaded));
  ASSERT_EQ(plan.trajectory_container.size(), 9U);
  plan._validate_multimodal_trajectory();
  EXPECT_EQ(plan.trajectory_container[0].multimodal->est.start_time, eight - 60);
  EXPECT_EQ(plan.length, 2 * 200 + 2 * 10 + 5 * 200);
  // The trip leaves at eight - 60 and arrives at eight + 147, which makes 60 + 147 = 207 s.
  EXPECT_EQ(plan.routed_travel_time, 207);
  EXPECT_EQ(plan.mm_los_totals.arrival_time, eight + 147);
  EXPECT_EQ(plan.mm_path_totals.monetary_cost, 3);

  // The plan is handed its own container, so the copy must cope with a source that it also
  // changes. Nine links came in, so index 10 exists only through the copy. The reference below is
  // taken afterwards, as growth may move the elements.
  plan._copy_trajectory(0, 5, plan.trajectory_container);
  const auto& transfer = plan.trajectory_container[4].multimodal;
  EXPECT_EQ(transfer->transit_vehicle_trip, &trip_of(pattern(2, 0), bus_at_eight));
  EXPECT_EQ(transfer->sequence, 2);
  EXPECT_EQ(transfer->est.start_time, eight + 50);
  EXPECT_EQ(transfer->est.time, 30);
  EXPECT_NEAR(transfer->est.bus_wait_time, 10, 0.001);
  EXPECT_EQ(transfer->est.monetary_cost, 0.5);
  EXPECT_EQ(plan.trajectory_container[10].multimodal->est.wait_count, 2);
  EXPECT_EQ(plan.trajectory_container[10].multimodal->est.transfer_pen, 900);
}

TEST(Multimodal_Trajectory, RefusesAPathThatContradictsItself) {
  const Loaded_City loaded(city_with_transit());
  // A path's seq is one more than the sequence the plan keeps: 3 is reported as 2, and 0 falls
  // below 0. The values in out are running totals, so a repeated one means no progress. The last
  // row must pass: a cost that is 0.01 off is tolerated, 0.03 is not.
  for (const auto& [change, message] : std::initializer_list<std::pair<std::function<void(Path&)>, const char*>>{
           {[](Path& p) { p[1].seq = -4; }, "Sequence must be -1, -2, or -3"},
           {[](Path& p) { p[2].seq = 0; }, "Sequence cannot be less than 0 for a transit trip!:\t200012"},
           {[](Path& p) { p[3].seq = 3; }, "Sequences are:\t0\t and:\t2"},
           {[](Path& p) { p[2].out.wait_count = p[3].out.wait_count = 0; }, "Boarding did not increase properly"},
           {[](Path& p) { p[4].out.wait_count = 1; }, "across two transit links and different trips"},
           {[](Path& p) { p[4].out.transfer_pen = 0; }, "cannot be less than base_transfer_penalty"},
           {[](Path& p) { p[3].out.transfer_pen = 900; }, "Transfer penalty did not increase properly"},
           {[](Path& p) { p[3].out.bus_ivt_time = p[2].out.bus_ivt_time; }, "Bus travel time did not increase"},
           {[](Path& p) { p[8].out.walk_time = p[7].out.walk_time; }, "Walk travel time did not increase"},
           {[](Path& p) { p[8].out.cost = 0; }, "out_cost error"},
           {[](Path& p) { p[8].out.monetary_cost -= 0.03f; }, "out_monetary_cost error"},
           {[](Path& p) { p[8].out.monetary_cost -= 0.01f; }, "(nothing was thrown)"},
       }) {
    // A fresh path for each row keeps an earlier change from causing the error of a later one.
    Path path = path_with_transfer(loaded);
    change(path);
    EXPECT_FATAL(Movement_Plan()._set_multimodal_trajectory(path), message);
  }
}

TEST(Multimodal_Trajectory, IsMadeFromATripByRoad) {
  const Loaded_City loaded(city_with_transit());
  Movement_Plan plan = plan_trip(1, 3, eight, Mode::TAXI);
  route(plan);
  EXPECT_FATAL(plan._validate_multimodal_trajectory(), "Trajectory_unit is not multimodal");

  // A link's time is the gap to the next entry, 125 - 100 = 25 s. The last link has no successor
  // and gets 0.
  plan.trajectory_container.at(0).enter_time = 100;
  plan.trajectory_container.at(1).enter_time = 125;
  plan._upgrade_trajectory_to_mm();
  plan._validate_multimodal_trajectory();
  const auto& first = plan.trajectory_container.front().multimodal;
  EXPECT_EQ(first->exp.start_time, 100);
  EXPECT_EQ(first->exp.time, 25);
  EXPECT_EQ(first->est.status, Person_Components::Types::Movement_Status_Keys::IN_TAXI);
  EXPECT_EQ(plan.trajectory_container.back().multimodal->exp.time, 0);
}

}  // namespace
}  // namespace city
