/*
 * Reads the routing parameters from an options file, checks them and keeps one set for the whole
 * process. Two tables drive the reading: a row joins a key to its default and to the member that
 * receives it, and for numbers also to a reader and a permitted range. Reading fills a local set
 * that is returned only if all checks pass; a separate call puts it in force, so a failed read
 * leaves the old set alone.
 */
#include "routing/Routing_Parameters.h"

#include <cmath>
#include <string_view>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Units.h"
#include "scenario_manager/Options_File.h"

namespace velmora {
namespace {

using P = Routing_Parameters;

// Handed out by reference and replaced in place without a lock: whoever holds the reference sees
// the new values, and no other thread may read during the change.
Routing_Parameters in_use;

// Reads a key as a `Type`, which decides what the file may say and how the usage report shows it.
template <class Type>
float as(Options_File& options, const char* key, double fallback) {
  // Unit types are read as a quantity, and `value()` gives the number in that same unit, so the
  // default in the table is in the unit of its row. Plain types are just converted to float.
  if constexpr (units::traits::is_unit_t<Type>::value)
    return options.get_parameter(key, Type(static_cast<float>(fallback))).value();
  else
    return static_cast<float>(options.get_parameter(key, static_cast<Type>(fallback)));
}

// The file and the default are in kilometres an hour, the result in metres a second: 5 becomes 5 *
// 5 / 18, or about 1.39.
float as_speed(Options_File& options, const char* key, double fallback) {
  return as<Kilometers_Per_Hour>(options, key, fallback) * 5 / 18;
}

// Searches divide by weights, speeds and values of time, and rely on costs that never fall along a path.
enum Range { any, not_negative, positive };

// `read` is a plain function pointer, so that instances of `as` and `as_speed` fit the same column
// and the table can be constexpr.
struct Number_Key {
  const char* name;
  float (*read)(Options_File&, const char*, double);
  double fallback;
  float P::*member;
  Range range;
};

// A new number needs only a member and a row here. A value that a search divides by has to be
// `positive`, as a row marked `any` is not checked at all.
constexpr Number_Key number_keys[] = {
    {"transferPenalty", as<Seconds>, 900, &P::transferPenalty, not_negative},
    {"waitWeight", as<double>, 3, &P::_waitWeight, not_negative},
    {"walkWeight", as<double>, 3, &P::_walkWeight, positive},
    {"bikeWeight", as<double>, 3, &P::_bikeWeight, positive},
    {"ivtWeight", as<double>, 1, &P::_ivtWeight, positive},
    {"rail_waitWeight", as<double>, 2, &P::_rail_waitWeight, not_negative},
    {"rail_walkWeight", as<double>, 2, &P::_rail_walkWeight, positive},
    {"rail_bikeWeight", as<double>, 2, &P::_rail_bikeWeight, positive},
    {"rail_ivtWeight", as<float>, 0.8, &P::_rail_ivtWeight, positive},
    {"rail_ivtWeight_ampeak", as<float>, 0.7, &P::_rail_ivtWeight_ampeak, positive},
    {"rail_ivtWeight_pmpeak", as<float>, 0.6, &P::_rail_ivtWeight_pmpeak, positive},
    {"standWeight", as<float>, 0.5, &P::_standWeight, not_negative},
    {"capacityAlpha", as<int>, 80, &P::_capacityAlpha, not_negative},
    {"capacityBeta", as<float>, 0.6, &P::_capacityBeta, not_negative},
    {"carWeight", as<double>, 15, &P::_carWeight, positive},
    {"tncWeight", as<double>, 5, &P::_tncWeight, positive},
    {"scanThreshold", as<double>, 15000, &P::_scanThreshold, any},
    {"costThreshold", as<double>, 10800, &P::_costThreshold, any},
    {"commuter_rail_costThreshold", as<int>, 32400, &P::_commuter_rail_costThreshold, any},
    {"waitThreshold", as<Seconds>, 1200, &P::waitThreshold, any},
    {"walkThreshold", as<Meters>, 2500, &P::walkThreshold, any},
    {"rail_waitThreshold", as<Seconds>, 1800, &P::rail_waitThreshold, any},
    {"rail_walkThreshold", as<Meters>, 3750, &P::rail_walkThreshold, any},
    {"bikeThreshold", as<Meters>, 10000, &P::bikeThreshold, any},
    {"rail_bikeThreshold", as<Meters>, 15000, &P::rail_bikeThreshold, any},
    {"boardDuration", as<double>, 2, &P::_boardDuration, any},
    {"alightDuration", as<double>, 1, &P::_alightDuration, any},
    {"dooropencloseDuration", as<double>, 3, &P::_dooropencloseDuration, any},
    {"tncWaitCountThreshold", as<float>, 2, &P::_tncWaitCountThreshold, any},
    {"transitWaitCountThreshold", as<float>, 5, &P::_transitWaitCountThreshold, any},
    {"fmlmMinDriveTimeSeconds", as<Seconds>, 180, &P::_fmlmMinDriveTimeSeconds, any},
    {"fmlmProportion", as<float>, 2, &P::_fmlmProportion, any},
    {"VOT", as<float>, 18, &P::VOT_sov, positive},
    {"VOT_freight", as<float>, 60, &P::VOT_freight, positive},
    {"walkSpeed", as_speed, 5, &P::walkSpeed, positive},
    {"bikeSpeed", as_speed, 10, &P::bikeSpeed, positive},
};

// Has no range, since both values of a switch are valid.
struct Switch_Key {
  const char* name;
  bool fallback;
  bool P::*member;
};

constexpr Switch_Key switch_keys[] = {
    {"multimodal_dijkstra", true, &P::_multimodal_dijkstra},
    {"multimodal_dijkstra_walk_to_transit", false, &P::_multimodal_dijkstra_walk_to_transit},
    {"multimodal_dijkstra_walk_truncated", false, &P::_multimodal_dijkstra_walk_truncated},
    {"multimodal_dijkstra_drive", false, &P::_multimodal_dijkstra_drive},
    {"real_time_load_estimation", false, &P::_real_time_load_estimation},
    {"run_buses_in_traffic", false, &P::_run_buses_in_traffic},
};

// Other tools know them, but nothing here depends on them.
constexpr std::string_view idle_keys[] = {"rail_waitThreshold", "boardDuration", "alightDuration",
                                          "dooropencloseDuration", "run_buses_in_traffic"};

// Zero passes `not_negative` but not `positive`. Infinity would pass either comparison, hence the
// test for finite values; `any` lets even that through.
bool is_in(Range range, float value) {
  return range == any || (std::isfinite(value) && (range == positive ? value > 0 : value >= 0));
}

}  // namespace

// Expects seconds since midnight and does not wrap at 24 hours. Both ends of a peak belong to it:
// the morning one runs from 23400 to 34200, the evening one from 55800 to 66600, and 34201 gets
// the ordinary weight again.
float Routing_Parameters::rail_ivt_weight_at(float time_of_day) const {
  constexpr float hour = 3600;
  if (time_of_day >= 6.5f * hour && time_of_day <= 9.5f * hour) return _rail_ivtWeight_ampeak;
  if (time_of_day >= 15.5f * hour && time_of_day <= 18.5f * hour) return _rail_ivtWeight_pmpeak;
  return _rail_ivtWeight;
}

Routing_Parameters read_routing_parameters(const std::filesystem::path& file,
                                           const std::filesystem::path& usage_report) {
  if (file.empty()) THROW_FATAL_ERROR("option file for 'multimodal_routing_model_file' was not specified");
  // The lambda keeps the error context alive only while the file is opened, so that the scenario
  // key is tied to that step and not to the checks of single values below.
  Options_File options = [&] {
    const Error_Context context("scenario key 'multimodal_routing_model_file'");
    return Options_File(file, "Routing Model", Options_File::ALL_LEVELS);
  }();

  Routing_Parameters parameters;
  for (const auto& [name, read, fallback, member, range] : number_keys) {
    parameters.*member = read(options, name, fallback);
    // Tests the converted value, so speeds are checked in metres a second. Defaults pass through
    // the same test as values from the file.
    if (!is_in(range, parameters.*member))
      THROW_FATAL_ERROR(file.string() << ": \"" << name << "\" must be a finite number "
                                      << (range == positive ? "above 0." : "of at least 0."));
  }
  for (const auto& [name, fallback, member] : switch_keys) parameters.*member = options.get_parameter(name, fallback);
  options.warn_about_keys_without_effect(idle_keys);
  // Comes last, when the keys of both tables have been asked for.
  options.write_usage_report(usage_report, true);
  return parameters;
}

const Routing_Parameters& the_routing_parameters() { return in_use; }
// Copies the whole set, so the caller's object may go away afterwards.
void use_routing_parameters(const Routing_Parameters& parameters) { in_use = parameters; }

}  // namespace velmora
