// The rows that the scenario's CSV files get at the end of a simulation interval.
#pragma once

#include <iosfwd>

#include "core/Model.h"
#include "traffic_flow/Traffic_Interval.h"

namespace Network_Components::Implementations {

// A row for each intersection that has a control, for each link, and for each turn movement.
void _write_node_control_state(std::ostream& out, const Network& network, velmora::Traffic_Interval now);
void _write_network_link_flow(std::ostream& out, const Network& network, velmora::Traffic_Interval now);
void _write_network_link_turn_time(std::ostream& out, const Network& network, velmora::Traffic_Interval now);

}  // namespace Network_Components::Implementations
