/*
 * Gathers what identifies this build from macros and the compiler's clock, turning the compile
 * time from local time into UTC text.
 */
#include "omx-cpp/Build_Information.h"

#include <cstdio>
#include <ctime>
#include <string_view>

#include "core/Logging.h"

namespace {

// All fields are zero if the texts can't be read.
std::tm parse_compiler_time(const std::string& date, const std::string& time) {
  constexpr std::string_view months = "JanFebMarAprMayJunJulAugSepOctNovDec";
  std::tm parsed{};
  char month[4] = {};
  if (std::sscanf(date.c_str(), "%3s %9d %9d", month, &parsed.tm_mday, &parsed.tm_year) != 3 ||
      std::sscanf(time.c_str(), "%9d:%9d:%9d", &parsed.tm_hour, &parsed.tm_min, &parsed.tm_sec) != 3 ||
      months.find(month) == months.npos)
    return {};
  // Each name takes three letters, so "Mar", found at 6, gives month 2, counted from 0 as std::tm
  // wants it.
  parsed.tm_mon = static_cast<int>(months.find(month) / 3);
  parsed.tm_year -= 1900;
  return parsed;
}

}  // namespace

Build_Information build_information() {
  // The date and time are those at which this source was compiled, not those of linking.
  return {QUENDAR_COMMIT, QUENDAR_BRANCH, QUENDAR_BUILD_TYPE, build_time_utc(__DATE__, __TIME__), QUENDAR_DEPS_HASH};
}

std::string build_time_utc(const std::string& date, const std::string& time) {
  velmora::Log::print("Date: " + date + ", Time: " + time + '\n');
  std::tm local = parse_compiler_time(date, time);
  const std::time_t moment = std::mktime(&local);
  std::tm utc{};
  gmtime_r(&moment, &utc);
  char text[32];
  // strftime returns the number of characters written, which becomes the string's length.
  return std::string(text, std::strftime(text, sizeof text, "%Y%m%d-%H%M%S", &utc));
}
