#pragma once

namespace day {

// Spreads so many e-scooters over the region's locations, if the scenario has "use_micromobility" and an agency to run
// them.
void add_escooters(int count);

}  // namespace day
