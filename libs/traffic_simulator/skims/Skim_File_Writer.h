// Writes skims for a later run, in the form that `Skim_File_Reader` describes: the scenario's highway file and, with
// "generate_transit_skims", its transit file. No file stays open between calls, and every failure is fatal.
#pragma once

#include <cstdint>
#include <span>

#include "core/Model.h"

namespace Network_Skimming_Components {

// The nanoseconds that writing periods has taken in this process.
extern __attribute__((visibility("default"))) std::int64_t los_total;

}  // namespace Network_Skimming_Components

namespace velmora {

// Creates the files with the matrices of all periods, given by their ends in minutes. Until a period is written they
// hold NaN, which reads as "unavailable".
void _Setup_Write_LOS(std::span<Zone* const> zones, std::span<const float> period_ends);

// Writes `table` as the period that ends at minute `period_end`.
void _Write_LOS(const Skim_Table& table, float period_end);

}  // namespace velmora
