// Transit vehicles in a running world.
#include <deque>
#include <string>

#include "Transit_City.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip_Event.h"

namespace city {
namespace {

using testing::ElementsAre;
using velmora::Place_On_Board;
using velmora::Stop_Call;

constexpr long long first_bus = trip(pattern(1, 0), 0);

// Remembers how its wait ended.
struct Waiter final : Passenger {
  explicit Waiter(int number) : id(number) {}
  std::int64_t passenger_id() const override { return id; }
  std::shared_ptr<io::Person> passenger_record() const override { return {}; }
  velmora::Passenger_Profile profile() const override { return {}; }
  double draw() override { return 0; }
  void boarded(Place_On_Board place) override { fate = place == Place_On_Board::transit_seat ? "sits" : "stands"; }
  void refused() override { fate = "refused"; }
  float alighted(const velmora::Drop_Off&) override { return 0; }

  int id;
  // Stays as it is unless the bus calls boarded or refused, so it also marks those whom no bus
  // dealt with.
  std::string fate = "waits";
};

// The first bus has two seats and room for one more. It leaves its stops at 5:00:00, 5:00:30, 5:01:00 and so on.
struct Bus_Line {
  explicit Bus_Line(const char* start, const std::vector<std::string>& sql = {})
      : loaded(write(start, sql), settings()) {}

  static City write(const char* start, const std::vector<std::string>& sql) {
    City city = transit_city(sql);
    // Comes after the statements of the test and applies to all trips, so no test can give its bus
    // another capacity.
    city.sql.emplace_back("UPDATE Transit_Trips SET seated_capacity = 2, total_capacity = 3");
    city.scenario["starting_time_hh_mm"] = '"' + std::string(start) + '"';
    city.scenario["multimodal_trip_interruption_scenario"] = "true";
    return city;
  }
  static quendar::Start_Settings settings() {
    quendar::Start_Settings settings;
    settings.world.num_threads = 2;
    return settings;
  }

  Transit_Vehicle_Trip_Event& bus() const { return *loaded.trip(first_bus)._event; }
  // The waiter is remembered even if the bus turns down the stop, so run lists one fate for each
  // call, in the order of the calls and not of boarding.
  bool wait_at(int stop, int id) { return bus().wait_at(stop, waiters.emplace_back(id)); }
  std::vector<std::string> run() {
    velmora::World::Instance().Start_Turning(loaded.folder.path());
    std::vector<std::string> fates;
    for (const Waiter& waiter : waiters) fates.push_back(waiter.fate);
    return fates;
  }

  Loaded_Transit loaded;
  // A deque leaves its elements in place as it grows, which matters because the bus calls back the
  // very objects that it was given.
  std::deque<Waiter> waiters;
};

TEST(TransitVehicles, FillTheSeatsThenTheStandingRoomAndRefuseTheRest) {
  Bus_Line line("04:59");
  line.wait_at(0, 9);
  // Boarding goes by rising id, not by arrival. Passenger 9 already has a seat, so 2 takes the
  // other, 3 stands and 4 is refused, while 1 was withdrawn before the run.
  for (const int id : {4, 3, 2, 1}) line.wait_at(2, id);
  line.bus().stop_waiting(line.waiters.back());
  EXPECT_THAT(line.run(), ElementsAre("sits", "refused", "stands", "sits", "waits"));

  const Stop_Call call = line.bus().calls()[2];
  // The bus leaves stop 2 at 5:01:00, which is 120 s after the start at 4:59.
  EXPECT_EQ(call.actual_arrival, 110);
  EXPECT_EQ(call.actual_departure, 120);
  EXPECT_EQ(call.boardings, 2);
  EXPECT_EQ(call.seated_load, 2);
  EXPECT_EQ(call.standing_load, 1);
}

// Stop 1 was left at 5:00:30 and is closed to new passengers. Stop 2 is left at the very second of
// the start and still counts as ahead.
TEST(TransitVehicles, ATripThatIsUnderWayAtTheStartServesTheStopsAhead) {
  Bus_Line line("05:01");
  EXPECT_FALSE(line.wait_at(1, 1));
  EXPECT_TRUE(line.wait_at(2, 2));
  EXPECT_THAT(line.run(), ElementsAre("waits", "sits"));
}

// The bus leaves these stops at 0, 30 and 60 s. The interruption includes its begin but not its
// end, so only stop 1 is passed over.
TEST(TransitVehicles, TakeOnNobodyWhileInterrupted) {
  Bus_Line line("05:00", {"INSERT INTO Transit_Trip_Mods VALUES (1, 200000, 30, 60)"});
  for (const int stop : {0, 1, 2}) line.wait_at(stop, stop);
  EXPECT_THAT(line.run(), ElementsAre("sits", "waits", "sits"));
}

}  // namespace
}  // namespace city
