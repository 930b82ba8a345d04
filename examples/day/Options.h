#pragma once

#include <filesystem>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

namespace day {

// What the command line asks for.
struct Options {
  std::filesystem::path scenario_file;  // absolute
  int workers = 0;
  int freight_vehicles = 0;
  int escooters = 100;
  int ride_hailing_cars = 20;
};

// A command line that can't be understood.
struct Usage_Error : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Reads the words after the program's name; throws a `Usage_Error`.
Options read_options(std::span<const std::string_view> words);

std::string usage();

}  // namespace day
