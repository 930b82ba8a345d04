// A host program: loads a scenario, asks for routes and prints them.
#include <quendar.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <numeric>
#include <regex>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "Link_Names.h"
#include "Quiet_Log.h"

namespace {

constexpr const char* usage = R"(Usage: host SCENARIO [QUESTION...]
SCENARIO is a scenario file, or a folder that holds "scenario.json". A question is KIND FROM TO [HH:MM]:
  link FROM TO        by car between two link codes
  location FROM TO    by car between two locations
  MODE FROM TO        between two locations by car, taxi, truck, walk, bike, bus, rail, park-and-ride, kiss-and-ride,
                      shared-bike, shared-bike-and-transit, or a mode's number
HH:MM is the departure by the clock, 08:00 unless it is given. If the scenario starts later, it is on the next day.
)";

// A kind that isn't listed here is read as a mode's number.
const std::map<std::string_view, int> modes = {
    {"car", QUENDAR_SOV},
    {"taxi", QUENDAR_TAXI},
    {"truck", QUENDAR_HD_TRUCK},
    {"walk", QUENDAR_WALK},
    {"bike", QUENDAR_BIKE},
    {"bus", QUENDAR_BUS},
    {"rail", QUENDAR_RAIL},
    {"park-and-ride", QUENDAR_PARK_AND_RIDE},
    {"kiss-and-ride", QUENDAR_KISS_AND_RIDE},
    {"shared-bike", QUENDAR_MICROM},
    {"shared-bike-and-transit", QUENDAR_MICROM_AND_TRANSIT},
};

// The defaults make a question about a mode at 08:00. "link" and "location" replace the function
// and keep the car as their mode. One pointer type serves, as the three functions have the same
// signature.
struct Question {
  std::string kind;
  decltype(&compute_route) function = compute_multimodal_route;
  int mode = QUENDAR_SOV;
  int from = 0;
  int to = 0;
  int departure = 8 * 3600;
};

// Both lists have the same length, and a position means the same link in both.
struct Route {
  std::vector<std::uint32_t> links;
  std::vector<float> times;  // spent on each link
};

// Takes the whole word or throws: "12a" leaves a rest, an empty word has no digits, and too large
// a number is out of range. `meaning` completes the message, and main() shows it with the usage.
int number(std::string_view word, const char* meaning) {
  int value = 0;
  const auto [end, error] = std::from_chars(word.begin(), word.end(), value);
  if (error != std::errc() || end != word.end()) {
    throw std::invalid_argument("\"" + std::string(word) + "\" is not " + meaning + ".");
  }
  return value;
}

int seconds_of_day(std::string_view time) {
  const std::size_t colon = time.find(':');
  const int hours = number(time.substr(0, colon), "an hour");
  const int minutes = number(time.substr(colon + 1), "a minute");
  // Hours may go past 24 for times after midnight: "25:30" gives 91,800 seconds. Seconds, as in
  // "08:30:15", are refused, since number() wants "30:15" to be a single number.
  if (hours < 0 || hours > 99 || minutes < 0 || minutes > 59) {
    throw std::invalid_argument("\"" + std::string(time) + "\" is not a time.");
  }
  return 3600 * hours + 60 * minutes;
}

// The scenario's "starting_time_hh_mm", from which the library counts.
int start_of(const std::filesystem::path& scenario_file) {
  // Searches the text for the key instead of parsing the JSON, and takes the first match. Without
  // the key, or without a readable file, the start is midnight.
  std::ifstream file(scenario_file);
  const std::string text(std::istreambuf_iterator<char>(file), {});
  const std::regex key(R"re("starting_time_hh_mm"\s*:\s*"([0-9:]+)")re");
  std::smatch match;
  return std::regex_search(text, match, key) ? seconds_of_day(match.str(1)) : 0;
}

// The first time after the start at which clocks show it.
int seconds_after(int start, int clock) {
  constexpr int day = 24 * 3600;
  // From a start at 22:00 to a clock time of 08:00 the difference is -14 hours, and adding a day
  // gives 10. The remainder comes first because a start may lie more than a day later: from 50:00
  // it is 6 hours to the next 08:00. In C++ it keeps the minus sign, hence the added day and the
  // second remainder.
  return clock >= start ? clock - start : ((clock - start) % day + day) % day;
}

std::vector<Question> read_questions(std::span<const std::string_view> words) {
  std::vector<Question> questions;
  while (!words.empty()) {
    if (words.size() < 3) throw std::invalid_argument("A question needs a kind, an origin and a destination.");
    // The reference holds until the next question is added, which may move the vector's contents.
    Question& question = questions.emplace_back(Question{.kind = std::string(words[0])});
    if (question.kind == "link") {
      question.function = compute_route;
    } else if (question.kind == "location") {
      question.function = compute_location_route;
    } else {
      question.mode = modes.contains(words[0]) ? modes.at(words[0]) : number(words[0], "a kind of question");
    }
    question.from = number(words[1], "an id");
    question.to = number(words[2], "an id");
    // The time is optional, and its colon tells it from the next question's kind. "walk 3 9 08:15
    // bus 3 9" is two questions, of four words and of three.
    const bool has_time = words.size() > 3 && words[3].find(':') != std::string_view::npos;
    if (has_time) question.departure = seconds_of_day(words[3]);
    words = words.subspan(has_time ? 4 : 3);
  }
  return questions;
}

Route ask(const Question& question, int start) {
  Route route;
  float cost = 0;
  // Tells the function how much room there is, and comes back as the length of the route. If that
  // is 1,500, the loop makes room for as many and asks again. The lists are empty at first, so it
  // is asked at least once.
  std::uint32_t count = 1000;
  while (count > route.links.size()) {  // A route that doesn't fit tells how much room it needs.
    route.links.resize(count);
    route.times.resize(count);
    question.function(question.from, question.to, seconds_after(start, question.departure), question.mode, true, &cost,
                      &count, route.links.data(), route.times.data());
  }
  route.links.resize(count);
  route.times.resize(count);
  if (question.function != compute_multimodal_route) {  // The other two count times from the departure.
    // Times of 10, 25 and 45 since the departure become 10, 15 and 20 on the links.
    std::adjacent_difference(route.times.begin(), route.times.end(), route.times.begin());
  }
  return route;
}

// Leaves the line open, so that the caller can add the links or end it. Hours aren't wrapped at
// midnight: 90,061 seconds show as 25:01:01.
void print_step(float clock, const std::string& what, float duration) {
  const long at = std::lround(clock);
  std::printf("  %02ld:%02ld:%02ld  %-18s %5.0f s", at / 3600, at / 60 % 60, at % 60, what.c_str(), duration);
}

void print_links(std::span<const std::uint32_t> links) {
  constexpr std::size_t shown = 6;
  std::printf("   over");
  for (const std::uint32_t link : links.first(std::min(links.size(), shown))) std::printf(" %u", link);
  // The last link is printed in any case. With 7 links nothing is left out, and with 10 the first
  // six are followed by "3 more" and the last.
  if (links.size() > shown + 1) std::printf(" ... (%zu more)", links.size() - shown - 1);
  if (links.size() > shown) std::printf(" %u", links.back());
  std::printf("\n");
}

// One line for each stretch that is travelled in one way or vehicle, and one for each wait.
void print_legs(const Route& route, float clock, const Link_Names& names) {
  bool has_ridden = false;
  for (std::size_t first = 0, end = 0; first < route.links.size(); first = end) {
    const std::string way = names.way_of_travel(route.links[first]);
    float duration = 0;
    // Takes at least one link, so that the outer loop moves on. The stretch is `first` up to, but
    // without, `end`.
    do duration += route.times[end++];
    while (end < route.links.size() && names.goes_on(route.links[end - 1], route.links[end]));

    // For a link with a running time, the time spent on it includes the wait before it. If it took
    // 400 seconds and the ride itself 100, the wait is 300. That gets a line of its own and is
    // taken off the stretch, so that the lines still add up to the whole trip.
    if (const auto running = names.running_time(route.links[first], clock + route.times[first])) {
      // Rounding or a ride that takes longer than the link's time must not give a negative wait.
      const float wait = std::max(0.0F, route.times[first] - *running);
      print_step(clock, has_ridden ? "transfer: wait" : "wait", wait);
      std::printf("\n");
      has_ridden = true;
      clock += wait;
      duration -= wait;
    }
    print_step(clock, way, duration);
    print_links(std::span(route.links).subspan(first, end - first));
    clock += duration;
  }
}

void answer(const Question& question, int start, const Link_Names& names) {
  const Route route = ask(question, start);
  std::printf("\n%s %d -> %d at %02d:%02d: ", question.kind.c_str(), question.from, question.to,
              question.departure / 3600, question.departure / 60 % 60);
  if (route.links.empty()) {
    std::printf("no route\n");
    return;
  }
  // The whole trip, which the legs add up to. The library's cost is less: it leaves out the last link.
  std::printf("%.0f s, %zu links\n", std::reduce(route.times.begin(), route.times.end()), route.links.size());
  // The legs are shown by the clock, whereas ask() has turned the departure into seconds from the
  // scenario's start.
  print_legs(route, static_cast<float>(question.departure), names);
}

}  // namespace

int main(int count, char** arguments) try {
  const std::vector<std::string_view> words(arguments + 1, arguments + count);
  // Asking for help is a success and goes to the standard output. A call without arguments is an
  // error with code 2.
  if (words.empty() || words[0] == "--help") {
    std::fputs(usage, words.empty() ? stderr : stdout);
    return words.empty() ? 2 : 0;
  }
  // Read before the scenario is loaded, so that a mistyped question is reported at once.
  const std::vector<Question> questions = read_questions(std::span(words).subspan(1));
  // An absolute path also gives parent_path() below a folder when the scenario is named by its
  // file name alone.
  std::filesystem::path scenario = std::filesystem::absolute(words[0]);
  if (std::filesystem::is_directory(scenario)) scenario /= "scenario.json";

  Quiet_Log log;
  const bool loaded = load(0, nullptr, scenario.lexically_normal().c_str());
  log.print_news();
  if (!loaded) {
    std::fprintf(stderr, "host: %s could not be loaded; the whole story is in log/quendar.log.\n", scenario.c_str());
    return 1;
  }
  if (questions.empty()) std::printf("\nThe scenario loads. See --help for the questions that it can be asked.\n");
  const int start = start_of(scenario);
  const Link_Names names(scenario.parent_path());
  for (const Question& question : questions) {
    answer(question, start, names);
    log.print_news();
  }
} catch (const std::invalid_argument& error) {
  // Has to stand before the handler for std::exception, which would catch this error too. Bad
  // arguments give the usage and code 2, other failures code 1.
  std::fprintf(stderr, "host: %s\n\n%s", error.what(), usage);
  return 2;
} catch (const std::exception& error) {
  std::fprintf(stderr, "host: %s\n", error.what());
  return 1;
}
