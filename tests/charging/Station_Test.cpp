/*
 * Checks a single station over time: who gets a plug or a bay, how much energy and money each
 * visit is recorded with, and how long a newcomer would wait. Vehicles join the queues at scripted
 * seconds, the station serves them in steps of 300 s, and the records are compared after the run.
 * A plug of 72 kW gives 20 Wh a second, from which all the numbers below follow.
 */
#include <gmock/gmock.h>

#include "Charging_City.h"
#include "Electric_Car.h"

namespace {

using Fleet = EV_Charging_Station_Components::Types::Charging_Fleet_Type_Keys;

// Its station 1 has plugs of 72 kW, which add 6 kWh a step, at $0.25 a kWh from 6:00, when the run begins.
city::City city_with(int plugs, int bays = 0) {
  // The price row of an hour holds until that hour ends, so the $9 for the rows up to 6 must not
  // show up in a bill from 06:00 on.
  city::City city = Charging_City::plan();
  city::add_station(city, {.id = 1, .location = 5, .plugs = {0, 0, plugs}, .service_bays = bays});
  city.sql.emplace_back("UPDATE EV_Charging_Station_Pricing SET unit_price = 9 WHERE time_hour <= 6");
  return city;
}

// In seconds of the run.
const std::string visits =
    "Time_In - 21600, Time_Start - 21600, Time_Out - 21600, CAST(Input_Power AS INT), CAST(Energy_Out_Wh AS INT), "
    "round(Charged_Money, 3), Charging_Fleet_Type FROM EV_Charging ORDER BY Energy_In_Wh";

TEST(Station, QueuesChargesBillsAndHandsThePlugOn) {
  Charging_City city(city_with(1));
  EV_Charging_Station& station = city.station(1);
  // The energies rise with the numbers because `visits` sorts its rows by the energy on arrival.
  Electric_Car first(1, 40'000), second(2, 41'000), hurried(3, 42'000), taken(4, 43'000), last(5, 44'000);
  city.at(100, [&] {
    for (Electric_Car* car : {&second, &first}) station._add_to_charging_queue(*car->powertrain, 5000, Fleet::PERSONAL);
  });
  // Steps fall on 101, 401 and 701. The car must leave by 650, so it gives up at 401, the last
  // step before that.
  city.at(200, [&] { station._add_to_charging_queue(*hurried.powertrain, 650, Fleet::PERSONAL); });
  city.at(3000, [&] { station._add_to_charging_queue(*taken.powertrain, 7000, Fleet::PERSONAL); });
  city.at(3100, [&] { station._remove_from_charging_queue(*taken.powertrain); });
  city.at(7100, [&] { station._add_to_charging_queue(*last.powertrain, -1, Fleet::TNC); });
  city.run();

  // The first car gets 601 s * 20 Wh = 12,020 Wh, for which it pays 12.02 * $0.25 = $3.005. It
  // ends above the target of 48,000 Wh because a step is not cut short.
  EXPECT_EQ(city.select(visits),
            "100|100|701|72000|52020|3.005|personal\n"  // of two at the same moment, the lower id
            "100|701|1301|72000|53000|3.0|personal\n"
            "200|401|401|-1|42000|0.0|personal\n"          // had to leave before its turn
            "3000|3000|3100|72000|43020|0.005|personal\n"  // only whole steps count
            "7100|7100|7200|72000|44020|0.005|tnc");       // the run ended
}

TEST(Station, GivesBaysToServiceVisitsAndPlugsToTheOthers) {
  Charging_City city(city_with(1, 1));
  EV_Charging_Station& station = city.station(1);
  Electric_Car serviced(1, 10'000), cleaned(2, 11'000), early(3, 47'990), late(4, 47'995), full(5, 59'990);
  city.at(0, [&] {
    // There is only one bay, so `cleaned` waits until 601 and leaves 300 s later. A visit for
    // cleaning only leaves no charging record.
    station._add_TNC_to_service_queue(*serviced.powertrain, 600, false);
    station._add_TNC_to_service_queue(*cleaned.powertrain, 300, true);
    station._add_to_charging_queue(*early.powertrain, -1, Fleet::TNC);
    EXPECT_EQ(station._get_number_of_vehicles_at_charger(), 2);
  });
  city.at(100, [&] { station._add_to_charging_queue(*late.powertrain, -1, Fleet::TNC); });
  city.at(2000, [&] { station._add_TNC_to_service_queue(*full.powertrain, 900, false); });
  city.run();

  EXPECT_EQ(city.select(visits),
            "0|0|601|72000|22020|3.005|tnc\n"
            "0|0|1|72000|48010|0.005|tnc\n"
            "100|100|301|72000|52015|1.005|tnc\n"
            "2000|2000|2901|72000|60000|0.005|tnc");  // stays in the bay, but takes no more
  EXPECT_EQ(city.select("Time_Start - 21600, Time_Out - 21600, Is_Cleaning_Only FROM TNC_Servicing ORDER BY 1"),
            "0|601|0\n601|901|1\n2000|2901|0");
}

TEST(Station, EstimatesTheWait) {
  Charging_City city(city_with(2));
  EV_Charging_Station& station = city.station(1);
  Electric_Car for_600_s(1, 36'000), for_900_s(2, 30'000), for_1200_s(3, 24'000), overdue(4, 0);
  // The argument of `_get_wait_time` is a number of plugs on top of the two that exist. With three
  // cars, the two plugs are free after 600 and 900 s, but the third car takes the first of them,
  // so the next one waits 900 s. A third plug would cut that to 600 s.
  const auto wait_after = [&](Electric_Car& car, float leave_time = 7000) {
    station._add_to_charging_queue(*car.powertrain, leave_time, Fleet::PERSONAL);
    return std::pair(station._get_wait_time(0), station._get_wait_time(1));
  };
  EXPECT_EQ(wait_after(for_600_s), std::pair(0.0f, 0.0f));
  EXPECT_EQ(wait_after(for_900_s), std::pair(600.0f, 0.0f));
  EXPECT_EQ(wait_after(for_1200_s), std::pair(900.0f, 600.0f));
  // A car whose time to leave has already passed does not lengthen the wait.
  EXPECT_EQ(wait_after(overdue, -5000), std::pair(900.0f, 600.0f));
}

TEST(Station, WithTwoPlugTypesHasNoFastCharging) {
  city::City plan = city_with(0, 1);
  // The plugs of the type have to go as well, since a row that names an unknown plug type stops
  // the load.
  plan.sql.insert(plan.sql.end(), {"DELETE FROM EV_Charging_Station_Plug_Types WHERE plug_type_id = 3",
                                   "DELETE FROM EV_Charging_Station_Plugs WHERE plug_type = 3"});
  Charging_City city(plan);
  EV_Charging_Station& station = city.station(1);
  Electric_Car car(1, 10'000);
  // Has no effect without a fast plug type, and the visit to the bay is then served without
  // charging.
  station.add_fast_plug(5);
  station._add_TNC_to_service_queue(*car.powertrain, 300, false);
  city.run();

  EXPECT_EQ(station.plug_count(), 0);
  EXPECT_GT(station._get_wait_time(1), 1e30);
  EXPECT_EQ(city.select("count(*), (SELECT count(*) FROM EV_Charging) FROM TNC_Servicing"), "1|0");
}

}  // namespace
