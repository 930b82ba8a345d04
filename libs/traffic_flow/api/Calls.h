// The functions behind the traffic API, by topic.
#pragma once

#include "core/Model.h"
#include "traffic_flow/api/Traffic_API.h"

namespace velmora {

void register_signal_calls(TrafficAPIFunctions& functions);
void register_vehicle_calls(TrafficAPIFunctions& functions);

// The network of the region; refused if none is loaded.
const Network& network_to_ask();

// The road of a link code, with its traffic state; refused if there is none.
const Link& road_with_traffic(int link);

// Describes a junction's turn movements, and the phases of its current plan.
void _get_intersection_configuration(const Intersection& node, API_Intersection_Configuration& configuration);

// With "use_traffic_api": makes a vehicle that joins the queue at its origin known to the API, then tells the host.
void invoke_api_load_callback(Vehicle& vehicle);

// For the end of a region: the host's next one begins without callbacks.
void drop_callbacks();

}  // namespace velmora
