/*
 * Checks which ramps get a meter when a region is loaded, and how a running meter changes the
 * capacity of its ramp. The first tests write an on-ramp into a small city, load it and look at
 * the meters in the network. The last one runs the signal city with cars on the freeway and
 * samples the ramp once a minute. There the roads have to be changed before loading, and the
 * meter's fields after it but before the run.
 */
#include "traffic_flow/control/Ramp_Metering.h"

#include <gmock/gmock.h>

#include <functional>
#include <vector>

#include "city/Operations.h"
#include "control/Signal_City.h"
#include "core/World.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace {

using namespace city;
using namespace testing;

quendar::Start_Settings with_a_worker() {
  quendar::Start_Settings settings;
  settings.world.num_threads = 1;
  return settings;
}

TEST(Ramp_Meters, StartFromTheirLinks) {
  City city;
  const On_Ramp ids = add_on_ramp(city);
  const Loaded_City loaded(city, with_a_worker());

  ASSERT_THAT(loaded.network()._ramp_metering_container, SizeIs(1));
  const Ramp_Metering& meter = *loaded.network()._ramp_metering_container.front();
  EXPECT_EQ(meter._on_ramp_link->dbid, ids.ramp);
  EXPECT_EQ(meter._on_ramp_link->ramp_meter, &meter);
  EXPECT_EQ(meter._downstream_link->dbid, ids.freeway);
  EXPECT_EQ(meter._downstream_link_length_ft, 1250);
  EXPECT_EQ(meter._regulator_gain, 35);
  EXPECT_TRUE(meter._enabled);
  EXPECT_THAT(meter.next_revision(), FieldsAre(7u, 5u));
}

TEST(Ramp_Meters, RestWhereTheRegionWasStartedWithoutTraffic) {
  City city;
  add_on_ramp(city);
  const Loaded_City loaded(city);
  velmora::World& world = velmora::World::Instance();
  // The world is started by hand after the network has been loaded, so the meter is already there
  // while the world starts.
  world.Initialize(with_a_worker().world);
  world.Start_Turning("");
  EXPECT_THAT(loaded.network()._ramp_metering_container, SizeIs(1));
}

TEST(Ramp_Meters, StandOnlyBetweenStreetAndFreeway) {
  struct Case {
    const char* why;
    std::function<void(City&, On_Ramp)> change;
    std::size_t meters;
  };
  constexpr Grid grid;
  constexpr int street = grid.east_street(4, 0);
  const auto add_turn = [](City& city, unsigned from, unsigned dir, unsigned to) {
    // The new turn goes to the end of the rows. The case of a freeway first and a street second
    // depends on that order.
    city.rows<io::Connect>().push_back({.link = from, .dir = dir, .to_link = to, .type = "LEFT"});
  };
  for (const Case& row : std::initializer_list<Case>{
           {"onto an expressway", [](City&city, On_Ramp ids) { city.street(ids.freeway).type = "EXPRESSWAY"; }, 1},
           {"from an arterial", [&](City&city, On_Ramp) { city.street(street).type = "MAJOR"; }, 1},
           {"onto an arterial", [](City&city, On_Ramp ids) { city.street(ids.freeway).type = "MAJOR"; }, 0},
           {"no ramp", [](City&city, On_Ramp ids) { city.street(ids.ramp).type = "LOCAL"; }, 0},
           {"two ways out", [&](City&city, On_Ramp ids) { add_turn(city, ids.ramp, 0, ids.freeway); }, 0},
           {"no way in", [](City&city, On_Ramp) { city.rows<io::Connect>().erase(city.rows<io::Connect>().end() - 2); },
            0},
           {"first from a freeway, then from a street",
            [&](City&city, On_Ramp ids) {
              city.street(street).type = "FREEWAY";
              add_turn(city, grid.north_street(5, 0), 1, ids.ramp);
            },
            0},
           {"switched off", [](City&city, On_Ramp) { city.scenario.erase("ramp_metering_flag"); }, 0},
       }) {
    City city;
    // add_on_ramp is an argument of this call and so runs first: the change finds the ramp in
    // place and gets its ids.
    row.change(city, add_on_ramp(city));
    EXPECT_THAT(Loaded_City(city).network()._ramp_metering_container, SizeIs(row.meters)) << row.why;
  }
}

TEST(Ramp_Meters, FollowTheOccupancyBetweenTheLeastRateAndTheRampsCapacity) {
  struct Case {
    const char* why;
    int cars;  // on the freeway, whose two lanes hold 375 bumper to bumper
    float gain;
    int ending_time;
    std::vector<float> rates;  // after one, two and three minutes
  };
  // 150 cars take 0.4 of the freeway, which is 0.2 too much: at a gain of 35 the rate falls by 7 a minute. They come in
  // the first interval, and count from the next on: the first update has 19 samples, which it takes for a minute's 10.
  // That makes an occupancy of 0.76, and a fall by 19.6.
  for (const Case& row : std::initializer_list<Case>{
           {"an empty freeway", 0, 35, 86400, {1900, 1900, 1900}},
           {"the first update has the samples of two minutes", 150, 35, 86400, {1900, 1880.4, 1873.4}},
           {"the ramp never shuts", 150, 5000, 86400, {1900, 0.15, 0.15}},
           {"out of its hours", 150, 35, 150, {1900, 1880.4, 1900}},
       }) {
    control_test::Signal_City city([](City& plan) {
      io::Link& freeway = plan.street(add_on_ramp(plan).freeway);
      freeway.length *= 3;  // so long and slow that nobody gets to its end
      freeway.fspd_ab = 5;
    });
    Ramp_Metering& meter = *city.network()._ramp_metering_container.front();
    // The route is the freeway alone, so the cars fill it without using the ramp.
    for (int i = 0; i < row.cars; ++i) city.cars.add({meter._downstream_link->uuid}, 0);
    // At a gain of 5000 the first excess of 0.56 asks for a cut of 2800, more than the whole 1900,
    // so the rate stops at its lower bound of 0.15.
    meter._regulator_gain = row.gain;
    // An end at second 150 lies between the second and the third sample: the rate is still cut at
    // 114 and back at 1900 by 174.
    meter._ending_time = row.ending_time;
    std::vector<float> rates;
    // An interval lasts 6 s, so the factor of 600 turns a capacity per interval into one per hour.
    for (const int start : {54, 114, 174})
      city.after_interval(start, [&] { rates.push_back(meter._on_ramp_link->traffic->_get_capacity() / 2 * 600); });
    city.run();
    EXPECT_THAT(rates, Pointwise(FloatNear(0.01), row.rates)) << row.why;
  }
}

}  // namespace
