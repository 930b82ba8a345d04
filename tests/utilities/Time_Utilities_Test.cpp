/*
 * Checks clock texts written from seconds and read back, and a table of values by period.
 * Malformed texts throw standard exceptions; a time outside all periods is a fatal error.
 */
#include "core/Time_Utilities.h"

#include <gmock/gmock.h>

#include "support/Log_Capture.h"

namespace velmora {
namespace {

TEST(ClockTexts, AreWritten) {
  struct Case {
    const char* why;
    double seconds;
    bool milliseconds;
    const char* text;
  };
  for (const auto& [why, seconds, milliseconds, text] : std::initializer_list<Case>{
           {"midnight", 0, false, "00:00:00"},
           {"with milliseconds", 3723.5, true, "01:02:03.500"},
           {"truncated, not rounded", 59.9999, true, "00:00:59.999"},
           {"hours don't wrap", 360000, false, "100:00:00"},
           {"negative", -1, true, "-1:-1:-1.000"},
           {"no negative zeros", -3600, false, "-1:00:00"},
       })
    EXPECT_EQ(convert_seconds_to_hhmmss(seconds, milliseconds), text) << why;
  EXPECT_EQ(convert_seconds_to_hhmmss(Minutes(90)), "01:30:00");
}

TEST(ClockTexts, AreRead) {
  // Hours and minutes count and seconds are ignored: 8 * 3600 + 30 * 60 = 30600, with or without
  // the 59.
  for (const auto& [text, seconds] : std::initializer_list<std::pair<const char*, float>>{
           {"08:30", 30600}, {"8:30", 30600}, {"08.30", 30600}, {"08:30:59", 30600}, {"100:00", 360000}})
    EXPECT_EQ(convert_hhmm_to_seconds(text), seconds) << text;
  EXPECT_EQ(convert_hhmmss_to_seconds("01:02:03"), 3723);
  EXPECT_EQ(convert_hhmmss_to_seconds("1:2:3"), 3723);
}

// A field that is empty or no number is an invalid argument; a missing field or too many minutes
// are out of range.
TEST(ClockTexts, AreRefusedIfMalformed) {
  EXPECT_THROW(convert_hhmm_to_seconds("noon"), std::invalid_argument);
  EXPECT_THROW(convert_hhmm_to_seconds("08:"), std::invalid_argument);
  EXPECT_THROW(convert_hhmm_to_seconds("8"), std::out_of_range);
  EXPECT_THROW(convert_hhmm_to_seconds("00:2000000000"), std::out_of_range);
  EXPECT_THROW(convert_hhmm_to_seconds("06:75"), std::out_of_range);
  EXPECT_THROW(convert_hhmmss_to_seconds("08:30"), std::out_of_range);
}

// Periods may overlap, and the one added first wins: 0 s lies in the first and the third and gives
// 1. A period excludes its end, so 3600 s belongs to the second and 7200 s to none.
TEST(ByTime, GivesTheFirstPeriodThatHoldsTheTime) {
  by_time<int> price;
  price.add(Hours(0), Hours(1), 1);
  price.add(Hours(1), Hours(2), 2);
  price.add(Hours(0), Hours(2), 3);
  EXPECT_EQ(price.get_value(Seconds(0)), 1);
  EXPECT_EQ(price.get_value(Seconds(3600)), 2);
  EXPECT_FATAL(price.get_value(Seconds(7200)), "Given time is outside range: 7200 s");
}

}  // namespace
}  // namespace velmora
