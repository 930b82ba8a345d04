// Cars that a test moves by hand, their driver, and a day in which to do it.
#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/Agents.h"
#include "loaded_city/Roads.h"
#include "repository/HDF5_Read_Write.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Traveller.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace city {

using Mode = Vehicle_Type_Keys;
using testing::ElementsAre;
using namespace Vehicle_Components::Types;
using namespace velmora;

inline constexpr Grid grid;
inline const Vehicle_Characteristics plain_car;

// The first `count` streets along the southern edge, eastward.
inline std::vector<int> southern_streets(int count) {
  std::vector<int> codes;
  for (int x = 0; x < count; ++x) codes.push_back(grid.eastward(x, 0));
  return codes;
}

// A trip over these links that is planned to take 22 s on each.
inline std::unique_ptr<Movement_Plan> plan_along(const Roads& roads, const std::vector<int>& codes) {
  auto plan = std::make_unique<Movement_Plan>();
  std::vector<Path_Step> steps;
  for (Link* link : roads.links(codes)) steps.push_back({link, 22.0f * (steps.size() + 1)});
  plan->_set_trajectory(steps);
  plan->trip_type = Trip_Types::EXTERNAL;
  if (steps.empty()) return plan;
  plan->origin_link = steps.front().link;
  plan->destination_link = steps.back().link;
  plan->routed_travel_time = steps.back().time - 22;
  return plan;
}

inline std::vector<int> codes_of(const Movement_Plan& plan) {
  std::vector<int> codes;
  for (const Trajectory_Unit& unit : plan.trajectory_container) codes.push_back(unit.link->uuid);
  return codes;
}

// Is on the way to one activity, parks where a space is kept, and notes what it is told.
struct Driver final : Traveller {
  std::shared_ptr<io::Person> person_record() const override { return nullptr; }
  Activity_Location* home_location() const override { return home; }
  std::optional<Activity_Outline> activity_ahead(int n) const override {
    return n == 0 ? std::optional(activity) : std::nullopt;
  }
  void add_charging_stop(const Charging_Stop&) override {}
  void trip_mode_changed(Mode mode) override { activity.mode = mode; }
  void _Arrive_At_Activity() override { told.push_back("arrived"); }
  Parking* destination_parking() const override { return parking; }
  void destination_parking(Parking& reserved) override { parking = &reserved; }
  Parking* _check_if_parked_at_destination() override { return parking; }
  bool borrow_escooter() override { return true; }
  void _person_trajectory_update() override { told.push_back("link"); }
  void _person_switching_to_transit() override { told.push_back("to transit"); }
  void drive_from_transit_ended() override { told.push_back("back from transit"); }

  void take(Vehicle& car, Movement_Plan& plan) {
    plan.traveller = this;
    car._Assign_To_Person(*this);
    car.follow(plan);
  }

  Activity_Location* home = nullptr;
  Activity_Outline activity = {.location = the_network()._activity_locations_container.back(), .duration = 3600};
  Parking* parking = nullptr;
  std::vector<std::string> told;
};

// A city whose day runs from 06:00 to 06:30 and is written, unless its scenario says otherwise.
class Short_Day : public Roads {
 public:
  explicit Short_Day(City city = City(), int workers = 2)
      : Roads(with_outputs(std::move(city)), quendar::Start_Settings::for_a_day(workers)) {}

  // Has `action` done on a worker at a second of the run.
  void at(int second, std::function<void()> action) {
    agents_.push_back(engine_test::schedule(Revision(second, 0), [action] {
      action();
      return __revision_omega;
    }));
  }

  std::string rows(const std::string& sql) const {
    return support::run_sql(io::open_sqlite_database_single(scenario().output_demand_database_name), sql);
  }

  // The cells of a table of the group "paths", row by row.
  std::vector<int> path_table(const std::string& name) const {
    const h5::File file(the_run_files().path_writer.result_file, h5::File::read_only);
    return HDF5_Read_Write::Read_Matrix_Into_Array<int>(file, "paths", name);
  }

 private:
  static City with_outputs(City city) {
    engine_test::register_once<engine_test::Agent>();
    city.scenario.insert({{"starting_time_hh_mm", R"("06:00")"},
                          {"ending_time_hh_mm", R"("06:30")"},
                          {"output_directory", R"("results")"},
                          {"write_demand_to_database", "true"},
                          {"write_vehicle_trajectory", "true"}});
    return city;
  }

  std::vector<Owned<engine_test::Agent>> agents_;
};

}  // namespace city
