#include "core/Time_Utilities.h"

#include <cmath>
#include <cstdlib>
#include <iomanip>
#include <limits>
#include <sstream>
#include <stdexcept>

namespace velmora {
namespace {

// Takes the leading number and its separator off `text`. A field ends at a colon; in a text without one it is two
// characters wide and any one character separates, as in "08.30".
long long take_field(std::string& text) {
  const std::size_t colon = text.find(':');
  const std::size_t width = colon == std::string::npos ? 2 : colon;
  const int value = std::stoi(text.substr(0, width));
  text = text.substr(width + 1);
  return value;
}

long long below_sixty(long long value) {
  if (value >= 60) throw std::out_of_range("minutes and seconds end at 59");
  return value;
}

float total_seconds(long long hours, long long minutes, long long seconds) {
  const long long total = hours * 3600 + minutes * 60 + seconds;
  if (std::llabs(total) > std::numeric_limits<int>::max()) throw std::out_of_range("the time is too large");
  return static_cast<float>(total);
}

}  // namespace

std::string convert_seconds_to_hhmmss(double seconds, bool with_milliseconds) {
  const double in_hour = std::fmod(seconds, 3600);
  const double in_minute = std::fmod(in_hour, 60);
  std::ostringstream text;
  text << std::fixed << std::setprecision(0) << std::setfill('0');
  // Adding zero turns a negative zero into a plain one.
  const auto field = [&](int width, double value) { text << std::setw(width) << std::floor(value) + 0.0; };
  field(2, seconds / 3600);
  text << ':';
  field(2, in_hour / 60);
  text << ':';
  field(2, in_minute);
  if (with_milliseconds) {
    text << '.';
    field(3, (in_minute - std::floor(in_minute)) * 1000);
  }
  return text.str();
}

float convert_hhmm_to_seconds(std::string text) {
  const long long hours = take_field(text);
  return total_seconds(hours, below_sixty(std::stoi(text)), 0);
}

float convert_hhmmss_to_seconds(std::string text) {
  const long long hours = take_field(text);
  const long long minutes = below_sixty(take_field(text));
  return total_seconds(hours, minutes, below_sixty(std::stoi(text)));
}

}  // namespace velmora
