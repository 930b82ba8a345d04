#pragma once

#include "core/Thread_Counter.h"
#include "scenario_manager/Scenario_Types.h"

namespace Network_Components::Implementations {

// What a run has counted so far. "cumulative" counts only grow; those "in" the network are there now.
struct Traffic_Counts {
  // Counts one change of route on the way, in total and by its cause.
  void increase_network_cumulative_switched_decisions(Scenario_Components::Types::Cause_For_Enroute_Switching cause,
                                                      int thread);

  velmora::Thread_Counter network_cumulative_loaded_vehicles;
  velmora::Thread_Counter network_cumulative_departed_vehicles;
  velmora::Thread_Counter network_in_network_vehicles;
  velmora::Thread_Counter network_cumulative_arrived_vehicles;
  velmora::Thread_Counter network_cumulative_switched_decisions;
  velmora::Thread_Counter network_vht_vehicles;
  velmora::Thread_Counter network_cumulative_delay_induced_switches;
  velmora::Thread_Counter network_cumulative_realtime_induced_switches;
  velmora::Thread_Counter network_cumulative_its_induced_switches;
  velmora::Thread_Counter network_cumulative_departed_passengers;
  velmora::Thread_Counter network_in_network_passengers;
  velmora::Thread_Counter network_cumulative_arrived_passengers;
  velmora::Thread_Counter network_cumulative_departed_freight;
  velmora::Thread_Counter network_in_network_freight;
  velmora::Thread_Counter network_cumulative_arrived_freight;
};

}  // namespace Network_Components::Implementations
