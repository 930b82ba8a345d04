// The enumerations that scenario keys are converted to. A converter compares the whole name, with its case, and ends
// in a fatal error for what it doesn't know.
#pragma once

#include <string>
#include <string_view>

namespace Scenario_Components::Types {

// The stage after which a run ends.
enum class EarlyExit { after_freight_mode_choice, after_pop_synth, after_loc_choice, after_activity_gen, none };

enum class RngType { DETERMINISTIC, RANDOM };

enum class MergingMode { DRIVING_RULE, PROPORTION_TO_DEMAND, PROPORTION_TO_LINK, PROPORTION_TO_LANE, PRIORITY_BASED };

enum class GapCalculationStrategy { use_max, use_average, use_min, use_link_based_only };

// Why a moving vehicle was given another route.
enum class Cause_For_Enroute_Switching {
  EXCESSIVE_DELAY,
  REALTIME_INFORMED,
  ITS_INFORMED,
  REJECTED_TO_BOARD,
  EXCESSIVE_WAIT,
  TNC_REROUTE,
  EMERGENCY_ALIGHTING,
  MISSED_TRIP,
  NO_SWITCHING,
  UNPARKING,
  VEHICLE_PERSON_INCONSISTENCY,
  GRIDLOCK,
  RSU_INFORMED,
  NO_TNC_TRANSFER,
  PARKING_SEARCH,
  EXCESSIVE_LOOK_AHEAD_DELAY,
  ENROUTE_CHARGING,
};

EarlyExit earlyExitFromString(std::string_view name);
RngType rngTypeFromString(std::string_view name);
MergingMode mergingModeFromString(std::string_view name);
GapCalculationStrategy gap_calculation_strategy_from_string(std::string_view name);
std::string causeForEnrouteSwitchingToString(Cause_For_Enroute_Switching cause);  // for hosts

// The stage in capitals; "NO_EARLY_EXIT" for every other value.
std::string earlyExitToString(EarlyExit stage);

}  // namespace Scenario_Components::Types

namespace Link_Components::Types {

enum class Traffic_Flow_Model { MESOSCOPIC, LAGRANGIAN };

// Refuses nothing: every text but "LAGRANGIAN" means the mesoscopic model, with a warning if it doesn't say so.
Traffic_Flow_Model trafficFlowModelFromString(std::string_view name);

}  // namespace Link_Components::Types
