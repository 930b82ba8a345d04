// How closely the logit model keeps to its probabilities, and how long choices take in cities of 200 and 2,000 zones.
//   bench_choice [PERSONS]
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <map>
#include <new>
#include <thread>

#include "Measure.h"
#include "activity_simulator/choice/Destination_Chooser.h"
#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/choice/Timing_Chooser.h"
#include "choice/Choosing_City.h"
#include "repository/Logit_Model.h"

namespace {
// Each thread counts its own allocations, so counting needs no lock, and measure_choice sees only
// those of the thread that it runs on.
thread_local std::size_t allocations = 0;
}

// Replaces the program's global operator new, so that allocations inside the choosers count too.
// The memory comes from malloc, and both forms of operator delete below give it to free, so the
// three must change together.
[[gnu::noinline]] void* operator new(std::size_t size) {
  ++allocations;
  if (void* const memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

using namespace Choice_Model_Components::Implementations;
using RNG_Components::Implementations::RandomEngine;
using velmora::Logit_Model;
using velmora::Stage;
using velmora::uniform_draw;

struct Option : Nested_Choice_Option_Base<Option> {
  float utility = 0;
};

// Three options a level make 3, 9 and 27 leaves for 1, 2 and 3 levels. The draws go depth first
// through one engine, so a given seed yields the same tree.
std::vector<Option> tree(int levels, RandomEngine& engine) {
  std::vector<Option> options(3);
  for (Option& option : options) {
    option.utility = 2 * uniform_draw(engine);
    option.nest_parameter = 0.7f;
    if (levels > 1) option.sub_options = tree(levels - 1, engine);
  }
  return options;
}

double worst_error(const std::vector<Option>& options, double probability, std::map<const Option*, double>& shares) {
  double worst = 0;
  for (const Option& option : options) {
    const double own = probability * option.choice_probability;
    worst = std::max(worst, option.sub_options.empty() ? std::abs(shares[&option] - own)
                                                       : worst_error(option.sub_options, own, shares));
  }
  return worst;
}

void measure_shares(int levels) {
  constexpr int draws = 1'000'000;
  RandomEngine engine(1, levels, 0);
  Logit_Model<Option> model;
  // The tree must be in place before the draws and stay unchanged after them, because `shares` is
  // keyed by the addresses of its options.
  model.choice_options = tree(levels, engine);
  model._Evaluate_Utilities([](const Option& option) { return option.utility; });
  model._Evaluate_Probabilities();
  std::map<const Option*, double> shares;
  // Each draw adds a millionth, so the shares add up to 1 and compare directly with probabilities.
  // Chance alone gives a share a standard deviation of up to 0.05 points, reached at a probability
  // of 0.5.
  for (int draw = 0; draw < draws; ++draw) shares[model._Choose(uniform_draw(engine))] += 1.0 / draws;
  std::printf("%d levels: shares within %.3f points of the probabilities\n", levels,
              100 * worst_error(model.choice_options, 1, shares));
}

using Day = std::array<Activity_Plan*, 3>;

// Persons who live alone, spread over the city. Each has three activities, whose time, place and mode are still open.
std::vector<Day> populate(city::Choosing_City& city, int persons) {
  const auto& homes = city.network()._activity_locations_container;
  std::vector<Day> days;
  for (std::size_t i = 0; i < static_cast<std::size_t>(persons); ++i) {
    // 7919 is a prime, so no home repeats before all are used, unless their number is a multiple
    // of it. Among 10,000 homes, the first three persons get 0, 7919 and 5838. The unsigned 64-bit
    // index keeps the product from overflowing, which an int would do past some 271,000 persons.
    Person& person = city.resident(homes[i * 7919 % homes.size()]);
    days.push_back({&city.plan(person, {ACTIVITY_TYPES::WORK}), &city.plan(person, {ACTIVITY_TYPES::SHOP_OTHER}),
                    &city.plan(person, {ACTIVITY_TYPES::LEISURE})});
  }
  return days;
}

// Time comes first, then place, then mode. Each result is stored in the plan before the next
// chooser receives that plan, so the steps can't be swapped.
void decide(Activity_Plan& plan) {
  const auto [start, duration] = Timing_Chooser(plan._person).Timing_Choice(plan);
  plan._Start_Time(start);
  plan._Duration(duration);
  plan._planning_times.mark_done(Stage::start_time);
  plan.location(Destination_Chooser(plan._person).Choose_Destination(plan));
  plan._planning_times.mark_done(Stage::location);
  plan.mode(Mode_Chooser(plan._person)._Choose_Mode(plan));
}

// Decides all plans, and returns a checksum of what was chosen.
std::uint64_t decide_all(const std::vector<Day>& days, std::size_t threads) {
  {
    // The block around the workers matters: a jthread joins when it is destroyed, so all plans are
    // decided before the checksum reads them.
    std::vector<std::jthread> workers;
    for (std::size_t worker = 0; worker < threads; ++worker)
      workers.emplace_back([&, worker] {
        // Splits the days into adjoining slices without gaps: 10 days on 3 threads give 0 to 2, 3
        // to 5 and 6 to 9. One person's plans stay on one thread, in order.
        for (std::size_t i = days.size() * worker / threads; i < days.size() * (worker + 1) / threads; ++i)
          for (Activity_Plan* plan : days[i]) decide(*plan);
      });
  }
  // Follows the order of the days, not of the threads, so equal choices give an equal checksum
  // with any number of threads. Overflow wraps around, as the type is unsigned.
  std::uint64_t sum = 0;
  for (const Day& day : days)
    for (const Activity_Plan* plan : day)
      sum = ((sum * 31 + plan->destination()->_uuid) * 31 + static_cast<int>(plan->mode())) * 31 +
            static_cast<int>(plan->start_time());
  return sum;
}

double processor_microseconds() { return 1e6 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

// The leisure plans go first and unmeasured, which keeps the one-time costs of first calls out of
// the figures; the shopping plans are then measured. The time is per person, the allocations are a
// total.
template <class Choose>
void measure_choice(const char* name, const std::vector<Day>& days, Choose choose) {
  for (const Day& day : days) choose(*day[2]);
  const std::size_t allocated = allocations;
  const double start = processor_microseconds();
  for (const Day& day : days) choose(*day[1]);
  std::printf("  %s choice: %.2f us, %zu allocations in all\n", name,
              (processor_microseconds() - start) / static_cast<double>(days.size()), allocations - allocated);
}

// Whatever the number of zones, a car takes an hour from side to side: a choice of destination finds many zones both
// near and far.
void measure_city(int zones_per_side, int persons, std::size_t threads) {
  // 14 zones a side give a size of 42 and 196 zones; 45 give 135 and 2,025.
  const city::Grid grid = {.size = 3 * zones_per_side};
  city::Choosing_City city(city::city_with_choices(grid), static_cast<float>(grid.size * city::Grid::block / 3600));
  const std::vector<Day> days = populate(city, persons);
  std::uint64_t checksum = 0;
  const double start = processor_microseconds();
  const double seconds = bench::seconds_of([&] { checksum = decide_all(days, threads); });
  std::printf("%d zones, %zu threads: %.1f us a person and day (%.1f of processor time), checksum %016lx\n",
              zones_per_side * zones_per_side, threads, 1e6 * seconds / persons,
              (processor_microseconds() - start) / persons, checksum);
  // The single choices run on the calling thread alone, so more threads would add nothing to what
  // the run with one thread prints.
  if (threads > 1) return;
  // Runs after decide_all, so the plans already have the time and destination that a choice of
  // mode starts from.
  measure_choice("mode", days, [](Activity_Plan& plan) { Mode_Chooser(plan._person)._Choose_Mode(plan); });
  measure_choice("destination", days,
                 [](Activity_Plan& plan) { Destination_Chooser(plan._person).Choose_Destination(plan); });
}

}  // namespace

int main(int argc, char** argv) {
  // atoi returns 0 for text that is no number; the lower bound of 1 then keeps the divisions by
  // the number of persons valid.
  const int persons = std::max(argc > 1 ? std::atoi(argv[1]) : 100'000, 1);
  for (const int levels : {1, 2, 3}) measure_shares(levels);
  std::printf("bytes a person: %zu, and %zu of its random engine\n", sizeof(velmora::Chooser_State),
              sizeof(RandomEngine));
  measure_city(14, persons, 1);
  measure_city(45, persons, 1);
  measure_city(45, persons, 8);
}
