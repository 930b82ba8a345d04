#include <atomic>
#include <stdexcept>
#include <thread>
#include <vector>

#include "Agents.h"

namespace engine_test {
namespace {

// Residents that act in every iteration. Each time they send out a courier of another type, which has no owner, wakes
// a sleeper in the same revision and frees itself; and they replace a thing that a neighbour made, which thus is freed
// on another thread than it came from. Every call is counted, so a lost or doubled event shows.
class Town {
 public:
  explicit Town(int size) : things_(size) {
    for (int i = 0; i < size; ++i) {
      sleepers_.push_back(Make_Owned<Agent>([this] { return ++wakings, __revision_omega; }));
      residents_.push_back(schedule({0, i % 2}, [this, i] { return act(i); }));
    }
  }
  ~Town() {
    for (auto& thing : things_) delete thing.load();
  }

  std::atomic<int> acts = 0;
  std::atomic<int> deliveries = 0;
  std::atomic<int> wakings = 0;

 private:
  Revision act(int i) {
    ++acts;
    i % 3 ? send_courier<Other_Agent>(i) : send_courier<Event_Agent>(i);
    delete things_[(i + world().iteration() * 7) % things_.size()].exchange(Allocate<Agent>());
    return Revision::raw(world().iteration() + 1, world().sub_iteration());
  }

  template <class Courier>
  void send_courier(int i) {
    Courier* const courier = Allocate<Courier>([this, i] {
      ++deliveries;
      sleepers_[i]->start(now());
      return __revision_free;
    });
    courier->Hand_To_World();
    courier->start(Revision::raw(world().iteration(), world().sub_iteration() + i % 4 / 2));
  }

  std::vector<Owned<Agent>> residents_;
  std::vector<Owned<Agent>> sleepers_;
  std::vector<std::atomic<Agent*>> things_;
};

class Stress : public Engine_Test, public testing::WithParamInterface<int> {
 protected:
  void run_to_the_limit(int size, int iterations) {
    initialise(GetParam(), iterations);
    const Town town(size);
    run();
    EXPECT_EQ(town.acts, size * iterations);
    EXPECT_EQ(town.deliveries, size * iterations);
    EXPECT_EQ(town.wakings, size * iterations);
  }
};

TEST_P(Stress, ManyComponentsLoseNoEvent) { run_to_the_limit(5000, 20); }

TEST_P(Stress, EveryEndOfARunLeavesACleanStart) {
  constexpr int size = 60;
  for (int round = 0; round < 60 && !HasFailure(); ++round) {
    run_to_the_limit(size, 3);
    {
      initialise(GetParam());
      const Town town(size);
      const auto stopper = schedule({2, 0}, [] { return world().Stop_Mid_Simulation(), __revision_omega; });
      run();
      EXPECT_EQ(town.acts, 2 * size + size / 2);
    }
    {
      initialise(GetParam());
      const Town town(size);
      const auto failing = schedule({1, 1}, []() -> Revision { throw std::runtime_error("broken"); });
      EXPECT_THROW(run(), std::runtime_error);
      if (round % 2) world().Terminate_Simulation();
    }
    {
      initialise(GetParam(), 1'000'000'000);
      const Town town(size);
      std::jthread host([&] {
        while (town.acts < size) std::this_thread::yield();
        world().Stop_Mid_Simulation();
      });
      run();
    }
    initialise(GetParam());
    const Town never_turned(size);
    if (round % 3) world().Terminate_Simulation();
  }
}

INSTANTIATE_TEST_SUITE_P(Workers, Stress, testing::Values(1, 8), testing::PrintToStringParamName());

}  // namespace
}  // namespace engine_test
