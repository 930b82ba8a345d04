/*
 * Opens a choice model's file, found by way of the scenario, and reads counts from it.
 */
#include "scenario_manager/Coefficient_File.h"

#include "core/Fatal_Error.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/Scenario.h"

namespace velmora {
namespace {

Options_File open(const std::filesystem::path& name) {
  // Has to come before the look-up, as find_input_file takes an empty name for a missing file,
  // which is fatal.
  if (name.empty()) return {};
  return {find_input_file(the_scenario(), name), "a choice model", Options_File::ALL_LEVELS};
}

}  // namespace

Coefficient_File::Coefficient_File(const std::filesystem::path& name) : options_(open(name)) {}

int Coefficient_File::read_count(std::string_view key) {
  const int count = options_.get_parameter(key, 0);
  if (count < 0) THROW_FATAL_ERROR(key << " is " << count << ", but can't be negative.");
  return count;
}

}  // namespace velmora
