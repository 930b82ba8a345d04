// What the records of a finished trip say, for all who write one.
#pragma once

#include "core/Model.h"
#include "database_schema/demand/Trips.h"

namespace velmora {

// The row of a plan that has arrived. It names no person, and no path if `path_id` is negative.
io::Trip _populate_trip_record(const Movement_Plan& plan, int path_id, float gap);

// The gap of a road trip as it is recorded: with "time_dependent_routing_use_msa" 1, else the plan's own.
float recorded_gap(const Movement_Plan& plan);

// The seconds that the skims gave a trip, as they are recorded: 0 where they knew no way.
float recorded_skim_time(const Movement_Plan& plan);

// Whether the path of a road trip is to be recorded. It has to be driven to its end, with "write_vehicle_trajectory".
// In "convergence_mode" a draw decides, which favours small gaps. Otherwise it is if `asked`, or if the scenario wants
// the paths of all electric vehicles.
bool is_path_sampled(const Movement_Plan& plan, float gap, bool asked);

}  // namespace velmora
