/*
 * Checks which parking a driver is offered and which facility gets reserved. find_parking_for
 * gathers a kerb and the garages in reach, Define_Travel_Context turns the cheaper option into a
 * cost for the choice of mode, and Parking_Chooser picks a facility and books a place there.
 * Bookings and parameters live in the loaded city, so the checks within a test build on each other
 * and cannot be reordered freely.
 */
#include <gmock/gmock.h>

#include "activity_simulator/choice/Parking_Chooser.h"
#include "activity_simulator/choice/mode/Travel_Context.h"
#include "activity_simulator/choice/parking/Parking_Offer.h"
#include "choice/Choosing_City.h"
#include "database_schema/demand/Population.h"
#include "io/Demand_Records.h"
#include "io/Tables.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"
#include "traffic_simulator/places/Parking.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace {

using namespace Person_Components::Implementations;
using city::Choosing_City;
namespace io = velmora::io;

constexpr float hour = 3600;
constexpr int street = 6;
constexpr int meter = 5;

void add_kerb(city::City& city, int id, const char* type, int link, float price = 1) {
  // The id serves for both the facility and its rule, so it must be new among both. The kerb
  // closes at 172800 s, two days, and lets a car stay 86400 s, one day, so neither limit touches
  // errands of an hour or two.
  city.rows<io::Parking>().push_back(
      {.zone = 1, .space = 10, .parking = id, .link = static_cast<unsigned>(link), .type = type, .close_time = 172800});
  city.rows<io::Parking_Rule>().push_back(
      {.parking_rule = id, .parking = id, .rule_type = 3, .rule_priority = 1, .max_duration = 86400});
  city.rows<io::Parking_Pricing>().push_back({.parking = id, .parking_rule = id, .entry_end = 172800, .price = price});
}

// Beside the four garages, at $2 an hour: ten places at a meter at node (0, 0), and ten on the street a block away, at
// $1.
city::City city_with_parking() {
  city::City city = city::city_with_choices({});
  city.scenario["garage_dist_threshold_miles"] = "0.25";
  add_kerb(city, meter, "meter", city.grid.east_street(0, 0));
  add_kerb(city, street, "street", city.grid.east_street(1, 0));
  return city;
}

void give_a_car(Person& person) {
  static const velmora::Vehicle_Characteristics type;
  person._household._vehicles = {the_network().make<Vehicle>(1, velmora::Vehicle_Use::household, type)};
  person._mover._car.take(person);
}

class Parking_Choice : public testing::Test {
 protected:
  Parking& facility(int id) { return *city.network().get_parking_by_uuid(id); }
  void reserve(int id, int spaces) {
    for (int space = 0; space < spaces; ++space) facility(id)._Reserve_Parking(1000 + space, 0, 1);
  }

  // The order matters: members are initialised as declared, and the driver needs the city, as the
  // errand needs the driver.
  Choosing_City city{city_with_parking()};
  Person& driver = city.resident(city.at(5, 5));
  const Activity_Plan& errand = city.plan(driver, {ACTIVITY_TYPES::ERRANDS, city.at(0, 0), 9 * hour, 2 * hour});
};

TEST_F(Parking_Choice, OffersTheStreetBeforeAMeterAndNothingThatIsNearlyFull) {
  EXPECT_EQ(find_parking_for(errand).on_street->parking, &facility(street));
  // A kerb with 9 of its 10 places taken is no longer offered. Garage 1, with 100 places, still is
  // at 90 bookings and drops out at the 91st.
  reserve(street, 9);
  reserve(1, 90);
  EXPECT_EQ(find_parking_for(errand).on_street->parking, &facility(meter));
  EXPECT_EQ(find_parking_for(errand).garages.size(), 1);

  reserve(1, 1);
  EXPECT_TRUE(find_parking_for(errand).garages.empty());
  EXPECT_TRUE(find_parking_for(errand).garage_choices_existed);
  // The threshold of 0.25 miles is about 402 m, so garage 2 is too far on foot and comes into
  // reach once it has a scooter.
  facility(2)._num_escooters = 1;
  EXPECT_EQ(find_parking_for(errand).garages.size(), 1) << "600 m away";
}

TEST_F(Parking_Choice, AModeChoiceExpectsTheCheaperOfGarageAndStreet) {
  // Two hours at $1 on the street make 2; once both kerbs are full, two hours at $2 in a garage
  // make 4.
  EXPECT_FLOAT_EQ(Define_Travel_Context(errand).parking_cost, 2);
  reserve(street, 10);
  reserve(meter, 10);
  EXPECT_FLOAT_EQ(Define_Travel_Context(errand).parking_cost, 4);

  const Activity_Plan& remote = city.plan(driver, {ACTIVITY_TYPES::ERRANDS, city.at(5, 4), 14 * hour, hour});
  EXPECT_EQ(Define_Travel_Context(remote).parking_cost, 0) << "the next place to park is too far to walk";

  Person& neighbour = city.resident(errand.location());
  const Activity_Plan& anywhere = city.plan(neighbour, {ACTIVITY_TYPES::ERRANDS, nullptr, 9 * hour, 2 * hour});
  EXPECT_EQ(Define_Travel_Context(anywhere).parking_cost, 0) << "not what it costs at home";
}

TEST_F(Parking_Choice, ReservesWhatItChooses) {
  EXPECT_FATAL(Parking_Chooser(driver)._Choose_Parking(errand, 0), "Person needs to have vehicle");
  give_a_car(driver);

  // This constant swings the choice: -100 rules the street out, 100 makes it certain, and 2000 is
  // beyond what the chooser can work with and ends in a fatal error.
  city.parameters.parking._Const_OS = -100;
  EXPECT_EQ(Parking_Chooser(driver)._Choose_Parking(errand, 0), &facility(1));
  EXPECT_FLOAT_EQ(facility(1).occupancy(), 0.01f);
  city.parameters.parking._Const_OS = 100;
  EXPECT_EQ(Parking_Chooser(driver)._Choose_Parking(errand, 0), &facility(street));
  city.parameters.parking._Const_OS = 2000;
  EXPECT_FATAL(Parking_Chooser(driver)._Choose_Parking(errand, 0),
               "Parking: Choice-related error. The coefficients of \"parking_choice_model_file\"");

  city.scenario().garage_dist_threshold_miles = 1;
  const Activity_Plan& remote = city.plan(driver, {ACTIVITY_TYPES::ERRANDS, city.at(2, 2), 9 * hour, hour});
  EXPECT_EQ(Parking_Chooser(driver)._Choose_Parking(remote, 0), nullptr);
}

TEST(Parking_Choice_At_A_Corner, FallsOnOnesOwnStreetOrElseOnTheCheapestAndEmptiest) {
  city::City rows = city_with_parking();
  add_kerb(rows, 7, "street", rows.grid.north_street(3, 3));
  add_kerb(rows, 8, "street", rows.grid.east_street(3, 3));
  add_kerb(rows, 9, "street", rows.grid.north_street(1, 4), 2);
  add_kerb(rows, 10, "street", rows.grid.east_street(1, 4));
  Choosing_City city(rows);
  Person& driver = city.resident(city.at(0, 0));
  const auto kerb_for = [&](Activity_Location* shop) {
    const Activity_Plan& errand = city.plan(driver, {ACTIVITY_TYPES::ERRANDS, shop, 9 * hour, hour});
    return find_parking_for(errand).on_street->parking->_uuid;
  };
  EXPECT_EQ(kerb_for(city.at(3, 3)), 8);
  EXPECT_EQ(kerb_for(city.at(3, 4)), 7);
  // Kerbs 7 and 8 cost the same, so one booking among ten places is enough to make 8 the emptier
  // one and tip the choice.
  city.network().get_parking_by_uuid(7)->_Reserve_Parking(1000, 0, 1);
  EXPECT_EQ(kerb_for(city.at(3, 4)), 8);
  EXPECT_EQ(kerb_for(city.at(0, 4)), 10);
}

TEST(Parking_Choice_Records, HaveARowForEachFacilityOfAChoice) {
  city::City rows = city_with_parking();
  rows.scenario["write_demand_to_database"] = "true";
  Choosing_City city(rows, 5, quendar::Start_Settings::for_a_day(1));
  const io::Database& database = the_run_files().demand_db;
  io::run_in_transaction(*database, [&] {
    io::Person row = {.household = std::make_shared<io::Household>()};
    io::insert_row(*database, *row.household);
    io::insert_row(*database, row);
  });
  Person& driver = city.resident(city.at(5, 5));
  give_a_car(driver);
  city.parameters.parking._Const_OS = -100;
  const Activity_Plan& work = city.plan(driver, {ACTIVITY_TYPES::WORK, city.at(0, 0), 9 * hour, 2 * hour});
  Parking_Chooser(driver)._Choose_Parking(work, 8 * hour);
  Parking_Chooser(driver)._Choose_Parking(work, 6 * hour);

  // The rows are queried after write() has stored them. Each of the two choices yields a row for
  // the street and one for garage 1, which is chosen and reserved; is_depart_pk is 1 for the
  // choice at 8:00 and 0 for that at 6:00.
  the_demand_records().write();
  EXPECT_EQ(support::run_sql(database,
                             "SELECT choice_id, person, is_depart_pk, type, chosen, garage_id, reserved_or_not FROM "
                             "Parking_Choice_Records ORDER BY id"),
            "0|1|1|0|0|0|0\n0|1|1|2|1|1|1\n1|1|0|0|0|0|0\n1|1|0|2|1|1|1");
}

}  // namespace
