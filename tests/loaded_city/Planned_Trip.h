// Trips in the loaded city, routed as the engine routes a traveller's.
#pragma once

#include "loaded_city/Loaded_City.h"
#include "traveler_simulator/Movement_Plan.h"

namespace city {

// A plan between two locations, as `compute_multimodal_route` makes it.
Movement_Plan plan_trip(int origin, int destination, int departure, Vehicle_Type_Keys mode);

// Routes a plan; `exhaustively` without estimate and scan limit.
void route(Movement_Plan& plan, bool exhaustively = false);

// What `compute_multimodal_route` would answer without estimate and scan limit.
Route ask_exhaustively(int origin, int destination, int departure, Vehicle_Type_Keys mode);

}  // namespace city
