// What a population takes of memory and time.
//   bench_persons memory [PERSONS]           the bytes for a person at home, who has four activities and no car
//   bench_persons day [PERSONS [WORKERS]]    the time of a whole day; bench/persons/profile says where it goes
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

#include "Measure.h"
#include "city/Day.h"
#include "city/Population.h"
#include "core/Process_Measurements.h"
#include "loaded_city/Loaded_City.h"
#include "loaded_city/Plan_Count.h"
#include "population/Population.h"

namespace {

constexpr std::size_t households_a_batch = 2000;

// Returns how many persons it has added.
template <class Change>
double populate(Population& population, const city::Grid& grid, int persons, Change change) {
  // Households are added whole, so the count may pass `persons`: if 99 are there, 100 are wanted
  // and the next household has three, it returns 102. Callers therefore divide by the result, not
  // by what they asked for.
  city::Made_Up_Households made_up(grid);
  while (made_up.persons() < persons) {
    // A new batch each round keeps the records of at most 2,000 households in memory beside the
    // population itself.
    std::vector<Household_Records> batch;
    while (batch.size() < households_a_batch && made_up.persons() < persons) change(batch.emplace_back(made_up.next()));
    population.add(batch);
  }
  return static_cast<double>(made_up.persons());
}

void four_activities_and_no_car(Household_Records& records) {
  velmora::io::Planned_Activity errand;
  errand.type = "ERRANDS";
  // Cuts longer lists to their first four activities and fills shorter ones with errands: a member
  // with two gets two errands, one with six loses the last two.
  for (auto& member : records.members) member.activities.resize(4, errand);
  records.vehicles.clear();
}

void measure_memory(int wanted) {
  const city::Grid grid = {.size = 32, .zone_size = 4};
  const city::Loaded_City city(city::city_for_persons(grid), quendar::Start_Settings::for_a_day(1));
  Population population;
  // Taken after the city is made, so that only what the population adds is counted.
  const std::size_t before = getCurrentRSS();
  double persons = 0;
  const double seconds =
      bench::seconds_of([&] { persons = populate(population, grid, wanted, four_activities_and_no_car); });
  std::printf("%.0f persons in %zu households, stored and made in %.1f s: %.0f bytes a person\n", persons,
              population.households().size(), seconds, static_cast<double>(getCurrentRSS() - before) / persons);
}

void measure_day(int wanted, int workers) {
  constexpr double persons_a_block = 25;
  // Takes the root of the number of blocks for a square grid: 100,000 persons need 4,000 blocks,
  // so the side is 63. Below 6,400 persons the side stays at 16.
  const city::Grid grid = {
      .size = std::max(16, static_cast<int>(std::sqrt(wanted / persons_a_block))), .zone_size = 4, .uneven = true};
  city::Loaded_City city(city::city_for_persons(grid), quendar::Start_Settings::for_a_day(workers));
  Population population;
  const double persons = populate(population, grid, wanted, [](Household_Records&) {});
  // Only the day itself is timed; making the city and its population is already done.
  const double seconds = bench::seconds_of([&] { city.run(); });
  std::printf("%.0f persons on %d by %d blocks and %d workers: %.1f s, %.0f MB at most\n", persons, grid.size,
              grid.size, workers, seconds, bench::peak_megabytes());
  std::printf("activity plans alive: %zu, held by persons: %zu\n", city::plans_alive(),
              city::plans_held(population.households()));
}

}  // namespace

int main(int count, char** arguments) {
  const std::string_view what = count > 1 ? arguments[1] : "";
  // Gives the default if the argument is missing; `std::stoi` throws if it doesn't start with a
  // number.
  const auto number = [&](int position, int otherwise) {
    return count > position ? std::stoi(arguments[position]) : otherwise;
  };
  if (what == "memory")
    measure_memory(number(2, 1'000'000));
  else if (what == "day")
    measure_day(number(2, 100'000), number(3, 8));
  else
    return std::fputs("usage: bench_persons memory|day [PERSONS [WORKERS]]\n", stderr), 2;
}
