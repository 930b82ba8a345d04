#pragma once

#include "core/Thread_Counter.h"
#include "scenario_manager/Scenario_Types.h"

namespace velmora {

// What a run has counted so far. "cumulative" counts only grow; those "in" the network are there now.
struct Traffic_Counts {
  // Counts one change of route on the way, in total and by its cause.
  void increase_network_cumulative_switched_decisions(Scenario_Components::Types::Cause_For_Enroute_Switching cause,
                                                      int thread);

  Thread_Counter network_cumulative_loaded_vehicles;
  Thread_Counter network_cumulative_departed_vehicles;
  Thread_Counter network_in_network_vehicles;  // all, or private cars only, as the scenario says
  Thread_Counter network_cumulative_arrived_vehicles;
  Thread_Counter network_cumulative_switched_decisions;
  Thread_Counter network_vht_vehicles;  // all that are on the road now
  Thread_Counter network_cumulative_delay_induced_switches;
  Thread_Counter network_cumulative_realtime_induced_switches;
  Thread_Counter network_cumulative_its_induced_switches;
  Thread_Counter network_cumulative_departed_passengers;
  Thread_Counter network_in_network_passengers;
  Thread_Counter network_cumulative_arrived_passengers;
  Thread_Counter network_cumulative_departed_freight;
  Thread_Counter network_in_network_freight;
  Thread_Counter network_cumulative_arrived_freight;
};

}  // namespace velmora
