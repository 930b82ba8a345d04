#pragma once

namespace day {

// Gives the region the households of the input demand database: "Household", "Person", "Vehicle", and a
// "Planned_Activity" for each thing that a person means to do. A bad row is fatal. Without any household the scenario
// needs no choice models.
void add_households();

}  // namespace day
