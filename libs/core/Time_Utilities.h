#pragma once

#include <string>
#include <utility>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/Units.h"

namespace velmora {

// "hh:mm:ss" or "hh:mm:ss.mmm", truncated; hours go on beyond 24.
std::string convert_seconds_to_hhmmss(double seconds, bool with_milliseconds = false);

inline std::string convert_seconds_to_hhmmss(Seconds time, bool with_milliseconds = false) {
  return convert_seconds_to_hhmmss(static_cast<double>(time.value()), with_milliseconds);
}

// The seconds of "8:30", "08:30" or "25:00". Throws std::invalid_argument for a field without digits, and
// std::out_of_range for a missing field, minutes from 60 on, or a time that doesn't fit an int.
float convert_hhmm_to_seconds(std::string text);

// The same for "hh:mm:ss".
float convert_hhmmss_to_seconds(std::string text);

// A value that varies with the time of day. Periods may overlap or leave gaps.
template <class T>
class by_time {
 public:
  struct Entry {
    Seconds start;
    Seconds end;
    T value;
  };

  // Adds the value for start <= time < end. Where periods overlap, the one added first holds.
  void add(Seconds start, Seconds end, T value) { entries_.push_back({start, end, std::move(value)}); }

  // The value in force at that time; fatal outside every period.
  T get_value(Seconds time) const {
    // The quantities' own comparisons allow a tolerance, which would blur the ends of a period.
    for (const Entry& entry : entries_)
      if (entry.start.value() <= time.value() && time.value() < entry.end.value()) return entry.value;
    THROW_FATAL_ERROR("Given time is outside range: " << static_cast<double>(time.value()) << " s");
  }

  const std::vector<Entry>& entries() const { return entries_; }

 private:
  std::vector<Entry> entries_;
};

}  // namespace velmora
