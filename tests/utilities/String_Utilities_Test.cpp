/*
 * Checks how strings are split and cut, including positions outside the text.
 */
#include "core/String_Utilities.h"

#include <gmock/gmock.h>

namespace velmora {
namespace {

using testing::ElementsAre;

TEST(Strings, SplitAtRunsOfSeparators) {
  std::vector<std::string> fields;
  string_split(fields, " a,,b\tc \r");
  EXPECT_THAT(fields, ElementsAre("a", "b", "c"));
  // A null character ends the text, even within the given length.
  string_split(fields, std::string_view("a\0 b", 4));
  EXPECT_THAT(fields, ElementsAre("a"));
  string_split(fields, "x y z", 2);
  EXPECT_THAT(fields, ElementsAre("x", "y"));
  // A count fixes the number of fields: surplus ones are dropped, missing ones are empty.
  string_split(fields, "x", 2);
  EXPECT_THAT(fields, ElementsAre("x", ""));
}

TEST(Strings, AreCutByPosition) {
  EXPECT_EQ(left("abc", 5), "abc");
  EXPECT_EQ(left("abc", -1), "abc");
  EXPECT_EQ(right("abc", 1), "bc");
  EXPECT_EQ(substring("abcdef", 2, 3), "cde");
  EXPECT_THROW(right("abc", 4), std::out_of_range);
  EXPECT_THROW(substring("abc", -1, 1), std::out_of_range);
}

}  // namespace
}  // namespace velmora
