// The household's cars: who gets them, where they park and charge.
#include "Morning.h"
#include "activity_simulator/persons/Household.h"
#include "activity_simulator/persons/Person.h"
#include "city/Charging.h"
#include "city/Population.h"
#include "database_schema/Rows.h"
#include "database_schema/demand/Vehicles.h"
#include "traffic_flow/measures/Network_Measures.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Parking.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace city {
namespace {

using namespace testing;
using velmora::Own_Car;

// The first two members take cars 1 and 2, which leaves the third without a vehicle. The fourth
// leaves only for 9:00, when car 1 is home again and can be given out a second time.
TEST(Cars, GoToTheFirstMembersWhoLeaveTogetherAndAreFreeAgainAtHome) {
  Morning morning;
  const Outing early = {"SOV", {9, 9}};
  const Outing late = {"SOV", {9, 9}, at(9, 0)};
  morning.add_household({0, 0}, {{early}, {early}, {early}, {late}}, {petrol_car, petrol_car});
  morning.run();
  EXPECT_EQ(morning.ask("SELECT person, mode, vehicle FROM Trip WHERE origin = 1 ORDER BY person"),
            "1|0|1\n2|0|2\n3|2|\n4|0|1");
}

TEST(Cars, StayParkedWhileTheDriverGoesToLunchAndAreWalkedTo) {
  for (const char* routed : {"false", "true"}) {
    City city = morning_city();
    city.scenario["simulate_parking"] = "true";
    city.scenario["use_walk_router_for_parking"] = routed;
    city.scenario["write_vehicle_trajectory"] = "true";
    Morning morning(city);
    morning.add_household({0, 0},
                          {{{"SOV", {13, 13}, at(7, 0), 60, "WORK"}, {"WALK", {14, 13}, at(8, 10), 20, "EAT OUT"}}},
                          {petrol_car});
    morning.run();

    EXPECT_EQ(morning.trips_of(1), "SOV WALK*1 SOV") << routed;
    // Both drives include a walk, from the garage to work and later back to the garage.
    EXPECT_EQ(morning.ask("SELECT count(*) FROM Trip WHERE mode = 0 AND access_egress_ovtt > 0"), "2") << routed;
    EXPECT_GT(morning.number("SELECT max(access_egress_ovtt) FROM Trip"), 300) << routed << ", for two blocks";
    // Parking records count seconds from the start at 6:00, trips from midnight, hence the 21600.
    // The car is parked before the first trip ends, as the driver still has to walk, and it leaves
    // after the last trip has begun with the walk to it.
    EXPECT_EQ(morning.ask(R"(SELECT Time_In < (SELECT min("end") FROM Trip) - 21600,
                                    Time_Out > (SELECT max(start) FROM Trip) - 21600 FROM Parking_Records)"),
              "1|1")
        << routed;
    // The network measures driving alone, while a trip lasts from door to door, so the walk is
    // taken off before the two are compared.
    const std::string mean_drive =
        morning.ask(R"(SELECT avg("end" - start - access_egress_ovtt) FROM Trip WHERE mode = 0)");
    EXPECT_NEAR(the_network()._measures->average_travel_time(), std::stod(mean_drive), 20) << routed;
    expect_books_to_balance();

    // Nobody needs longer for a block of 200 m, on foot or at the lights.
    const auto [travelled, planned] = recorded_link_times();
    EXPECT_THAT(travelled, AllOf(SizeIs(Gt(40)), Each(AllOf(Ge(0), Lt(180'000))))) << routed;
    EXPECT_THAT(planned, Each(AllOf(Ge(0), Lt(180'000)))) << routed;
  }
}

TEST(Cars, AreWalkedToFromAPlaceThatTheDriverReachedWithoutThem) {
  Morning morning;
  morning.add_household(
      {0, 0}, {{{"SOV", {13, 13}, at(7, 0), 60, "WORK"}, {"WALK", {15, 13}, at(8, 15), 20, "EAT OUT"}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "SOV WALK*1 SOV");
  // The first drive begins at home beside the car. The second begins at (15, 13) while the car
  // stands at (13, 13), so it takes 300 s on foot to reach it, even without simulated parking.
  EXPECT_EQ(morning.ask("SELECT access_egress_ovtt FROM Trip WHERE mode = 0 ORDER BY start"), "0.0\n300.0");
}

TEST(Cars, CountAsBroughtHomeFromWhereTheirDriversWouldNotWalkBackToThem) {
  City city = morning_city();
  city.scenario["simulate_parking"] = "true";
  city.routing_model["walkThreshold"] = "100";
  // The large constant makes a ride the choice for the way to lunch, which puts the driver across
  // town from the car and far beyond the walking threshold of 100.
  city.files["mode_choice.json"] = R"({"NHB_ASC_GetRide": 50})";
  Morning morning(city);
  const Outing work = {"SOV", {13, 13}, at(7, 0), 60, "WORK"};
  const Outing lunch_across_town = {"HOV", {22, 2}, at(8, 15), 20, "EAT OUT"};
  const Household& household = morning.add_household({0, 0}, {{work, lunch_across_town}}, {petrol_car});
  morning.add_household({0, 0}, {{work}}, {petrol_car});
  morning.run();

  EXPECT_THAT(morning.trips_of(1), testing::AllOf(testing::StartsWith("SOV HOV*1 "), Not(testing::EndsWith("SOV"))));
  // The driver comes home by other means, yet the car has to be free for the household again and
  // its stay in the garage closed. Otherwise it would be lost to everyone and keep its space.
  EXPECT_TRUE(Own_Car::is_one_free(household));
  EXPECT_EQ(morning.ask("SELECT count(*) FROM Parking_Records WHERE Time_Out > 0 AND person < 3"), "2");
  // The second household shows that the threshold does not strand drivers who come straight from
  // the activity they parked for.
  EXPECT_EQ(morning.trips_of(2), "SOV SOV") << "however far from work one had to park";
  expect_books_to_balance();
}

TEST(Cars, AreThereForTheOthersOnceTheDriverGoesOnWithout) {
  Morning morning;
  // This stop is at the home location but is not of type HOME. The car must still count as back
  // there, so that the second member can have it at 8:30 while the first is away by bike until
  // 9:30.
  const Outing drop_off_at_home = {"SOV", {0, 0}, at(7, 45), 5, "PICKUP-DROPOFF"};
  morning.add_household(
      {0, 0}, {{{"SOV", {9, 9}}, drop_off_at_home, {"BIKE", {3, 3}, at(8, 0), 90}}, {{"SOV", {9, 9}, at(8, 30)}}},
      {petrol_car});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "SOV SOV BIKE*1 BIKE*1");
  EXPECT_EQ(morning.trips_of(2), "SOV SOV");
}

TEST(Cars, AreLeftWithAnEscooterByThoseWhoGoToWorkButNotToShop) {
  City city = morning_city();
  city.scenario["simulate_parking"] = "true";
  // Each facility has enough escooters for both drivers, so the type of the activity alone decides
  // who borrows one.
  for (io::Parking& facility : city.rows<io::Parking>()) facility.num_escooters = 5;
  Morning morning(city);
  for (const char* type : {"WORK", "SHOP-OTHER"})
    morning.add_household({0, 0}, {{{"SOV", {13, 13}, at(7, 0), 60, type}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.ask("SELECT person, Escooter_Borrowed FROM Parking_Records ORDER BY person"), "1|1\n2|0");
}

TEST(Cars, GoOnToTheNextSpaceWhereTheChosenOneIsTaken) {
  City city = morning_city();
  city.scenario["simulate_parking"] = "true";
  // With a single space in each facility, three cars bound for the same place must end up in three
  // different ones. A repeated Parking_ID would mean that a space was given out twice.
  for (io::Parking& facility : city.rows<io::Parking>()) facility.space = 1;
  Morning morning(city);
  for (int i = 0; i < 3; ++i) morning.add_household({0, 0}, {{{"SOV", {13, 13}}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.ask("SELECT count(*), count(DISTINCT Parking_ID) FROM Parking_Records WHERE Parking_ID > 0"),
            "3|3");
}

TEST(Cars, StayInAGarageWhoseStreetHasNoLocationsAndCloses) {
  City city = morning_city();
  city.scenario["simulate_parking"] = "true";
  auto& closures = city.rows<io::Link_Overrides>();
  // An override names the lanes of one direction, so a street needs two rows to be closed. Their
  // ids go on from the number of rows already there, which is read before the new one is added.
  for (io::Parking& garage : city.rows<io::Parking>()) {
    ++garage.link;  // from the street to the east to the one to the north
    for (const char* lanes : {"lanes_ab", "lanes_ba"})
      closures.push_back({static_cast<int>(closures.size()) + 1, static_cast<int>(garage.link), lanes, 0, 5400});
  }
  Morning morning(city);
  morning.add_household({0, 0}, {{{"SOV", {13, 13}, at(7, 0), 60, "WORK"}}}, {petrol_car});
  morning.add_household({0, 0}, {{{"SOV", {13, 13}, at(8, 0)}}}, {petrol_car});
  morning.run();
  // The first car is inside when the street closes and can't drive out as usual, which marks its
  // trip home. The trip to work is an ordinary one.
  EXPECT_EQ(morning.trips_of(1), "SOV SOV*1");
  EXPECT_EQ(morning.trips_of(2), "SOV SOV") << "who comes later doesn't choose the garage";
  expect_books_to_balance();
}

TEST(Cars, KeepNoSpaceThatTheyFindNoRoadTo) {
  City city = morning_city();
  city.scenario["simulate_parking"] = "true";
  auto& closures = city.rows<io::Link_Overrides>();
  // These two streets meet at the corner where the household lives, so the car is cut off at home
  // and not at the garage.
  for (const int street : {grid.east_street(0, 0), grid.north_street(0, 0)})
    for (const char* lanes : {"lanes_ab", "lanes_ba"})
      closures.push_back({static_cast<int>(closures.size()) + 1, street, lanes, 0, 1800});
  Morning morning(city);
  morning.add_household({0, 0}, {{{"SOV", {13, 13}}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "SOV*1 SOV*1");
  // A space may be chosen before it turns out that no road leads there, so the facilities
  // themselves are asked whether one is still held.
  for (const auto* facility : the_network()._parking_container) EXPECT_EQ(facility->occupancy(), 0);
}

TEST(Cars, ComeBackFromAGarageInADeadEnd) {
  City city = morning_city();
  city.scenario["simulate_parking"] = "true";
  move_garages_to_dead_ends(city);
  Morning morning(city);
  morning.add_household({0, 0}, {{{"SOV", {13, 13}, at(7, 0), 60, "WORK"}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "SOV SOV");
  // Two ordinary drives alone would not prove the point, as the car could have parked elsewhere.
  // The record shows that it did use a garage.
  EXPECT_EQ(morning.ask("SELECT count(*) FROM Parking_Records WHERE Parking_ID > 0"), "1");
}

TEST(Cars, OfATypeHaveItsClassAndAutomation) {
  City city = morning_city();
  // The class and the automation type go in before the vehicle type, which refers to both. The
  // household then asks for a car of type 7 by that id.
  city.demand.push_back([](odb::database& database) {
    const auto suv =
        std::make_shared<io::Vehicle_Class>(io::Vehicle_Class{.class_id = 1, .class_type = "suv_mid_size"});
    const auto level = std::make_shared<io::Automation_Type>(io::Automation_Type{.type_id = 1, .type = "Level5"});
    io::insert_row(database, *suv);
    io::insert_row(database, *level);
    io::Vehicle_Type type = {.type_id = 7, .vehicle_class = suv, .automation_type = level};
    io::insert_row(database, type);
  });
  Morning morning(city);
  const Household& household = morning.add_household({0, 0}, {{}}, {7});
  // The car is examined right after it is made, without a run. Its level is a code of its own:
  // "Level5" becomes 2.
  const auto& car = household._vehicles.front()->characteristics();
  EXPECT_EQ(car.automation_level, 2);
  EXPECT_EQ(car.epa_class, Vehicle_Components::Types::EPA_Vehicle_Class_Keys::SUV_MID_SIZE);
}

TEST(Cars, PayATollWhereTheDriversOwnTimeIsWorthIt) {
  for (const auto& [own_values, tolls] : {std::pair("true", "1.0\n0.0"), {"false", "0.0\n0.0"}}) {
    City city = morning_city();
    city.scenario["use_heterogenous_VOT"] = own_values;
    // The toll of 1 holds all day in direction 0 of a street on the straight way from (0, 2) to
    // (9, 2), so a driver either pays or makes a detour.
    city.sql.push_back("INSERT INTO Toll_Pricing VALUES (" + std::to_string(grid.east_street(4, 2)) +
                       ", 0, 0, 86400, 1, NULL, NULL)");
    Morning morning(city);
    const Outing past_the_toll = {"SOV", {9, 2}};
    const Household& household =
        morning.add_household({0, 2}, {{past_the_toll}, {past_the_toll}}, {petrol_car, petrol_car});
    velmora::Chooser_State& hurried = household._persons.front()->_chooser_state;
    // This is a copy, so the change takes effect only once it is handed back. Ten times the weight
    // on time in the car makes the first driver's time dear enough to pay, but only if the
    // scenario uses the travellers' own values; the second driver never pays.
    auto own = hurried.mode_parameters();
    own._b_IVTT_Auto *= 10;
    hurried.set_mode_parameters(own);
    morning.run();
    EXPECT_EQ(morning.ask("SELECT toll FROM Trip WHERE destination = 58 ORDER BY person"), tolls) << own_values;
  }
}

TEST(Cars, KeepTheirEnergyWhileTheirDriversWalkToThem) {
  City city = morning_city();
  city.scenario["simulate_parking"] = "true";
  add_charging(city);
  Morning morning(city);
  // Work lasts from 7:00 until 9:50, so late that the run ends while the driver is still on the
  // way to the car.
  morning.add_household({0, 0}, {{{"SOV", {13, 13}, at(7, 0), 170, "WORK"}}}, {electric_car});
  morning.run();
  EXPECT_EQ(morning.ask(R"(SELECT has_artificial_trip FROM Trip ORDER BY start DESC LIMIT 1)"), "3");
  // Pairs the two trips of the car by time. The trip home must begin and end with the energy left
  // after the trip to work, since the car has not moved.
  EXPECT_EQ(morning.ask(R"(SELECT count(*) FROM Trip home JOIN Trip work USING (vehicle)
                           WHERE home.start > work.start AND home.initial_energy_level = work.final_energy_level
                                 AND home.final_energy_level = work.final_energy_level)"),
            "1");
  EXPECT_EQ(morning.ask("SELECT count(*) FROM EV_Charging"), "0") << "it never came home";
}

TEST(Cars, ThatRunLowStopToCharge) {
  City city = morning_city();
  add_charging(city);
  Morning morning(city);
  const Household& household =
      morning.add_household({0, 0}, {{{"SOV", {13, 13}}, {"SOV", {20, 20}, at(8, 10), 20}}}, {electric_car});
  EV_Powertrain& powertrain = *household._vehicles.front()->powertrain;
  // The powertrain exists only once the household has been added, and the level must be set before
  // the run. At 5 % the car can't put off charging until the evening.
  powertrain.battery.energy = 0.05f * powertrain.battery.capacity;
  morning.run();

  // The stop is slipped in between the two outings, so both of them still take place.
  EXPECT_EQ(morning.ask("SELECT group_concat(type, ' ') FROM (SELECT type FROM Activity ORDER BY start_time)"),
            "SHOP-OTHER EV_CHARGING SHOP-OTHER HOME");
  // Station_ID > 0 picks out charging at a station, and more energy going out than coming in shows
  // that the car was really plugged in for a while.
  EXPECT_EQ(morning.ask("SELECT count(*) FROM EV_Charging WHERE Station_ID > 0 AND Energy_Out_Wh > Energy_In_Wh"), "1");
  expect_books_to_balance();
}

TEST(Cars, ComeAlongIfThereIsNoTimeToCharge) {
  City city = morning_city();
  add_charging(city);
  Morning morning(city);
  const Household& household =
      morning.add_household({0, 0}, {{{"SOV", {13, 13}}, {"WALK", {14, 13}, at(7, 35)}}}, {electric_car});
  EV_Powertrain& powertrain = *household._vehicles.front()->powertrain;
  powertrain.battery.energy = 0.2f * powertrain.battery.capacity;
  morning.run();
  // The second outing was to be a walk. As the low battery can't be charged in time, the driver
  // takes the car along to it instead of leaving it behind.
  EXPECT_EQ(morning.trips_of(1), "SOV SOV SOV");
}

// The stop is planned on arrival before it, at 7:30, when the first station is cheap.
TEST(Cars, GoToTheStationThatWasBestWhenTheStopWasPlanned) {
  City city = morning_city();
  add_plug_types(city);
  for (const int id : {1, 2}) add_station(city, {.id = id, .location = grid.location(13 + id, 13)});
  // The condition compares two truth values: station 1 gets the price of 9 in hours above 8, and
  // station 2 in hours up to 8. So the cheaper station changes between planning and the stop.
  city.sql.emplace_back(
      "UPDATE EV_Charging_Station_Pricing SET unit_price = 9 WHERE (Station_ID = 1) = (time_hour > 8)");
  Morning morning(city);
  // Without a plug at home the two stations are the only places to charge.
  morning.home_charging = false;
  const Household& household = morning.add_household(
      {0, 0}, {{{"SOV", {13, 13}, at(7, 30), 40}, {"SOV", {0, 0}, at(9, 30), 30, "HOME"}}}, {electric_car});
  EV_Powertrain& powertrain = *household._vehicles.front()->powertrain;
  powertrain.battery.energy = 0.235f * powertrain.battery.capacity;
  morning.run();
  EXPECT_EQ(morning.ask("SELECT Station_ID, Energy_Out_Wh > Energy_In_Wh FROM EV_Charging"), "1|1");
  expect_books_to_balance();
}

TEST(Cars, GoStraightHomeFromTheLastActivity) {
  City city = morning_city();
  add_plug_types(city);
  add_station(city, {.id = 1, .location = grid.location(13, 13)});
  Morning morning(city);
  morning.home_charging = false;
  // The station is one location away from the shop and the battery is low, but no further activity
  // follows, so two trips are all there may be.
  const Household& household = morning.add_household({0, 0}, {{{"SOV", {14, 13}}}}, {electric_car});
  household._vehicles.front()->powertrain->battery.energy = 3000;
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "SOV SOV");
}

TEST(Cars, ChargeAtAPublicStationNextToHomeAsLongAsTheStopLasts) {
  City city = morning_city();
  add_plug_types(city);
  // The station shares the location of the home, so the car can charge there although home
  // charging is off.
  add_station(city, {.id = 1, .location = grid.location(0, 0), .plugs = {0, 1, 0}});
  Morning morning(city);
  morning.home_charging = false;
  const Household& household =
      morning.add_household({0, 0}, {{{"SOV", {2, 0}}, {"SOV", {20, 20}, at(8, 50), 20}}}, {electric_car});
  EV_Powertrain& powertrain = *household._vehicles.front()->powertrain;
  powertrain.battery.energy = 0.05f * powertrain.battery.capacity;
  morning.run();
  // Only the first charge is looked at. It must last more than half an hour and bring more than
  // 3000 Wh, so a stop that ends as soon as it has begun would fail here.
  EXPECT_GT(morning.number("SELECT Time_Out - Time_In FROM EV_Charging ORDER BY Time_In LIMIT 1"), 1800);
  EXPECT_GT(morning.number("SELECT Energy_Out_Wh - Energy_In_Wh FROM EV_Charging ORDER BY Time_In LIMIT 1"), 3000);
  expect_books_to_balance();
}

TEST(Cars, GoToAStationOnlyWithADriverAndDriversOnlyWithACar) {
  const struct {
    Outing before_the_stop;  // begins when the driver was to leave for the station
    const char* charges;
  } cases[] = {
      {{"WALK", {0, 0}, at(8, 30), 10}, "1"},  // at home, where the car waits
      {{"WALK", {1, 0}, at(8, 30), 10}, "0"},  // on foot, so that the car goes to the others
  };
  for (const auto& [outing, charges] : cases) {
    City city = morning_city();
    add_plug_types(city);
    add_station(city, {.id = 1, .location = grid.location(20, 20), .plugs = {0, 1, 0}});
    Morning morning(city);
    morning.home_charging = false;
    const Household& household = morning.add_household({0, 0}, {{{"SOV", {9, 0}}, outing}}, {electric_car});
    EV_Powertrain& powertrain = *household._vehicles.front()->powertrain;
    // Starting at 81 %, the car needs no charge before it leaves, and the drive to (9, 0) and back
    // brings it below the threshold. The need therefore arises only at home, just before the
    // outing under test.
    powertrain.battery.energy = 0.81f * powertrain.battery.capacity;  // below the 80 % of a stop once it is home
    morning.run();
    // The planned activity and the record of charging must agree: a stop without a charge would
    // mean a driver at the station without the car.
    EXPECT_EQ(morning.ask("SELECT count(*) FROM Activity WHERE type = 'EV_CHARGING'"), charges) << outing.mode;
    EXPECT_EQ(morning.ask("SELECT count(*) FROM EV_Charging"), charges) << outing.mode;
    EXPECT_EQ(morning.ask("SELECT type FROM Activity ORDER BY start_time DESC LIMIT 1"), "HOME") << outing.mode;
    expect_books_to_balance();
  }
}

}  // namespace
}  // namespace city
