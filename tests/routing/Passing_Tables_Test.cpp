/*
 * Checks that the store admits four tables, counting those still being made, and then gives up the
 * least recently used one for a newcomer.
 */
#include "routing/road/Passing_Tables.h"

#include <gtest/gtest.h>

namespace velmora {
namespace {

Passing_Tables::Key key_of(int price) { return {{}, static_cast<float>(price)}; }

TEST(Passing_Tables, AreFourHoweverManyThreadsMakeThem) {
  Passing_Tables tables;
  const auto earn = [&](int price) { return tables.is_earned_by(key_of(price), Landmark_Table::landmarks, 1); };
  for (int price = 0; price < 4; ++price) EXPECT_TRUE(earn(price));
  EXPECT_FALSE(earn(4)) << "four are being made";

  // Nobody looks into it.
  const Passing_Tables::Table table(std::make_shared<int>(), reinterpret_cast<const Landmark_Table*>(&tables));
  for (int price = 0; price < 4; ++price) tables.add(key_of(price), table);
  EXPECT_TRUE(earn(4)) << "in place of the one that was used least lately";
  // The local one and the three left in the store: the table of price 0 went as soon as price 4
  // was admitted.
  EXPECT_EQ(table.use_count(), 4);
  EXPECT_FALSE(tables.find(key_of(0)));
  EXPECT_TRUE(tables.find(key_of(1)));
}

}  // namespace
}  // namespace velmora
