/*
 * Checks which rows and path tables trips leave behind, and that none are lost when a run or a
 * write fails. Trips are either driven in a short day or built as plans and handed straight to the
 * demand. Trip rows go to the database and paths to a separate result file, whose tables are named
 * by the time of the batch; the path number in a trip row links the two. Some paths are written
 * during the run, and write_remaining_records writes those still held.
 */
#include <atomic>
#include <filesystem>
#include <stdexcept>
#include <thread>
#include <utility>
#include <vector>

#include "Drives.h"
#include "database_schema/demand/Trips.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traveler_simulator/Demand.h"

namespace city {
namespace {

// Leaves at second 100 of the run, and enters its second and last link 33 s later, 11 s late.
void drive_two_streets(Short_Day& day, Vehicle& car) {
  auto plan = plan_along(day, southern_streets(2));
  plan->traveler_id = car.vehicle_id;
  plan->departed_time = 100;
  plan->tolls_act = 1.5;
  plan->origin_location = day.network().get_location_by_uuid(1);
  plan->destination_location = day.network().get_location_by_uuid(2);
  // The car takes over the plan here, so everything must be set on it before, and the events below
  // reach it through the car.
  car.follow(std::move(plan));
  day.at(100, [&car] { car._move_to_origin_link(); });
  day.at(133, [&car] {
    car._move_to_next_link();
    car.end_drive();
  });
}

TEST(Trip_Records, ATripNamesItsPath) {
  City city;
  city.scenario["trajectory_write_interval"] = "0.25";
  Short_Day day(city);
  Vehicle car(7, Vehicle_Use::other, plain_car), unsampled(8, Vehicle_Use::other, plain_car);
  unsampled.records_path = false;
  drive_two_streets(day, car);
  drive_two_streets(day, unsampled);
  day.run();

  // The run starts at 21600, so second 100 becomes 21700. The routed time is 22 s and the drive
  // took 33, which gives a gap of 11 / 22 = 0.5. The unsampled car gets the same row, but with
  // path -1.
  EXPECT_EQ(day.rows("SELECT trip, path, start, end, experienced_gap, origin, destination, type, travel_distance, toll,"
                     " final_energy_level FROM Trip ORDER BY trip"),
            "7|0|21700.0|21733.0|0.5|1|2|22|400.0|1.5|-1.0\n8|-1|21700.0|21733.0|0.5|1|2|22|400.0|1.5|-1.0");
  // The path table holds times in whole thousandths of a second. The last link has no travel time,
  // since the trip ends on entering it.
  const int routed = static_cast<int>(1000 * (44 - day.link(grid.eastward(1, 0))->link_fftt));
  EXPECT_THAT(day.path_table("path_links_timestep_900"),
              ElementsAre(0, grid.eastward(0, 0), 100000, 33000, 0, routed, 0, grid.eastward(1, 0), 133000, 0, 0, 0));
}

TEST(Trip_Records, AreWrittenAfterAFailureToo) {
  Short_Day day;
  Vehicle car(7, Vehicle_Use::other, plain_car);
  drive_two_streets(day, car);
  // The trip ended at 133, so its path is still waiting when the run fails at 140, and the table
  // is named after that second.
  day.at(140, [] { throw std::runtime_error("a host's agent failed"); });
  EXPECT_FATAL(day.run(), "a host's agent failed");
  EXPECT_EQ(day.rows("SELECT trip, path FROM Trip"), "7|0");
  EXPECT_THAT(day.path_table("path_timestep_140"), ElementsAre(0, 0, 1, -1, -1));
}

TEST(Trip_Records, AFailureJustAfterABatchOfPathsLosesNoneOfTheLater) {
  const Short_Day day;
  for (int batch = 0; batch < 2; ++batch) {
    the_demand().add_path_record(*plan_along(day, southern_streets(2)));
    the_demand().write_remaining_records();
  }
  // Both batches are written at second 0. The second takes the next free name instead of clashing
  // with the first, and its path number carries on from 0 to 1.
  EXPECT_THAT(day.path_table("path_timestep_0"), ElementsAre(0, 0, 1, -1, -1));
  EXPECT_THAT(day.path_table("path_timestep_1"), ElementsAre(1, 0, 1, -1, -1));
  EXPECT_EQ(day.path_table("path_links_timestep_1").front(), 1);
}

// Any worker may come first.
TEST(Trip_Records, PathsOfThoseWhoLeaveAHailedCarTogetherAreNumberedByTheRider) {
  const Short_Day day;
  Vehicle cab(7, Vehicle_Use::fleet, plain_car);
  std::vector<int> paths;
  for (const int rider : {2, 1}) {
    const auto plan = plan_along(day, southern_streets(2));
    plan->traveler_id = rider;
    plan->vehicle = &cab;
    paths.push_back(the_demand().add_path_record(*plan));
  }
  the_demand().write_remaining_records();
  // The number given on adding is provisional. Writing sorts the paths of one vehicle by
  // traveller, so rider 2, who was added first, ends up with 1.
  for (int& path : paths) path = the_run_files().path_writer.numbers[path];
  EXPECT_THAT(paths, ElementsAre(1, 0));
}

TEST(Trip_Records, PathsThatCantBeWrittenBesideARunFailItAndAreKept) {
  City city;
  city.scenario["trajectory_write_interval"] = "0.25";
  Short_Day day(city);
  Vehicle car(7, Vehicle_Use::other, plain_car);
  drive_two_streets(day, car);
  std::filesystem::path& file = the_run_files().path_writer.result_file;
  // A reference to the writer's own setting: pointing it at a folder that doesn't exist makes the
  // write during the run fail, and putting it back lets the kept path be written.
  const std::filesystem::path writable = std::exchange(file, "no such folder/r.h5");
  EXPECT_THROW(day.run(), velmora::h5::Error);
  file = writable;
  the_demand().write_remaining_records();
  EXPECT_THAT(day.path_table("path_timestep_1200"), ElementsAre(0, 0, 1, -1, -1));
}

TEST(Trip_Records, ATrackingListNamesTheVehiclesWhosePathsAreRecorded) {
  // Must outlive the day, which reads the list from it.
  const support::Temporary_Folder inputs;
  City city;
  city.scenario["vehicle_tracking_list_file_name"] = '"' + inputs.write("tracked", "8\n").string() + '"';
  Short_Day day(city);
  Vehicle other(7, Vehicle_Use::other, plain_car), tracked(8, Vehicle_Use::other, plain_car);
  drive_two_streets(day, other);
  drive_two_streets(day, tracked);
  day.run();
  EXPECT_EQ(day.rows("SELECT trip, path FROM Trip ORDER BY trip"), "7|-1\n8|0");
}

TEST(Trip_Records, ConvergenceModeSamplesPathsByGapWithoutADatabase) {
  City city;
  city.scenario["write_demand_to_database"] = "false";
  const Short_Day day(city);
  day.scenario().convergence_mode = true;
  const auto paths_of_1000 = [&](float arrival) {
    int paths = 0;
    for (int id = 0; id < 1000; ++id) {
      const auto plan = plan_along(day, southern_streets(2));
      plan->traveler_id = id;
      // Reset so that a number of 0 or more afterwards can only come from the sampling.
      plan->path_id = -1;
      plan->arrival_time = arrival;
      plan->current_trajectory_index = 1;
      the_demand()._Add_Trip_Record(*plan, false);
      paths += plan->path_id >= 0;
    }
    return paths;
  };
  // The share kept is one less the gap. With 22 s routed, arrival at 22 has gap 0 and keeps all,
  // 33 has 0.5 and keeps half, and 44 has 1 and keeps none.
  EXPECT_EQ(paths_of_1000(22), 1000);
  EXPECT_NEAR(paths_of_1000(33), 500, 50);
  EXPECT_EQ(paths_of_1000(44), 0);
}

TEST(Trip_Records, OperatorsRecordTheirOwnAndATripNeedsAType) {
  const Short_Day day;
  day.scenario().use_micromobility = true;
  const auto arrive = [&](Trip_Types type, Mode mode) {
    const auto plan = plan_along(day, southern_streets(1));
    plan->trip_type = type;
    plan->mode(mode);
    plan->tolls_act = 1;
    plan->_arrive_to_destination(false);
  };
  arrive(Trip_Types::TNC_VEHICLE, Mode::TAXI);
  arrive(Trip_Types::ABM, Mode::MICROM_NODOCK);
  arrive(Trip_Types::ABM, Mode::MICROM);
  // A trip without a type is refused outright and adds no row.
  EXPECT_FATAL(arrive(Trip_Types::NULL_TRIP, Mode::SOV), "Attempting to write NULLTRIP to database");
  the_demand().write_remaining_records();
  // Three arrivals leave one row, as the other two are left to their operators. Its toll is 0
  // although the plan has 1.
  EXPECT_EQ(day.rows("SELECT mode, toll FROM Trip"), "29|0.0");
}

TEST(Trip_Records, AMultimodalTripHasAPathOfItsOwnKind) {
  const Short_Day day;
  const auto plan = plan_along(day, southern_streets(2));
  plan->_upgrade_trajectory_to_mm();
  plan->current_trajectory_index = 1;
  for (Trajectory_Unit& unit : plan->trajectory_container) unit.multimodal->exp.walk_time = 30;
  plan->_arrive_to_mm_destination(true, 60);
  the_demand().write_remaining_records();
  // The ordinary path stays -1 and the multimodal one has a count of its own, from 0. The end is
  // 21600 + 60.
  EXPECT_EQ(day.rows("SELECT path, path_multimodal, type, end FROM Trip"), "-1|0|11|21660.0");
  const std::vector<int> path = day.path_table("path_mm_timestep_0");
  EXPECT_EQ(path[6], 22000) << "routed travel time";
  // Two units with 30 s each, in thousandths.
  EXPECT_EQ(path[30], 60000) << "walked";
  // A link of a multimodal path takes 24 values.
  EXPECT_EQ(day.path_table("path_mm_links_timestep_0").size(), 2 * 24U);
}

TEST(Trip_Records, TheGapIsTheShareOfTimeLost) {
  const Roads roads(City{});
  struct Case {
    const char* why;
    float routed, arrival;
    Artificial_Trip artificial;
    float gap;
  };
  // The gap is the time lost over the routed time. Late: 400 - 100 = 300 s against 200 gives 0.5.
  // Early arrivals count as 0. Without a route there is nothing to divide by, and the gap is 2. An
  // artificial end counts as at least 2, but a larger gap stands: (800 - 200) / 200 = 3.
  for (const Case& c : std::initializer_list<Case>{
           {"late", 200, 400, Artificial_Trip::no, 0.5},
           {"early", 200, 250, Artificial_Trip::no, 0},
           {"no route", 0, 400, Artificial_Trip::no, 2},
           {"artificial", 200, 400, Artificial_Trip::stuck_on_link, 2},
           {"artificial and worse", 200, 900, Artificial_Trip::stuck_on_link, 3},
       }) {
    Movement_Plan plan;
    Vehicle car(1, Vehicle_Use::other, plain_car);
    car.follow(plan);
    car.artificial_trip = c.artificial;
    plan.departed_time = 100;
    plan.arrival_time = c.arrival;
    plan.routed_travel_time = c.routed;
    EXPECT_EQ(plan._calculate_gap(), c.gap) << c.why;
  }
}

TEST(Demand_Records, NoRowIsLostWhileBatchesAreWritten) {
  const Short_Day day;
  std::atomic<int> busy = 2;
  const auto record = [&busy](int thread) {
    velmora::__thread_id = thread;
    // Thread 0 adds the even numbers and thread 1 the odd, so 10000 distinct trips are expected,
    // and a lost or doubled row shows in one of the two counts.
    for (int i = 0; i < 5000; ++i) the_demand_records().add(io::Trip{.trip = 2 * i + thread});
    // Counted down only after the last row is in, so once the writing loop ends, one more write
    // picks up all that is left.
    --busy;
  };
  const std::jthread first(record, 0), second(record, 1);
  while (busy > 0) the_demand_records().write();
  the_demand_records().write();
  EXPECT_EQ(day.rows("SELECT count(*), count(DISTINCT trip) FROM Trip"), "10000|10000");
}

}  // namespace
}  // namespace city
