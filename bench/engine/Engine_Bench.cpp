// What the engine takes for a callback, among very many objects: when all are due in every iteration, when one in a
// hundred is, and when each is due once a day.
//   bench_engine [OBJECTS]
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <random>
#include <thread>
#include <vector>

#include "Measure.h"
#include "core/Allocation.h"
#include "core/World.h"

using namespace velmora;

namespace {

struct Agent final : Component<Agent, Execution_Object> {
  static void act(Agent* agent, Event_Response& response) {
    ++agent->calls;
    response.next_revision = Revision::raw(World::Instance().iteration() + agent->period, 0);
  }

  std::uint32_t period = 1;
  std::uint32_t calls = 0;
};

using Agents = std::vector<Owned<Agent>>;

void initialise(int workers, int iterations) {
  World::Instance().Initialize_Simulation({workers, 0, iterations, 20, 100, 1000, 10, 5, 0});
}

// Neighbours are due in different iterations, which is the worst case: every block has something to do every time.
double engine_ns(const Agents& agents, int workers, int period, int iterations) {
  initialise(workers, iterations);
  for (std::size_t i = 0; i < agents.size(); ++i) {
    agents[i]->period = period;
    agents[i]->calls = 0;
    agents[i]->Load_Event(&Agent::act, static_cast<int>(i % period), 0);
  }
  const double seconds = bench::seconds_of([] { World::Instance().Start_Turning({}); });
  double calls = 0;
  for (const auto& agent : agents) calls += agent->calls;
  return seconds * 1e9 / calls;
}

// The same callbacks in a loop that knows which objects are due.
double bare_ns(const Agents& agents, int period, int iterations) {
  void (*volatile callback)(Agent*, Event_Response&) = &Agent::act;
  Event_Response response;
  double calls = 0;
  const double seconds = bench::seconds_of([&] {
    for (int iteration = 0; iteration < iterations; ++iteration)
      for (std::size_t i = iteration % period; i < agents.size(); i += period, ++calls)
        callback(agents[i].get(), response);
  });
  return seconds * 1e9 / calls;
}

// What each iteration would take on top if the engine had to look into every object to see whether it is due.
double walk_seconds(const Agents& agents) {
  return bench::best_seconds_of(2, [&] {
    for (const auto& agent : agents) ++agent->calls;
  });
}

// Agents that are due as rarely as persons: each at some second of the day, at one of four sub-iterations.
void print_sparse_day(const Agents& agents, int workers) {
  constexpr int day = 86'400;
  initialise(workers, day);
  std::mt19937 random(1);
  for (const auto& agent : agents) {
    agent->period = day;
    agent->Load_Event(&Agent::act, static_cast<int>(random() % day), static_cast<int>(random() % 4));
  }
  const std::clock_t start = std::clock();
  const double seconds = bench::seconds_of([] { World::Instance().Start_Turning({}); });
  const double cores = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / seconds;
  std::printf("once a day, %d worker(s) %6.1f, on %.2f cores\n", workers, seconds * 1e9 / agents.size(), cores);
}

// The engine can't know that these callbacks are slow, and should run them side by side all the same.
double milliseconds_of_sixteen_slow_callbacks() {
  initialise(8, 1);
  Agent::component_manager->objects_per_block = 1;
  Agents agents(16);
  for (auto& agent : agents) {
    agent = Make_Owned<Agent>();
    agent->Load_Event<Agent>([](Agent*, Event_Response&) { std::this_thread::sleep_for(std::chrono::milliseconds(5)); },
                             0, 0);
  }
  return 1e3 * bench::seconds_of([] { World::Instance().Start_Turning({}); });
}

}  // namespace

int main(int argc, char** argv) {
  const std::size_t count = argc > 1 ? std::strtoul(argv[1], nullptr, 10) : 10'000'000;
  Register_Components<Execution_Component_Manager<Agent>>();
  initialise(0, 1);

  Agents agents(count);
  const double allocation = bench::seconds_of([&] {
    for (auto& agent : agents) agent = Make_Owned<Agent>();
  });
  std::printf("%zu objects, %.0f MB; ns an object or callback\n", count, bench::peak_megabytes());
  std::printf("allocation            %6.1f\n", allocation * 1e9 / count);

  const struct {
    const char* name;
    int period;
    int iterations;
  } cases[] = {{"all due", 1, 5}, {"1 in 100 due", 100, 100}};
  for (const auto& [name, period, iterations] : cases) {
    const double bare = bare_ns(agents, period, iterations);
    const double one = engine_ns(agents, 1, period, iterations);
    const double eight = engine_ns(agents, 8, period, iterations);
    std::printf("%-12s 1 worker %6.1f   8 workers %6.1f   bare callbacks %6.1f\n", name, one, eight, bare);
  }
  for (const int workers : {1, 8}) print_sparse_day(agents, workers);
  std::printf("a walk over all, for each callback at 1 in 100 %6.1f\n", walk_seconds(agents) * 1e9 / count * 100);
  std::printf("release               %6.1f\n", bench::seconds_of([&] { agents.clear(); }) * 1e9 / count);
  std::printf("16 callbacks of 5 ms on 8 workers: %.1f ms\n", milliseconds_of_sixteen_slow_callbacks());
}
