/*
 * Checks how memory slots and blocks are handed out, reused and given back. The tests that use the
 * fixture start a world, make objects with Make_Owned or Allocate, free them directly, from a
 * callback or through the world, and compare addresses, block counts or the number of living
 * objects. The fixture's destructor then terminates the world and expects no object and no block
 * of the three scripted types to be left, so a leak fails these tests even where they expect
 * nothing themselves.
 */
#include <algorithm>
#include <random>
#include <stdexcept>
#include <thread>
#include <vector>

#include "Agents.h"
#include "core/engine/Event_Block.h"
#include "core/engine/Execution_Block.h"

namespace engine_test {
namespace {

using Allocation = Engine_Test;

std::vector<Owned<Agent>> make_agents(std::size_t count) {
  std::vector<Owned<Agent>> agents(count);
  for (auto& agent : agents) agent = Make_Owned<Agent>();
  return agents;
}

TEST(Blocks, AreSizedInPagesOrPowersOfTwo) {
  ASSERT_EQ(Execution_Block::_data_offset, 128u);
  ASSERT_EQ(Event_Block::_data_offset, 192u);
  const struct {
    const char* why;
    std::size_t object_size;
    std::uint32_t objects;
    std::size_t bytes;
    std::uint32_t capacity;
  } cases[] = {
      {"a single object", 48, 1, 192, 1},
      {"rounding leaves room", 48, 3, 512, 6},
      {"an object of a whole line takes two", 64, 10, 2048, 15},
      {"exactly half a page", 48, 30, 2048, 30},
      {"exactly a page takes two", 48, 62, 8192, 126},
      {"many pages", 400, 100, 45056, 100},
      {"a single large object", 3350, 1, 4096, 1},
  };
  for (const auto& [why, object_size, objects, bytes, capacity] : cases) {
    // Ten objects of 64 bytes, each padded to 128, need 128 + 10 * 128 = 1408 bytes. That is
    // rounded up to 2048, where (2048 - 128) / 128 leaves room for 15.
    const Block_Layout layout(128, padded_size(object_size), objects);
    EXPECT_EQ(layout.bytes, bytes) << why;
    EXPECT_EQ(layout.capacity, capacity) << why;
  }
}

TEST_F(Allocation, TakesTheLowestFreeSlot) {
  initialise(0);
  auto agents = make_agents(10);
  const auto addresses = [&] {
    std::vector<const void*> result;
    for (const auto& agent : agents) result.push_back(agent.get());
    return result;
  };
  const auto first = addresses();
  // Freeing in a shuffled order shows that reuse goes by the position of a slot and not by which
  // one was freed last.
  std::ranges::shuffle(agents, std::mt19937(1));
  agents.clear();
  agents = make_agents(10);
  EXPECT_EQ(addresses(), first);
  EXPECT_EQ(agents[0]->_component_id, Agent::component_id);
  EXPECT_EQ(agents[0]->next_revision(), __revision_omega);
}

TEST_F(Allocation, ReleasesEmptyBlocksOnlyAboveTheMaximumAndDownToTheBuffer) {
  for (const bool running : {false, true}) {
    // The fixture's settings have max_free_blocks 10 and num_free_blocks_buffer 5. With one object
    // per block, 10 emptied blocks all stay, while an 11th brings the number down to 5.
    for (const auto& [emptied, left] : {std::pair{10u, 10u}, {11u, 5u}}) {
      initialise(1);
      Agent::component_manager->objects_per_block = 1;
      auto agents = make_agents(emptied);
      const auto reaper = schedule<Other_Agent>({1, 0}, [&] { return agents.clear(), __revision_omega; });
      running ? run() : agents.clear();
      EXPECT_EQ(Agent::component_manager->block_count(), left) << running;
    }
  }
}

TEST_F(Allocation, ObjectsOutliveTheWorldButTheirEventsDoNot) {
  initialise(2);
  int calls = 0;
  auto agent = schedule({3, 0}, [&] { return ++calls, __revision_omega; });
  // Starting a new world drops the event at (3,0), but the agent keeps its slot and its callback.
  initialise(1);
  run();
  EXPECT_EQ(calls, 0);

  initialise(3);
  // No callback is passed here: the one loaded by schedule is used again.
  agent->privReschedule({3, 0});
  run();
  EXPECT_EQ(calls, 1);

  world().Terminate_Simulation();
  EXPECT_EQ(Agent::component_manager->block_count(), 1u);
  agent.reset();
  EXPECT_EQ(Agent::component_manager->block_count(), 0u);
}

TEST_F(Allocation, ObjectsMadeInBulkStayValidWhileTheirNeighboursGo) {
  initialise(0);
  auto agents = make_agents(60'000);
  // Keeps the indexes 0, 5000 and so on up to 55000, which makes the 12 calls expected below.
  for (std::size_t i = 0; i < agents.size(); ++i)
    if (i % 5000 != 0) agents[i].reset();
  std::erase(agents, nullptr);
  initialise(2);
  std::atomic<std::size_t> calls = 0;
  for (const auto& agent : agents) {
    agent->script = [&] { return ++calls, __revision_omega; };
    agent->start({1, 0});
  }
  run();
  EXPECT_EQ(calls, 12u);
}

TEST_F(Allocation, TheWorldFreesWhatWasHandedToItWithAllThatThisOwns) {
  initialise(1);
  // A std::function must be copyable, so the script holds its part through a shared_ptr.
  std::shared_ptr<Agent> part = Make_Owned<Agent>();
  Allocate<Agent>([part = std::move(part)] { return __revision_free; })->Hand_To_World();
  EXPECT_EQ(Agent::alive, 2);
  initialise(1);
  EXPECT_EQ(Agent::alive, 0);
}

struct Failing final : Component<Failing, Execution_Object> {
  Failing() {
    // The event is loaded before the throw, so giving the slot back has to remove the event too.
    Load_Event<Failing>([](Failing*, Event_Response&) { ADD_FAILURE() << "never constructed, yet run"; }, 0, 0);
    throw std::runtime_error("no fuel");
  }
};

TEST_F(Allocation, AFailingConstructorGivesItsSlotBack) {
  EXPECT_FATAL(Allocate<Failing>(), "Failing isn't registered");
  register_once<Failing>();
  initialise(1);
  EXPECT_FATAL(Allocate<Failing>(), "no fuel");
  run();
  world().Terminate_Simulation();
  EXPECT_EQ(Failing::component_manager->block_count(), 0u);
}

TEST_F(Allocation, ThreadsThatTheWorldDoesNotKnowMayAllocateAtOnce) {
  initialise(0);
  // The threads are joined when this vector is destroyed, which comes before the fixture counts
  // what is left.
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([] {
      for (int round = 0; round < 20; ++round) make_agents(500);
    });
}

struct Plain final : Component<Plain, Data_Object> {
  int number;
};

TEST_F(Allocation, DataObjectsAreValueInitialisedAndNeedNoManager) {
  Plain* const plain = Allocate<Plain>();
  EXPECT_EQ(plain->number, 0);
  EXPECT_EQ(plain->_component_id, 0u);
  Free(plain);
  EXPECT_FATAL(Free<Plain>(nullptr), "wE SHOULD NOT FREE ALREADY FREED MEMORY!");
}

}  // namespace
}  // namespace engine_test
