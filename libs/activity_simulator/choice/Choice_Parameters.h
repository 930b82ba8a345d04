#pragma once

#include "activity_simulator/choice/destination/Destination_Coefficients.h"
#include "activity_simulator/choice/destination/Zone_Sizes.h"
#include "activity_simulator/choice/mode/Mode_Coefficients.h"
#include "activity_simulator/choice/mode/Parking_Costs.h"
#include "activity_simulator/choice/parking/Parking_Coefficients.h"
#include "activity_simulator/choice/timing/Start_Times.h"
#include "activity_simulator/choice/timing/Timing_Coefficients.h"
#include "core/Model.h"

namespace velmora {

// What the choosers of all persons share. Nobody changes it while the world turns.
struct Choice_Parameters {
  explicit Choice_Parameters(const Network& network) : zone_sizes(network), parking_costs(network) {}

  Mode_Coefficients mode;
  Destination_Coefficients destination;
  Parking_Coefficients parking;
  Timing_Coefficients timing;
  Start_Time_Table start_times;

  Zone_Sizes zone_sizes;
  Parking_Costs parking_costs;
};

// Reads the five files that the scenario names, for as long as the network lives. Whoever builds a population calls it
// first. A model whose file has no name keeps its defaults, a file that isn't there is fatal, and a key that belongs to
// no coefficient gets a warning.
Choice_Parameters& read_choice_parameters();

// Fatal before they have been read.
const Choice_Parameters& the_choice_parameters();

}  // namespace velmora
