/*
 * Turns the command line into Options by way of one table. A word with a dash is looked up there
 * and takes the next word as its number; another word names the scenario. The help text is made
 * from the same table, so a new numeric option needs a field in Options and one row.
 */
#include "Options.h"

#include <algorithm>
#include <charconv>
#include <thread>

namespace day {
namespace {

struct Number_Option {
  std::string name;
  int Options::*value;
  int least;
  int most;
  std::string meaning;
};

const Number_Option number_options[] = {
    {"--workers", &Options::workers, 1, 1024, "threads that run the day; by default one a core"},
    {"--freight", &Options::freight_vehicles, 0, 10'000'000, "trucks on made-up delivery tours; by default none"},
    {"--escooters", &Options::escooters, 0, 1'000'000,
     "shared e-scooters, where the scenario has them; by default 100"},
    {"--ride-hailing", &Options::ride_hailing_cars, 0, 1'000'000,
     "ride-hailing cars, where the scenario has them; by default 20"},
};

const Number_Option& option_named(std::string_view name) {
  const auto option = std::ranges::find(number_options, name, &Number_Option::name);
  if (option == std::end(number_options)) throw Usage_Error("There is no option " + std::string(name) + '.');
  return *option;
}

int number_for(const Number_Option& option, std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The number has to fill the whole word: "12x" stops early, and "", which stands for a missing
  // value, gives an error.
  if (error != std::errc() || end != text.data() + text.size() || number < option.least || number > option.most)
    throw Usage_Error(option.name + " takes a number from " + std::to_string(option.least) + " to " +
                      std::to_string(option.most) + '.');
  return number;
}

std::filesystem::path scenario_file_of(std::string_view name) {
  // Made absolute at once, because the working directory changes before the file is opened.
  const std::filesystem::path path = std::filesystem::absolute(name).lexically_normal();
  return is_directory(path) ? path / "scenario.json" : path;
}

}  // namespace

Options read_options(std::span<const std::string_view> words) {
  Options options;
  // The library may return 0 where it can't tell the number of cores.
  options.workers = static_cast<int>(std::max(1U, std::thread::hardware_concurrency()));
  for (std::size_t i = 0; i < words.size(); ++i) {
    if (words[i].starts_with('-')) {
      const Number_Option& option = option_named(words[i]);
      // The next word is taken even if it has a dash, so "--freight -5" fails by its range. If an
      // option comes twice, the last one holds.
      options.*option.value = number_for(option, ++i < words.size() ? words[i] : "");
    } else if (options.scenario_file.empty() && !words[i].empty()) {
      options.scenario_file = scenario_file_of(words[i]);
    } else {
      throw Usage_Error("It takes the name of one folder.");
    }
  }
  if (options.scenario_file.empty()) throw Usage_Error("No folder is named.");
  return options;
}

std::string usage() {
  constexpr std::size_t name_width = 20;
  std::string text =
      "Usage: day FOLDER [OPTION...]\n"
      "Runs the day of the \"scenario.json\" in FOLDER, or of the scenario file that stands in its place.\n";
  for (const Number_Option& option : number_options) {
    std::string name = option.name + " N";
    // Pads to a column: "--ride-hailing N" has 16 characters. A name beyond 20 would be cut.
    name.resize(name_width, ' ');
    text += "  " + name + option.meaning + '\n';
  }
  return text;
}

}  // namespace day
