// The whole day of a large city, with 100,000 directed road links and 529 zones, or of a region, with 500,000 and
// 2,025; transit comes on top. Its fleets and the capacity of its roads grow with the number of persons.
//   bench_day make FOLDER PERSONS city|region    writes it, and skims from a day without persons
//   bench_day run FOLDER WORKERS                 runs its day, which starts from those skims and writes all records
// bench/day/measure runs both steps.
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "Measure.h"
#include "city/Charging.h"
#include "city/Choice_Models.h"
#include "city/Population.h"
#include "city/Transit.h"
#include "core/Clock.h"
#include "core/Logging.h"
#include "core/Process_Measurements.h"
#include "core/Sub_Iterations.h"
#include "core/Time_Utilities.h"
#include "day/Day.h"
#include "day/Progress.h"
#include "day/Ride_Hailing.h"
#include "day/Travel_Summary.h"

namespace {

namespace fs = std::filesystem;

// The fleets below and the road capacity shrink in proportion to this: 100,000 persons get a
// tenth, which is 500 ride-hailing cars, 500 e-scooters and 100 freight vehicles.
constexpr double persons_at_full_capacity = 1'000'000;
constexpr int ride_hailing_cars_at_full_capacity = 5000;
constexpr int escooters_at_full_capacity = 5000;
constexpr int freight_vehicles_at_full_capacity = 1000;

// The zones a side are the size divided by the zone size, rounded up: 360 / 8 = 45 gives 2,025
// zones, and 160 / 7 gives 23, thus 529.
city::City large_city(bool is_region) {
  city::City city(is_region ? city::Grid{.size = 360, .zone_size = 8, .uneven = true}
                            : city::Grid{.size = 160, .zone_size = 7, .uneven = true});
  add_transit(city, city::Transit_Plan::region());
  add_charging(city);
  add_choice_models(city);
  // Scenario values are JSON text, so a string carries its own quotation marks inside the raw
  // literal, while numbers and booleans have none.
  city.scenario["ending_time_hh_mm"] = R"("24:00")";
  city.scenario["skim_seed"] = "1";
  city.scenario["write_skim_tables"] = "true";
  return city;
}

// The file name is relative, so main calls this only after it has changed to FOLDER.
void keep_log_in_file() {
  velmora::Log::initialize_logger("quendar.log4cpp", "quendar.log", /*append=*/false);
  velmora::Log::silence_console();
}

// Leaves its output directory in the scenario of the city that it was given; make sets another one
// afterwards. It has to run before add_population, as its day must have no persons.
void make_skims(city::City& city) {
  city.scenario["output_directory"] = R"("earlier")";
  const auto workers = static_cast<int>(std::thread::hardware_concurrency());
  quendar::Region(city.write("."), quendar::Start_Settings::for_a_day(workers)).run();
}

void make(int persons, bool is_region) {
  city::City city = large_city(is_region);
  // The folder "earlier" serves as the mark that the skims exist. They come from a day without
  // persons, so a later make with another number of persons can reuse them for the same kind of
  // city.
  if (!fs::exists("earlier")) make_skims(city);

  city.scenario["output_directory"] = R"("results")";
  city.scenario["read_skim_tables"] = "true";
  city.scenario["generate_transit_skims"] = "false";  // those of the day without persons hold
  city.scenario["input_highway_skim_file"] = R"("earlier/highway_skim_file.omx")";
  city.scenario["input_transit_skim_file"] = R"("earlier/transit_skim_file.omx")";
  city.scenario["write_demand_to_database"] = "true";
  city.scenario["aggregate_routing"] = "true";
  city.scenario["simulate_parking"] = city.scenario["use_micromobility"] = city.scenario["use_tnc_system"] = "true";
  // 100,000 persons give "0.100000".
  city.scenario["traffic_scale_factor"] = std::to_string(persons / persons_at_full_capacity);
  add_population(city, persons);
  city.write(".");
  // options_for reads this number back in the run step, which gets no number of persons on its
  // command line.
  std::ofstream("persons") << persons;
}

// Notes the resident memory at a full hour.
class Memory_Watch final : public velmora::Component<Memory_Watch, velmora::Execution_Object> {
 public:
  explicit Memory_Watch(float hour) {
    const std::uint32_t iteration = velmora::Time_To_Timestep(velmora::Seconds(3600 * hour));
    Load_Event(&note_memory, velmora::Revision::raw(iteration, velmora::sub_iteration::host));
  }

  // Stays 0 if the day ends before the hour is reached.
  double megabytes = 0;

 private:
  static void note_memory(Memory_Watch* watch, velmora::Event_Response&) {
    watch->megabytes = static_cast<double>(getCurrentRSS()) / (1 << 20);
  }
};

// Reads the file that make left in the current folder. If it can't be read, persons stays 0 and
// all three fleets are empty. Scaling cuts off fractions: 1,500 persons get one freight vehicle,
// not one and a half.
day::Options options_for(int workers) {
  int persons = 0;
  std::ifstream("persons") >> persons;
  const auto scaled = [&](int count) { return static_cast<int>(count * (persons / persons_at_full_capacity)); };
  return {.scenario_file = fs::absolute("scenario.json"),
          .workers = workers,
          .freight_vehicles = scaled(freight_vehicles_at_full_capacity),
          .escooters = scaled(escooters_at_full_capacity),
          .ride_hailing_cars = scaled(ride_hailing_cars_at_full_capacity)};
}

// The two measurements are nested, so the action runs just once and both figures describe the same
// run.
template <class Action>
std::string time_of(Action action) {
  double processor = 0;
  const double wall = bench::seconds_of([&] { processor = bench::processor_seconds_of(action); });
  char text[64];
  std::snprintf(text, sizeof text, "%.1f s, %.1f s of processor time", wall, processor);
  return text;
}

void run(int workers) {
  // Registration comes before the first Memory_Watch is made, and before start-up.
  velmora::Register_Components<velmora::Execution_Component_Manager<Memory_Watch>>();
  // The optional lets the day be constructed inside the timed lambda and still live until the end
  // of this function.
  std::optional<day::Day> day;
  const std::string start_up = time_of([&] { day.emplace(options_for(workers)); });
  const double megabytes_at_start = static_cast<double>(getCurrentRSS()) / (1 << 20);

  // Nothing reads this variable; it keeps the object alive while the day runs.
  const auto progress = velmora::Make_Owned<day::Progress>();
  const auto morning = velmora::Make_Owned<Memory_Watch>(10.0f);
  const auto evening = velmora::Make_Owned<Memory_Watch>(22.0f);
  const std::string running = time_of([&] { day->run(); });

  day::print_trips_by_mode();
  day::print_how_trips_ended();
  day::print_hailed_rides();
  std::printf("\nstart-up: %s\nthe day on %d workers: %s\n", start_up.c_str(), workers, running.c_str());
  std::printf("memory: %.0f MB at the start, %.0f MB at hour 10, %.0f MB at hour 22, %.0f MB at most\n",
              megabytes_at_start, morning->megabytes, evening->megabytes, bench::peak_megabytes());
}

}  // namespace

// The handler covers the whole body, so a WORKERS or PERSONS that stoi rejects also ends in a
// message and exit code 1. Wrong usage returns 2.
int main(int count, char** arguments) try {
  const std::vector<std::string_view> words(arguments + 1, arguments + count);
  const bool makes = words.size() == 4 && words[0] == "make" && (words[3] == "city" || words[3] == "region");
  if (!makes && !(words.size() == 3 && words[0] == "run"))
    return std::fputs("usage: bench_day make FOLDER PERSONS city|region | run FOLDER WORKERS\n", stderr), 2;
  fs::create_directories(words[1]);
  // From here on all relative names refer to FOLDER: the log, the scenario, the skims and the file
  // of persons. This has to precede the log, which is the first of them to be opened.
  fs::current_path(words[1]);
  keep_log_in_file();
  const int number = std::stoi(std::string(words[2]));
  makes ? make(number, words[3] == "region") : run(number);
} catch (const std::exception& error) {
  std::fprintf(stderr, "bench_day: %s\n", error.what());
  return 1;
}
