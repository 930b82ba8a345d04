/*
 * Checks how much energy a car uses on each link, by regression, by a fixed rate or by a neural
 * network, and how it charges at home. The tests schedule the moves of a car along a short trip
 * with `city.at`, run the city, and then read the energy from the trajectory of the plan. The
 * network is a tiny model file that `dense_model` writes byte by byte through FlatBuffers, with
 * weights simple enough to work out its answers by hand. The cars and plans are captured by
 * reference, so they have to live until `city.run()` returns.
 */
#include <flatbuffers/flatbuffers.h>
#include <gmock/gmock.h>

#include <numeric>

#include "Charging_City.h"
#include "Electric_Car.h"
#include "loaded_city/Planned_Trip.h"
#include "traffic_simulator/Link.h"
#include "traveler_simulator/powertrain/Link_Energy.h"

namespace {

using Table = flatbuffers::Offset<flatbuffers::Table>;
using testing::FloatNear;
using testing::Pointwise;

// A model file of one dense layer, which answers with the weighted sum of its inputs plus `bias`.
std::string dense_model(const std::vector<float>& weights, float bias) {
  // FlatBuffers builds from the inside out: strings, vectors and tables must be finished before
  // the table that refers to them is started. The nested calls below see to that, because their
  // arguments are evaluated first.
  flatbuffers::FlatBufferBuilder file;
  // The vtable begins with two 16-bit sizes, and each field has a 16-bit entry after them, so
  // field 3 is at 4 + 2 * 3 = 10.
  const auto field = [](int number) { return static_cast<flatbuffers::voffset_t>(4 + 2 * number); };
  // A table with the references and the one small number that these fields have.
  const auto table = [&](std::map<int, flatbuffers::Offset<void>> references, [[maybe_unused]] int number_field = 0,
                         auto... number) {
    // No other object may be built between here and `EndTable`. A number equal to 0 is not stored
    // at all, and a reader gets 0 as the default.
    const auto start = file.StartTable();
    for (const auto& [at, reference] : references) file.AddOffset(field(at), reference);
    (file.AddElement(field(number_field), number, decltype(number){}), ...);
    return Table(file.EndTable(start));
  };
  const auto numbers = [&](const std::vector<int>& list) { return file.CreateVector(list).Union(); };
  const auto tables = [&](const std::vector<Table>& list) { return file.CreateVector(list).Union(); };
  const auto buffer = [&](const std::vector<float>& data) {
    return table({{0, file.CreateVector(reinterpret_cast<const std::uint8_t*>(data.data()), 4 * data.size()).Union()}});
  };
  // Buffer 0 is the empty one, which marks a tensor without constant data. The features and the
  // energy use it, since they are filled when the model runs.
  const auto tensor = [&](const char* name, const std::vector<int>& shape, std::uint32_t buffer_number) {
    return table({{0, numbers(shape)}, {3, file.CreateString(name).Union()}}, 2, buffer_number);
  };

  // The types of these constants matter, because `table` writes a field as wide as the number that
  // it is given.
  constexpr std::int8_t fully_connected = 9;
  constexpr std::uint8_t fully_connected_options = 8;
  constexpr std::uint32_t version = 3;
  const int inputs = static_cast<int>(weights.size());
  // Tensors 0 to 2 go in and tensor 3 comes out. The index of the operator code is left out and so
  // reads as 0, the only code in the file.
  const Table layer =
      table({{1, numbers({0, 1, 2})}, {2, numbers({3})}, {4, table({}).Union()}}, 3, fully_connected_options);
  const Table graph = table({{0, tables({tensor("features", {1, inputs}, 0), tensor("weights", {1, inputs}, 1),
                                         tensor("bias", {1}, 2), tensor("energy", {1, 1}, 0)})},
                             {1, numbers({0})},
                             {2, numbers({3})},
                             {3, tables({layer})}});
  file.Finish(table({{1, tables({table({}, 0, fully_connected)})},
                     {2, tables({graph})},
                     {4, tables({table({}), buffer(weights), buffer({bias})})}},
                    0, version),
              "TFL3");
  // The length has to be passed along, since the file contains zero bytes. The string copies the
  // data before the builder frees it.
  return {reinterpret_cast<const char*>(file.GetBufferPointer()), file.GetSize()};
}

// Half a watt-hour a metre, 2 for each second of delay, and 7 a link.
std::string simple_model() {
  // As many weights as the energy model has features. Feature 22 is the length of the link and 23
  // the delay on it, as the test of the features shows.
  std::vector<float> weights(46);
  weights[22] = 0.5f;
  weights[23] = 2;
  return dense_model(weights, 7);
}

city::City city_with(const std::map<std::string, std::string>& keys, const std::string& model = simple_model()) {
  city::City city = Charging_City::plan();
  city.scenario["EV_consumption_only"] = "true";
  city.scenario["ML_model_filename"] = R"("energy.tflite")";
  city.files["energy.tflite"] = model;
  // Comes last, so that a test can replace the defaults above, such as the name of the model file.
  for (const auto& [key, value] : keys) city.scenario[key] = value;
  return city;
}

const std::map<std::string, std::string> by_model = {{"use_ML_model_for_battery_discharge", "true"}};

// Three local streets of 200 m at 10 m/s, posted as 20 mph, from west to east.
Movement_Plan three_blocks() {
  Movement_Plan plan = city::plan_trip(1, 3, 0, Vehicle_Type_Keys::SOV);
  city::route(plan);
  plan.trip_type = Trip_Types::ABM;
  return plan;
}

TEST(Energy, IsUsedOnEveryLink) {
  struct Method {
    const char* why;
    std::map<std::string, std::string> keys;
    std::array<float, 3> watt_hours;
  };
  // The fixed rate is 370 Wh a mile, and 200 m are 0.12427 miles, which gives 45.981 Wh. The model
  // gives 0.5 * 200 + 7 = 107 Wh, and 2 * 10 = 20 Wh more on the second link, which the car leaves
  // ten seconds late.
  for (const auto& [why, keys, watt_hours] : std::initializer_list<Method>{
           {"the regression", {}, {27.324f, 33.320f, 26.554f}},
           {"fixed needs the model's switch", {{"EV_fixed_consumption", "true"}}, {27.324f, 33.320f, 26.554f}},
           {"fixed", {{"EV_fixed_consumption", "true"}, *by_model.begin()}, {45.981f, 45.981f, 45.981f}},
           {"the model", by_model, {107, 127, 107}},
       }) {
    Charging_City city(city_with(keys));
    Movement_Plan plan = three_blocks();
    Electric_Car car(1, 1000);
    car.follow(plan);
    // The energy of a link is settled when the car leaves it, so three links need two moves and
    // the end of the drive.
    city.at(0, [&] { car._move_to_origin_link(); });
    city.at(20, [&] { car._move_to_next_link(); });
    city.at(50, [&] { car._move_to_next_link(); });  // ten seconds late
    city.at(70, [&] { car.end_drive(); });
    city.run();

    std::vector<float> used;
    for (const Trajectory_Unit& unit : plan.trajectory_container) used.push_back(unit.energy_used);
    EXPECT_THAT(used, Pointwise(FloatNear(0.01f), watt_hours)) << why;
    EXPECT_EQ(plan.initial_energy_level, 1000);
    EXPECT_FLOAT_EQ(plan.final_energy_level, 1000 - std::accumulate(used.begin(), used.end(), 0.0f));
  }
}

TEST(Energy, IsTheUsualOnARoadThatHasComeToAStandstillBehindTheCar) {
  for (const std::map<std::string, std::string>& keys : {{}, by_model}) {
    Charging_City city(city_with(keys));
    Movement_Plan plan = three_blocks();
    Electric_Car car(1, 1000);
    car.follow(plan);
    city.at(0, [&] { car._move_to_origin_link(); });
    city.at(20, [&] {
      // Has to come before the move, while the first link is still the current one. Neither method
      // gives its usual 27.324 or 107 Wh then; both fall back to 370 Wh a mile.
      plan._current_link()->speed_limit = 0;
      car._move_to_next_link();
    });
    city.at(40, [&] { car.end_drive(); });
    city.run();
    EXPECT_NEAR(plan.trajectory_container[0].energy_used, 45.981f, 0.01f);
  }
}

TEST(Energy, GainedOnTheWayFillsTheBatteryAtMostAndNamesTheCarOnce) {
  Charging_City city(city_with({}));
  const velmora::Vehicle_Characteristics gains_energy = {.energy_parameters = {0, 0, 0, 10}};
  Vehicle car(1, Electric_Car::Use::household, gains_energy);
  car.make_electric({.capacity = 60'000, .energy = 59'800});
  std::array<Movement_Plan, 2> trips = {three_blocks(), three_blocks()};
  for (int trip = 0; trip < 2; ++trip) {
    // `trip` is captured by value, because the loop is over by the time the action runs.
    city.at(100 * trip, [&, trip] {
      car.follow(trips[trip]);
      car._move_to_origin_link();
    });
    city.at(100 * trip + 20, [&] { car._move_to_next_link(); });
    city.at(100 * trip + 40, [&] { car.end_drive(); });
  }
  city.run();
  // The limit is the capacity of 60,000 Wh, not the 80 % at which charging stops.
  for (const Movement_Plan& trip : trips) EXPECT_EQ(trip.final_energy_level, 60'000);
  EXPECT_EQ(city.log.count("Vehicle 1 has gained"), 1);
}

TEST(Energy, FeaturesDescribeTheVehicleTheLinkAndItsNeighbours) {
  Charging_City city(city_with({}));
  Movement_Plan plan = three_blocks();
  plan.current_trajectory_index = 1;
  plan.trajectory_container[0].delayed_time = 5;
  plan.trajectory_container[1].enter_time = 25;
  std::array<float, 46> features;
  // The car has been on the second link since second 25, so for 40 s by now. The link takes 20 s
  // at 10 m/s, which makes the delay 20 s.
  city.at(65, [&] {
    features = velmora::energy_features(plan, {.energy_codes = {1, 2, 3, 4}, .energy_features = {5}});
  });
  city.run();

  EXPECT_THAT(std::span(features).first(6), testing::ElementsAre(1, 2, 3, 4, 5, 0));
  const std::vector<float> of_trip = {1, 25, 200, 20, 20, 10, 10, 5,   0, 0.5, 0,   1, 10,
                                      0, 0,  10,  8,  0,  -3, 5,  200, 0, 0,   200, 1, 1};
  EXPECT_THAT(std::vector(features.begin() + 20, features.end()), Pointwise(FloatNear(0.001f), of_trip));
}

TEST(Energy, AModelThatCannotBeUsedFailsTheStartOfARunButNotALoad) {
  // The last model is a valid file, but it takes 14 inputs instead of 46.
  for (const auto& [why, model] : std::initializer_list<std::pair<const char*, std::optional<std::string>>>{
           {"missing", std::nullopt},
           {"empty", ""},
           {"cut off", simple_model().substr(0, 300)},
           {"of 14 features", dense_model(std::vector<float>(14), 0)},
       }) {
    SCOPED_TRACE(why);
    city::City city = city_with(by_model, model.value_or(""));
    // Without this, a missing file would be the same case as an empty one.
    if (!model) city.files.clear();
    EXPECT_FATAL(Charging_City{city}, "ML_model_filename");
    // A plain `Loaded_City` only loads and does not prepare a run, so the model is not looked at.
    EXPECT_NO_THROW(city::Loaded_City{city});
  }
  for (const std::string key : {"use_ML_model_for_battery_discharge", "GENERATE_EVCS"}) {
    city::City city = city_with({{key, "true"}, {"ML_model_filename", R"("")"}});
    EXPECT_FATAL(Charging_City{city}, '"' + key + "\" needs a file");
  }
}

TEST(Energy, ComesBackAtHomeUntilTheCarIsTaken) {
  // The first stay adds 2,000 Wh in 1000 s, which is 7.2 kW. At that rate the remaining 8,000 Wh
  // take 4000 s, so the second record ends at 6000, when the battery is full, and not at 7000,
  // when the car is taken.
  for (const auto& [strategy, energy, record] : std::initializer_list<std::tuple<const char*, float, const char*>>{
           {"0", 60'000, "-1|5|home|100|1100|52000.0\n-1|5|home|2000|6000|60000.0"},
           {"1", 50'000, ""},
       }) {
    Charging_City city(city_with({{"EV_home_charging_strategy", strategy}}));
    Electric_Car car(1, 50'000, Electric_Car::Use::household, true);
    for (const auto& [from, until] : {std::pair{100, 1100}, {2000, 7000}}) {
      city.at(from, [&] { car.powertrain->start_home_charging(city.location(5)); });
      city.at(until, [&] { car.powertrain->end_home_charging(); });
    }
    city.run();
    EXPECT_EQ(car.powertrain->battery.energy, energy);
    EXPECT_EQ(
        city.select("Station_ID, Location, Charging_Station_Type, Time_In - 21600, Time_Out - 21600, Energy_Out_Wh "
                    "FROM EV_Charging ORDER BY Time_In"),
        record);
  }
}

}  // namespace
