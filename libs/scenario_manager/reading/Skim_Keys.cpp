// The keys of the zone-to-zone skims.
#include <vector>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace velmora {

void Scenario_Reader::read_skims() {
  READ_KEY(write_skim_tables, false);
  READ_KEY(read_skim_tables, false);
  READ_KEY(generate_transit_skims, true);
  READ_KEY(skim_averaging_factor, 1.0f);
  if (!(scenario_.skim_averaging_factor >= 0 && scenario_.skim_averaging_factor <= 1))
    THROW_FATAL_ERROR("skim_averaging_factor has to be a share from 0 to 1, but is "
                      << scenario_.skim_averaging_factor);
  READ_KEY(skim_nodes_per_zone, 1);
  require_positive("skim_nodes_per_zone", scenario_.skim_nodes_per_zone);
  READ_KEY(skim_interval_length_minutes, 1440);
  READ_KEY(skim_minimum_sov_speed, 5.0f);
  READ_KEY(trajectory_write_interval, 4.0f);
  options_.rename_parameter("input_highway_skim_file_path_name", "input_highway_skim_file");
  options_.rename_parameter("output_highway_skim_file_path_name", "output_highway_skim_file");
  options_.rename_parameter("input_transit_skim_file_path_name", "input_transit_skim_file");
  options_.rename_parameter("output_transit_skim_file_path_name", "output_transit_skim_file");
  READ_KEY(input_highway_skim_file, "");
  READ_KEY(input_transit_skim_file, "");
  READ_KEY(output_highway_skim_file, "highway_skim_file.omx");
  READ_KEY(output_transit_skim_file, "transit_skim_file.omx");
}

void Scenario_Reader::locate_skim_files() {
  Scenario& s = scenario_;
  const bool transit_named = !s.input_transit_skim_file.empty();
  if (s.read_skim_tables && s.input_highway_skim_file.empty())
    THROW_FATAL_ERROR("read_skim_tables is on, but input_highway_skim_file names no file.");
  for (Path* file : {&s.input_highway_skim_file, &s.input_transit_skim_file, &s.output_highway_skim_file,
                     &s.output_transit_skim_file})
    file->replace_extension(".omx");
  s.output_highway_skim_file = resolve_path(s.output_directory, s.output_highway_skim_file);
  s.output_transit_skim_file = resolve_path(s.output_directory, s.output_transit_skim_file);

  if (s.read_skim_tables) {
    const auto find = [&](std::string_view key, const Path& name) {
      const Error_Context context = about_key(key);
      return find_input_file(s, name);
    };
    s.input_highway_skim_file = find("input_highway_skim_file", s.input_highway_skim_file);
    // A model of roads alone has no transit skims to name.
    s.input_transit_skim_file = transit_named ? find("input_transit_skim_file", s.input_transit_skim_file) : Path();
    Log::noticeStream() << "  input_highway_skim_file:     " << s.input_highway_skim_file;
    Log::noticeStream() << "  input_transit_skim_file:     " << s.input_transit_skim_file;
  }
  Log::noticeStream() << "  output_highway_skim_file:    " << s.output_highway_skim_file;
  Log::noticeStream() << "  output_transit_skim_file:    " << s.output_transit_skim_file;
}

void Scenario_Reader::limit_transit_skims() {
  if (!scenario_.multimodal_routing) FORCE_KEY(generate_transit_skims, false);
}

void Scenario_Reader::read_skim_periods() {
  READ_KEY(time_of_day_period_endpoint_hours, (std::vector{Hours(6), Hours(9), Hours(15), Hours(19), Hours(24)}));
  if (scenario_.time_of_day_period_endpoint_hours.size() != 5) {
    const Error_Context context = about_key("time_of_day_period_endpoint_hours");
    THROW_FATAL_ERROR(
        "time of day periods are currently defined as morning, ampeak, offpeak, pmpeak, night. Make sure only 5 values "
        "of end are specified.");
  }

  if (scenario_.read_skim_tables) {
    FORCE_KEY(do_skimming, true);
    FORCE_KEY(use_skim_intervals_from_previous, true);
  } else if (options_.has_parameter("skim_interval_endpoint_minutes")) {
    FORCE_KEY(do_skimming, true);
    FORCE_KEY(use_skim_intervals, true);
    FORCE_KEY(use_skim_intervals_from_previous, false);
    options_.set_parameter("skim_interval_endpoint_minutes", scenario_.skim_interval_endpoint_minutes);
  } else {
    FORCE_KEY(use_skim_intervals, false);
    if (options_.has_parameter("skim_interval_length_minutes")) FORCE_KEY(do_skimming, true);
  }
  if (scenario_.early_exit == Scenario_Components::Types::EarlyExit::after_freight_mode_choice ||
      scenario_.early_exit == Scenario_Components::Types::EarlyExit::after_pop_synth)
    FORCE_KEY(do_skimming, false);
}

}  // namespace velmora
