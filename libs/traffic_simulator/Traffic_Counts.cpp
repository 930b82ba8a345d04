/*
 * Tallies a change of route while travelling: the total first, then at most one counter for the
 * group its cause belongs to.
 */
#include "traffic_simulator/Traffic_Counts.h"

#include "core/Logging.h"

namespace velmora {

using Scenario_Components::Types::Cause_For_Enroute_Switching;

void Traffic_Counts::increase_network_cumulative_switched_decisions(Cause_For_Enroute_Switching cause, int thread) {
  using enum Cause_For_Enroute_Switching;
  network_cumulative_switched_decisions.add(thread);
  switch (cause) {
    case EXCESSIVE_DELAY:
    case GRIDLOCK:
    case EXCESSIVE_LOOK_AHEAD_DELAY:
      return network_cumulative_delay_induced_switches.add(thread);
    case REALTIME_INFORMED:
      return network_cumulative_realtime_induced_switches.add(thread);
    case ITS_INFORMED:
      return network_cumulative_its_induced_switches.add(thread);
    // These causes count in the total alone, so the three counts by cause can sum to less than it.
    case TNC_REROUTE:
    case RSU_INFORMED:
    case PARKING_SEARCH:
    case ENROUTE_CHARGING:
      return;
    default:
      // The total has already grown by now, so an unknown cause is still counted there.
      Log::error("Unknown cause for switching.");
  }
}

}  // namespace velmora
