/*
 * Turns the words a scenario uses for its options into enumerators, and two of the enumerations
 * back into text. The conversions look up constant tables that pair an enumerator with a name:
 * key_named goes from name to key, name_of from key to name. A converter from text that finds
 * nothing stops with a fatal error that adds what allowed_names makes of the table, except the one
 * for the traffic model, which warns and falls back. The calls share no changeable state, so their
 * order doesn't matter.
 */
#include "scenario_manager/Scenario_Types.h"

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Name_Table.h"

namespace Scenario_Components::Types {
namespace {

using velmora::Named;
using enum EarlyExit;
using enum RngType;
using enum MergingMode;
using enum GapCalculationStrategy;
using enum Cause_For_Enroute_Switching;

constexpr Named<EarlyExit> early_exits[] = {
    {after_freight_mode_choice, "after_freight_mode_choice"},
    {after_pop_synth, "after_pop_synth"},
    {after_loc_choice, "after_loc_choice"},
    {after_activity_gen, "after_activity_gen"},
    {none, "none"},
};

constexpr Named<RngType> rng_types[] = {
    {DETERMINISTIC, "DETERMINISTIC"},
    {RANDOM, "RANDOM"},
};

constexpr Named<MergingMode> merging_modes[] = {
    {DRIVING_RULE, "DRIVING_RULE"},
    {PROPORTION_TO_DEMAND, "PROPORTION_TO_DEMAND"},
    {PROPORTION_TO_LINK, "PROPORTION_TO_LINK"},
    {PROPORTION_TO_LANE, "PROPORTION_TO_LANE"},
    {PRIORITY_BASED, "PRIORITY_BASED"},
};

constexpr Named<GapCalculationStrategy> gap_strategies[] = {
    {use_max, "use_max"},
    {use_average, "use_average"},
    {use_min, "use_min"},
    {use_link_based_only, "use_link_based_only"},
};

// Serves only to write a cause, not to read one. An enumerator added to the enumeration without a
// row here still compiles, but converting it ends in a fatal error.
constexpr Named<Cause_For_Enroute_Switching> switching_causes[] = {
    {EXCESSIVE_DELAY, "EXCESSIVE_DELAY"},
    {REALTIME_INFORMED, "REALTIME_INFORMED"},
    {ITS_INFORMED, "ITS_INFORMED"},
    {REJECTED_TO_BOARD, "REJECTED_TO_BOARD"},
    {EXCESSIVE_WAIT, "EXCESSIVE_WAIT"},
    {TNC_REROUTE, "TNC_REROUTE"},
    {EMERGENCY_ALIGHTING, "EMERGENCY_ALIGHTING"},
    {MISSED_TRIP, "MISSED_TRIP"},
    {NO_SWITCHING, "NO_SWITCHING"},
    {UNPARKING, "UNPARKING"},
    {VEHICLE_PERSON_INCONSISTENCY, "VEHICLE_PERSON_INCONSISTENCY"},
    {GRIDLOCK, "GRIDLOCK"},
    {RSU_INFORMED, "RSU_INFORMED"},
    {NO_TNC_TRANSFER, "NO_TNC_TRANSFER"},
    {PARKING_SEARCH, "PARKING_SEARCH"},
    {EXCESSIVE_LOOK_AHEAD_DELAY, "EXCESSIVE_LOOK_AHEAD_DELAY"},
    {ENROUTE_CHARGING, "ENROUTE_CHARGING"},
};

// A second spelling of the stages, for output only. The value none has no row, which makes
// earlyExitToString use its default text. The capitals don't read back: after_pop_synth is written
// as AFTER_POP_SYNTH, which earlyExitFromString refuses.
constexpr Named<EarlyExit> early_exit_labels[] = {
    {after_freight_mode_choice, "AFTER_FREIGHT_MODE_CHOICE"},
    {after_pop_synth, "AFTER_POP_SYNTH"},
    {after_loc_choice, "AFTER_LOC_CHOICE"},
    {after_activity_gen, "AFTER_ACTIVITY_GEN"},
};

}  // namespace

EarlyExit earlyExitFromString(std::string_view name) {
  if (const auto key = key_named(early_exits, name)) return *key;
  THROW_FATAL_ERROR("Early exit '" << name << "' is not a valid early exit option!" << allowed_names(early_exits));
}

RngType rngTypeFromString(std::string_view name) {
  if (const auto key = key_named(rng_types, name)) return *key;
  THROW_FATAL_ERROR("Rng type not supported" << allowed_names(rng_types));
}

MergingMode mergingModeFromString(std::string_view name) {
  if (const auto key = key_named(merging_modes, name)) return *key;
  THROW_FATAL_ERROR("Merging mode not supported" << allowed_names(merging_modes));
}

GapCalculationStrategy gap_calculation_strategy_from_string(std::string_view name) {
  if (const auto key = key_named(gap_strategies, name)) return *key;
  THROW_FATAL_ERROR("Gap calculation strategy is either use_max or use_average!" << allowed_names(gap_strategies));
}

std::string causeForEnrouteSwitchingToString(Cause_For_Enroute_Switching cause) {
  if (const auto name = name_of(switching_causes, cause)) return std::string(*name);
  // There is no name to report here, so the number is given; a scoped enumeration must be cast
  // before it can be streamed. If the row of GRIDLOCK were missing, the message would show 11, its
  // position counted from 0.
  THROW_FATAL_ERROR("Forgot to write string convert for enroute switching cause '" << static_cast<int>(cause) << "'");
}

std::string earlyExitToString(EarlyExit stage) {
  return std::string(name_of(early_exit_labels, stage).value_or("NO_EARLY_EXIT"));
}

}  // namespace Scenario_Components::Types

namespace Link_Components::Types {

Traffic_Flow_Model trafficFlowModelFromString(std::string_view name) {
  using enum Traffic_Flow_Model;
  // MESOSCOPIC is both a row and the fallback. Without the row, a scenario that names it would
  // still get this model, but with a warning.
  static constexpr velmora::Named<Traffic_Flow_Model> models[] = {{MESOSCOPIC, "MESOSCOPIC"},
                                                                  {LAGRANGIAN, "LAGRANGIAN"}};
  if (const auto key = key_named(models, name)) return *key;
  // Unlike the converters of scenario options, this one goes on after an unknown name:
  // "lagrangian" in small letters is logged and yields MESOSCOPIC.
  velmora::Log::warnStream() << "There is no traffic_model '" << name << "': MESOSCOPIC is used"
                             << allowed_names(models);
  return MESOSCOPIC;
}

}  // namespace Link_Components::Types
