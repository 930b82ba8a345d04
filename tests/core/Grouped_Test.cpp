/*
 * Checks that Grouped keeps its groups in order, including empty ones, whether they are filled one
 * by one or sorted from a list.
 */
#include "core/Grouped.h"

#include <gmock/gmock.h>

#include <vector>

namespace {

using testing::ElementsAre;
using velmora::Grouped;

std::vector<std::vector<int>> groups_of(const Grouped<int>& grouped) {
  std::vector<std::vector<int>> groups;
  for (std::uint32_t i = 0; i < grouped.size(); ++i)
    groups.emplace_back(grouped.group(i).begin(), grouped.group(i).end());
  return groups;
}

TEST(Grouped, KeepsGroupsInTheOrderOfAdding) {
  Grouped<int> grouped;
  grouped.add(std::vector{1, 2});
  grouped.add();
  grouped.add();
  // Goes into the group added last, so the second one stays empty.
  grouped.append(3);
  EXPECT_THAT(groups_of(grouped), ElementsAre(ElementsAre(1, 2), ElementsAre(), ElementsAre(3)));
}

TEST(Grouped, SortsItemsIntoGroupsStably) {
  // The tens choose the group and the units are what is stored: 25 puts a 5 into group 2. Items of
  // one group keep their order, hence 3 before 1.
  const auto grouped = Grouped<int>::sorted_from(
      4, std::vector{25, 3, 21, 1}, [](int item) { return item / 10; }, [](int item) { return item % 10; });
  EXPECT_THAT(groups_of(grouped), ElementsAre(ElementsAre(3, 1), ElementsAre(), ElementsAre(5, 1), ElementsAre()));
}

}  // namespace
