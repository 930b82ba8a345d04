// Condenses the skims into each zone's `Zone_Skim_Summary`.
#pragma once

#include <span>

#include "core/Model.h"

namespace velmora {

// How far people get under their own steam.
struct Active_Range {
  float metres;  // as the crow flies
  float metres_per_second;
};

// Renews the summary of every zone from the skimmer's tables and, where the scenario has a result database, stores it.
// An average over too few trips keeps the value that it had. No thread may read a summary meanwhile.
void _Update_Zone_Accessibilities(const Network_Skimmer& skimmer, std::span<Zone* const> zones, Active_Range walking,
                                  Active_Range cycling);

// Makes the table "ZoneAccessibility" of the scenario's result database hold a row for each zone, in place of any
// earlier ones. Failure is fatal and changes nothing.
void _Write_Accessibility_to_DB(std::span<Zone* const> zones);

}  // namespace velmora
