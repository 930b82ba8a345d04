/*
 * Checks that Id_Map handles extreme keys and refuses duplicates, and that Object_Store aligns its
 * objects and destroys them in reverse order of creation.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

#include "traffic_simulator/Id_Map.h"
#include "traffic_simulator/Object_Store.h"

namespace {

TEST(Id_Map, TakesEveryId) {
  // 1 and 1 + 2^32 agree in their low 32 bits, so a map that shortened its keys would confuse
  // them.
  constexpr std::int64_t ids[] = {0, -1, -2, 1, 1 + (1LL << 32), std::numeric_limits<std::int64_t>::min()};
  velmora::Id_Map<const std::int64_t> map;
  for (const std::int64_t& id : ids) {
    EXPECT_EQ(map.find(id), nullptr) << id;
    EXPECT_TRUE(map.insert(id, &id)) << id;
    EXPECT_FALSE(map.insert(id, ids)) << id;
  }
  // Finding the first pointers again shows that neither the refused inserts nor later ids
  // disturbed them.
  for (const std::int64_t& id : ids) EXPECT_EQ(map.find(id), &id);
  EXPECT_EQ(map.size(), std::size(ids));
}

struct alignas(32) Witness {
  ~Witness() { released.push_back(number); }
  std::vector<int>& released;
  int number;
};

TEST(Object_Store, ReleasesEachObjectOnceAndTheLatestFirst) {
  // Declared outside the block because the destructors write to it when the store ends.
  std::vector<int> released, expected;
  {
    velmora::Object_Store store;
    for (int number = 0; number < 10000; ++number) {
      EXPECT_EQ(reinterpret_cast<std::uintptr_t>(store.make<Witness>(released, number)) % 32, 0u);
      expected.push_back(9999 - number);
      // Large arrays in between, up to 9009000 bytes, are filled so that any overlap with a
      // Witness would spoil its number or reference.
      if (number % 3000 == 0) std::ranges::fill(store.make_array<char>(number * 1001), 'x');
    }
  }
  EXPECT_EQ(released, expected);
}

}  // namespace
