// The rows that the scenario's CSV files get at the end of a simulation interval.
#pragma once

#include <iosfwd>

#include "core/Model.h"
#include "traffic_flow/Traffic_Interval.h"

namespace velmora {

// A row for each intersection that has a control, for each road, and for each turn movement.
void _write_node_control_state(std::ostream& out, const Network& network, Traffic_Interval interval);
void _write_network_link_flow(std::ostream& out, const Network& network, Traffic_Interval interval);
void _write_network_link_turn_time(std::ostream& out, const Network& network, Traffic_Interval interval);

// The measures of each road, and of each turn movement.
void write_realtime_links(std::ostream& out, const Network& network, Traffic_Interval interval);
void write_realtime_turns(std::ostream& out, const Network& network, Traffic_Interval interval);

// At the end of an assignment interval: the travel times that routes go by, as "read_network_snapshots" takes them.
void write_network_snapshot(std::ostream& out, const Network& network, Traffic_Interval interval);

// What begins a row of a link's measures: the time, and the link with its ends and type.
void write_time_and_link(std::ostream& out, int clock, const Link& link);

}  // namespace velmora
