#include "network_reader/Snapshots.h"

#include <cstddef>
#include <istream>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/String_Utilities.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/Network.h"

namespace velmora {
namespace {

constexpr int header_lines = 3;
constexpr std::size_t pair_fields = 2;
constexpr std::size_t link_fields = 5;

// The conversions throw a `std::logic_error` at a field that is no number.
class Snapshot_Reader {
 public:
  Snapshot_Reader(std::istream& in, Network& network) : in_(in), network_(network) {}

  void read() {
    while (next_line()) {
      if (line_number <= header_lines) continue;
      if (fields_.size() == pair_fields)
        network_._snapshot_times.push_back(first_of_pair());
      else if (fields_.size() == link_fields)
        read_link();
      else
        Log::info("snapshot file format wrong");
    }
  }

  int line_number = 0;

 private:
  // At the end of the file there are no fields.
  bool next_line() {
    std::string line;
    const bool found = static_cast<bool>(std::getline(in_, line));
    string_split(fields_, line);
    ++line_number;
    return found;
  }

  // Of a line that begins with an integer and a float.
  int first_of_pair() {
    fields_.resize(pair_fields);
    std::stof(fields_[1]);
    return std::stoi(fields_[0]);
  }

  void read_link() {
    for (const int integer : {0, 1, 2}) std::stoi(fields_[integer]);
    std::stof(fields_[3]);
    for (int vehicles = std::stoi(fields_[4]); vehicles > 0; --vehicles) {
      next_line();
      first_of_pair();
    }
  }

  std::istream& in_;
  Network& network_;
  std::vector<std::string> fields_;
};

}  // namespace

void _read_snapshots(Network& network) {
  Log::info("reading snapshots");
  std::fstream& file = the_run_files().input_network_snapshots_file;
  if (!file.is_open()) {  // as it is unless a full run has opened its files
    const Error_Context context("scenario key 'input_network_snapshots_file_path_name'");
    file.open(find_input_file(the_scenario(), the_scenario().input_network_snapshots_file_path_name), std::ios::in);
    if (!file.is_open()) THROW_FATAL_ERROR("Cannot open snapshots file");
  }
  Snapshot_Reader reader(file, network);
  try {
    reader.read();
  } catch (const std::logic_error& error) {
    THROW_FATAL_ERROR(the_scenario().input_network_snapshots_file_path_name
                      << ", line " << reader.line_number << ": a number is needed (" << error.what() << ").");
  }
}

}  // namespace velmora
