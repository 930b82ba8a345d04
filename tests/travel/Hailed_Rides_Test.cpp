// Persons who hail a car.
#include "Morning.h"
#include "activity_simulator/persons/Person.h"
#include "io/Tables.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/TNC_Operator_Chooser.h"
#include "traffic_simulator/Network.h"

namespace city {
namespace {

using testing::StartsWith;

// Switches hailed cars on but adds no operator. A test does that with add_cabs or
// TNC_Operator::add once the city is loaded.
City city_with_cabs() {
  City city = morning_city();
  city.scenario["use_tnc_system"] = "true";
  return city;
}

// Adds one more operator named "Cabs" with the given number of cars, all waiting at (3, 3). The
// operator is returned so that a test can change its settings before the run. Zero cars are
// allowed: requests are then made in vain.
TNC_Operator& add_cabs(Morning& morning, int count) {
  // Static, because the cars get a pointer to it and are still in use when this function has
  // returned.
  static constexpr velmora::Vehicle_Characteristics sedan;
  TNC_Operator& cabs = TNC_Operator::add("Cabs");
  cabs._log_tnc_and_ride = true;
  for (int id = 1; id <= count; ++id) {
    const auto row = std::make_shared<io::Vehicle>();
    std::vector rows = {row};
    // The row goes to the database before the car is made from it, so the vehicle that a trip
    // names can be found there.
    io::persist_vector(the_run_files().demand_db, rows, "Vehicle");
    cabs.add_vehicle({id, &sedan, row, morning.loaded.network().get_location_by_uuid(grid.location(3, 3))});
  }
  return cabs;
}

TEST(Hailed_Rides, NeighboursShareATaxiPayAndArrive) {
  Morning morning(city_with_cabs());
  add_cabs(morning, 1);
  morning.add_household({0, 0}, {{{"TAXI", {20, 0}}}});
  morning.add_household({1, 0}, {{{"TAXI", {21, 0}}}});
  morning.run();

  EXPECT_THAT(morning.trips_of(1), StartsWith("TAXI "));
  EXPECT_THAT(morning.trips_of(2), StartsWith("TAXI "));
  EXPECT_EQ(morning.ask("SELECT max(passengers) FROM TNC_Trip"), "2");
  // TNC_Request counts its seconds from 6:00 and Trip from midnight, hence 21600: a pickup at 3600
  // is a start at 25200, 7:00. Distances are in miles there and in metres here. The join pairs a
  // person's trips with all of that person's requests, and the times pick out those that belong
  // together. As many pairs as taxi trips must be left.
  EXPECT_EQ(morning.ask(R"(SELECT count(*) FROM Trip JOIN TNC_Request USING (person)
                           WHERE start = 21600 + pickup_time AND "end" = 21600 + dropoff_time AND vehicle = assigned_vehicle
                             AND abs(monetary_cost - fare) < 0.01 AND abs(travel_distance - 1609.344 * distance) < 1)"),
            morning.ask("SELECT count(*) FROM Trip WHERE mode = 9"));
  expect_books_to_balance();
}

TEST(Hailed_Rides, AreSharedAndOfTheClassThatSuitThePassenger) {
  using namespace TNC_Operator_Components::Implementations;
  City city = city_with_cabs();
  city.scenario["use_TNC_pooling_model"] = "true";
  city.scenario["pooling_model_file"] = R"("pooling.json")";
  city.files["pooling.json"] = R"({"model_name": "zy", "ZY_Constant_M": -500, "ZY_AGE_45": 1000})";
  Morning morning(city);
  add_cabs(morning, 2);
  TNC_Operator_Chooser& chooser = *MasterType_IntegratedModel::tnc_operators;
  Service_Coefficients coefficients;
  // The constant is raised at all three levels, from the ride without a discount down to the
  // luxury six-seater, so that this branch outweighs the others and the choice is practically
  // certain.
  coefficients.drs_no._ASC = coefficients.drs_no.six_seater._ASC = coefficients.drs_no.six_seater.lux._ASC = 100;
  // Replaces the operators' common model, so it has to come after the city is loaded and before
  // the run.
  chooser._service_choice.emplace(coefficients, Service_Choice::all_kinds(1));
  morning.add_household({0, 0}, {{{"TAXI", {20, 0}}}});
  morning.run();
  EXPECT_EQ(morning.ask("SELECT pooled_service, seating_type, service_type FROM TNC_Request LIMIT 1"), "1|6|1");
}

TEST(Hailed_Rides, GoToTheOperatorThatThePassengerPrefers) {
  Morning morning(city_with_cabs());
  TNC_Operator::add("Cabs");
  TNC_Operator& limousines = TNC_Operator::add("Limousines");
  // A stay of 200 minutes lasts until 10:20, so no request for the way home joins the two expected
  // rows.
  const Outing ride = {"TAXI", {20, 0}, at(7, 0), 200};
  // The preference is given to the last person, number 2. The first has none and asks the operator
  // that was added first. Neither operator owns a car, which doesn't matter, as requests are
  // recorded anyway.
  morning.add_household({0, 0}, {{ride}, {ride}})._persons.back()->_preferred_tnc_operator = &limousines;
  morning.run();
  EXPECT_EQ(morning.ask("SELECT person, tnc_operator FROM TNC_Request ORDER BY person"), "1|Cabs\n2|Limousines");
}

TEST(Hailed_Rides, WhoGetsNoCarArrivesWithoutAndMayAskAgain) {
  Morning morning(city_with_cabs());
  add_cabs(morning, 0);
  morning.add_household({0, 0}, {{{"TAXI", {20, 0}}, {"TAXI", {20, 9}, at(9, 0), 200}}});
  morning.run();
  // The first and the last trip are checked, whatever comes between them.
  EXPECT_THAT(morning.trips_of(1), testing::AllOf(StartsWith("TAXI*1 "), testing::EndsWith(" TAXI*1")));
  // The second count skips requests without a car, so "2|0" means that two were made and neither
  // was served.
  EXPECT_EQ(morning.ask("SELECT count(*), count(assigned_vehicle) FROM TNC_Request"), "2|0");
}

TEST(Hailed_Rides, TheEndOfTheRunCutsRideAndWaitShort) {
  City city = city_with_cabs();
  city.scenario["ending_time_hh_mm"] = R"("07:01")";
  Morning morning(city);
  add_cabs(morning, 1);
  // Five riders want the one car at the same time. When the run ends at 7:01, some may sit in it
  // and others still wait, and the trips of both kinds must be closed with the same mark.
  for (int i = 0; i < 5; ++i) morning.add_household({0, 0}, {{{"TAXI", {20, 20}, at(7, 0), 1}}});
  morning.run();
  EXPECT_EQ(morning.ask(
                "SELECT group_concat(has_artificial_trip) FROM (SELECT * FROM Trip WHERE origin = 1 ORDER BY person)"),
            "3,3,3,3,3");
  EXPECT_EQ(morning.ask("SELECT count(*) FROM TNC_Request WHERE origin_location = 1"), "5");
  expect_books_to_balance();
}

// One ride shared by two, with the time at which the run ends. Where the first shop is decides
// whether riders must use the operator's stop.
struct Path_Case {
  const char* why;
  std::vector<Point> shops;  // one for each rider; the first also has the operator's stop
  const char* end;
};

// Both board at (3, 3), and nobody needs three minutes for a block.
TEST(Hailed_Rides, HavePathsWhoseLinksTakeTheirTime) {
  const Path_Case cases[] = {
      {"with a stop on the way", {{10, 3}, {20, 3}}, "10:00"},
      {"on foot from the stop, where the rider got in", {{3, 3}, {6, 3}}, "10:00"},
      {"as far as the car has come at the end of the run", {{10, 3}, {20, 3}}, "07:01"},
      {"as far as the rider has walked by then", {{3, 3}, {9, 3}}, "07:01"},
  };
  for (const auto& [why, shops, end] : cases) {
    City city = city_with_cabs();
    // The walk router is needed for the part on foot from a stop, and with a sample rate of 1 the
    // trajectory of every vehicle is written, which is where the link times are read from.
    city.scenario["use_walk_router_for_parking"] = city.scenario["write_vehicle_trajectory"] = "true";
    city.scenario["vehicle_trajectory_sample_rate"] = "1";
    city.scenario["ending_time_hh_mm"] = '"' + std::string(end) + '"';
    Morning morning(city);
    TNC_Operator& cabs = add_cabs(morning, 1);
    // True for the two cases whose first shop is at (3, 3), where the riders board. Elsewhere the
    // stop exists too, but riders are not bound to it.
    cabs._use_designated_stops = shops.front().x == 3;
    cabs.add_stop(*morning.loaded.network().get_location_by_uuid(grid.location(shops.front().x, shops.front().y)));
    for (const Point shop : shops) morning.add_household({3, 3}, {{{"TAXI", shop}}});
    morning.run();
    const auto [travelled, planned] = recorded_link_times();
    using namespace testing;
    // Times are in milliseconds, so 180'000 are three minutes. Something must have been travelled,
    // whereas the list of planned times would also pass if it were empty.
    EXPECT_THAT(travelled, AllOf(Not(IsEmpty()), Each(AllOf(Ge(0), Lt(180'000))))) << why;
    EXPECT_THAT(planned, Each(AllOf(Ge(0), Lt(180'000)))) << why;
    expect_books_to_balance();
  }
}

// The street of the shop closes, before or after the rider has got in at 3329 s.
TEST(Hailed_Rides, ThatFindNoRoadOnEndWithoutBeingSimulated) {
  for (const int second : {3320, 3500}) {
    City city = city_with_cabs();
    auto& changes = city.rows<io::Link_Overrides>();
    // A street without lanes in either direction is closed. Closing one direction would leave a
    // way in from the other end.
    for (const char* lanes : {"lanes_ab", "lanes_ba"})
      changes.push_back({static_cast<int>(changes.size()) + 1, grid.street_of_location(20, 3), lanes, 0, second});
    Morning morning(city);
    add_cabs(morning, 1);
    morning.add_household({0, 0}, {{{"TAXI", {20, 3}}}});
    morning.run();
    EXPECT_THAT(morning.trips_of(1), StartsWith("TAXI*1")) << second;
    // The shop is 23 blocks of 200 m from home, 4600 m. The trip must be credited with about that
    // way although no car drove it to the end.
    EXPECT_GT(morning.number("SELECT travel_distance FROM Trip ORDER BY start LIMIT 1"), 4000) << second;
    expect_books_to_balance();
  }
}

// People hardly walk, and ride no further than they must.
City city_of_riders() {
  City city = city_with_cabs();
  // With blocks of 200 m, a limit of 300 lets people walk one block but not two, so that a car has
  // to take them to the station.
  city.routing_model["walkThreshold"] = city.routing_model["rail_walkThreshold"] = "300";
  city.routing_model["walkWeight"] = city.routing_model["rail_walkWeight"] = "50";
  city.routing_model["tncWeight"] = city.routing_model["carWeight"] = "20";
  return city;
}

// One way to begin a trip to transit: how many cars there are, whether the hailed leg is skipped,
// and what the first request and the trips look like afterwards. An empty first_request means that
// none was recorded.
struct Leg_Case {
  const char* why;
  int cars;
  bool bypass;
  const char* first_request;
  const char* trips;
};

// What the first trip cost, and the time in its hailed car, also stand in its path.
void expect_ride_in_path(const Morning& morning) {
  // Positions of the two values in the recorded path, which holds thousandths: dollars and seconds
  // are multiplied by 1000 before they are compared. The time may be longer than the ride from
  // pickup to dropoff, but not shorter. Both queries read the first row, so this suits a run with
  // one traveller.
  constexpr std::size_t car_time = 35, money = 40;
  const std::vector<int> path = recorded_path_links("path_mm_timestep");
  EXPECT_NEAR(path.at(money), 1000 * morning.number("SELECT monetary_cost FROM Trip"), 2);
  EXPECT_GE(path.at(car_time), 1000 * morning.number("SELECT dropoff_time - pickup_time FROM TNC_Request"));
}

TEST(Hailed_Rides, LeadToTransit) {
  const Leg_Case cases[] = {{"by car", 2, false, "15|1", "TNC_AND_RIDE"},
                            {"as planned", 0, true, "", "TNC_AND_RIDE"},
                            {"no car comes, and one gives up at home", 0, false, "15|0", "HOV*1"}};
  const City city = city_of_riders();
  for (const auto& [why, cars, bypass, first_request, trips] : cases) {
    Morning morning(city);
    add_cabs(morning, cars)._bypass_tnc_and_ride = bypass;
    morning.add_household({0, 0}, {{{"TNC_AND_RIDE", {23, 20}, at(7, 30), 200}}});
    morning.run();
    EXPECT_EQ(morning.ask("SELECT service_mode, fare > 0 FROM TNC_Request LIMIT 1"), first_request) << why;
    EXPECT_EQ(morning.trips_of(1), trips) << why;
    // Without cars there is no paid ride to compare. With the bypass there is not even a request
    // whose times could be read.
    if (cars > 0) expect_ride_in_path(morning);
    expect_books_to_balance();
  }
}

TEST(Hailed_Rides, ToTransitCostTheSameOverTollRoads) {
  const auto cost_where_roads_take = [](int dollars) {
    City city = city_of_riders();
    // Both directions of each road get a toll for the whole day, 86400 s. The run at 0 dollars has
    // the same rows, so the price is the sole difference between the two.
    for (const io::Link& road : city.rows<io::Link>())
      for (const unsigned dir : {0, 1}) {
        io::Toll_Pricing toll = {static_cast<unsigned>(road.link), dir, 0, 86400};
        toll.price = dollars;
        city.rows<io::Toll_Pricing>().push_back(toll);
      }
    Morning morning(city);
    add_cabs(morning, 2);
    morning.add_household({0, 0}, {{{"TNC_AND_RIDE", {23, 20}, at(7, 30), 200}}});
    morning.run();
    return morning.number("SELECT monetary_cost FROM Trip WHERE mode = 15");
  };
  EXPECT_NEAR(cost_where_roads_take(7), cost_where_roads_take(0), 0.01);
}

// Trains run one way only, and the choice for the way home is made for the trip that led here.
TEST(Hailed_Rides, ToTransitThatDoNotLeadBackLeaveNoModeForTheWayHome) {
  City city = city_of_riders();
  std::string& coefficients = city.files["mode_choice.json"];
  // Turns each negative constant for this mode into a positive one: "-3" would become "3". The key
  // itself contains no hyphen, so the first one found is the sign. The pattern no longer matches
  // once the sign is gone, which lets the search move on.
  for (std::size_t at = 0; (at = coefficients.find("ASC_TNC_AND_RIDE\": -", at)) != std::string::npos;)
    coefficients.erase(coefficients.find('-', at), 1);
  // Integer division makes groups of 100000 trips, and the odd ones go: 100000 to 199999 are
  // deleted, 200000 to 299999 stay. Both tables lose the same trips, so no schedule is left behind
  // for a trip that is gone.
  for (const char* table : {"Transit_Trips_Schedule", "Transit_Trips"})
    city.sql.push_back(std::string("DELETE FROM ") + table + " WHERE trip_id / 100000 % 2 = 1");
  Morning morning(city);
  add_cabs(morning, 2);
  morning.add_household({0, 0}, {{{"TNC_AND_RIDE", {23, 20}, at(7, 30), 30}}});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "TNC_AND_RIDE FAIL_MODE*1");
  expect_books_to_balance();
}

// The street of the station closes as the rider gets in, or on the way.
TEST(Hailed_Rides, ThatDoNotReachTheStationEndTheTrip) {
  City city = city_of_riders();
  // Takes the city as it is given and answers one question after a complete run, so that what one
  // run finds out can be used to disturb the next.
  const auto answer_after_a_ride = [](const City& plan, const char* question) {
    Morning morning(plan);
    add_cabs(morning, 1);
    morning.add_household({0, 0}, {{{"TNC_AND_RIDE", {23, 20}, at(7, 30), 200}}});
    morning.run();
    expect_books_to_balance();
    return morning.ask(question);
  };
  // Two undisturbed runs tell which street the station is on and when the rider gets in. This
  // relies on runs being repeatable: up to the closure, the later ones must go the same way.
  const int street = std::stoi(answer_after_a_ride(city, "SELECT destination_link FROM TNC_Request LIMIT 1"));
  const int pickup = std::stoi(answer_after_a_ride(city, "SELECT pickup_time FROM TNC_Request LIMIT 1"));
  for (const int second : {pickup, pickup + 100}) {
    // A fresh copy for each closure, or the second run would also contain the first one.
    City closed = city;
    auto& changes = closed.rows<io::Link_Overrides>();
    for (const char* lanes : {"lanes_ab", "lanes_ba"})
      changes.push_back({static_cast<int>(changes.size()) + 1, street, lanes, 0, second});
    EXPECT_EQ(answer_after_a_ride(closed, "SELECT mode, has_artificial_trip FROM Trip LIMIT 1"), "15|1") << second;
  }
}

TEST(Hailed_Rides, DoNotLeadFromOneOperatorsZonesToAnothers) {
  Morning morning(city_of_riders());
  const std::size_t zones = morning.loaded.network()._zones_by_index.size();
  for (std::size_t zone = 0; zone < zones; ++zone) {
    // One operator for each zone, serving that zone alone. The flags are set by the zone's index,
    // so the city must be loaded before they can be counted.
    TNC_Operator& cabs = add_cabs(morning, 0);
    cabs._service_area.assign(zones, false);
    cabs._service_area[zone] = true;
  }
  const Outing outing = {"TNC_AND_RIDE", {23, 20}, at(7, 30), 200};
  for (const Point home : {Point{1, 0}, Point{8, 0}}) morning.add_household(home, {{outing}});
  morning.run();
  // The router's message must come up exactly once for the two travellers, and both must end up
  // with a mode that needs no hailed car.
  EXPECT_EQ(morning.loaded.log.count("== Following traj not traversed =="), 1) << "on the ride to the station";
  for (const int person : {1, 2})
    EXPECT_THAT(morning.trips_of(person), testing::AnyOf("BUS", "HOV*1", "BIKE*1")) << person;
  expect_books_to_balance();
}

}  // namespace
}  // namespace city
