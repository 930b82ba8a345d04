/*
 * Checks how lists, maps and quantities are written as text, and how maps are rekeyed and looked
 * up.
 */
#include "core/Text_Forms.h"

#include <gmock/gmock.h>

#include <vector>

#include "support/Log_Capture.h"

using namespace velmora;

TEST(Text_Forms, PrintsListsMapsAndQuantities) {
  // Map entries come in key order, not in the order given, and their floats have six decimals,
  // whereas quantities drop trailing zeros, as in 1.5 mins.
  for (const auto& [text, expected] : std::initializer_list<std::pair<std::string, std::string>>{
           {to_string(std::vector<int>{}, ", "), "[]"},
           {to_string(std::vector<std::string>{"", "b"}, ","), "[,b]"},
           {to_string(std::vector<std::pair<int, int>>{{1, 2}, {3, -4}}, ", "), "[(1,2), (3,-4)]"},
           {to_string(std::vector{Minutes(1.5F), Minutes(30)}, ", "), "[1.5 mins, 30 mins]"},
           {to_string(std::vector{Hours(2)}, ", "), "[2 hr]"},
           {to_string(std::map<std::string, float>{{"b", 0.5F}, {"a", 1}}), "{a:1.000000,b:0.500000}"},
           {to_string(std::map<std::string, bool>{{"x", true}}), "{x:1}"},
           {units::time::to_string(Seconds(3600)), "3600 s"},
       })
    EXPECT_EQ(text, expected);
}

TEST(Text_Forms, RekeysAndLooksUpMaps) {
  const std::map<std::string, int> by_name{{"a", 1}, {"b", 2}, {"cc", 3}};
  const auto by_length = map_keys(by_name, [](const std::string& name) { return name.size(); });
  // Both "a" and "b" have length 1; the first in key order keeps the place, so 1 leads to 1, not
  // 2.
  EXPECT_EQ(by_length, (std::map<std::size_t, int>{{1, 1}, {2, 3}}));
  EXPECT_FATAL(getOrThrow(by_length, 5, "no such length"), "no such length");
}
