#pragma once

#include <string>

// What identifies this build of the library.
struct Build_Information {
  std::string commit;
  std::string branch;
  std::string type;
  std::string time;
  std::string dependencies;
};

Build_Information build_information();

// The compiler's local date and time ("Jan  2 2024", "03:04:05") in UTC, as "20240102-030405".
// Both are also written to standard output.
std::string build_time_utc(const std::string& date, const std::string& time);
