// What a mode choice has to know of a trip, gathered once from person, household, schedule and network.
#pragma once

#include "activity_simulator/choice/mode/Mode_Utility.h"
#include "core/Model.h"
#include "traffic_simulator/skims/LOS_Value.h"

namespace velmora {

// The modes that the person has the means and the time for.
struct Available_Modes {
  bool sov = true;
  bool taxi = true;
  bool bike = true;
  bool hov = true;
  bool household_ride = true;
  bool tnc_and_ride = true;
  bool drive_to_transit = true;
  bool transit = true;
  bool micromobility = true;
};

// Times are seconds, distances metres.
struct Travel_Context {
  float start_time = 0;                     // of the activity
  const Activity_Plan* previous = nullptr;  // null if there is none, or if the start isn't planned
  Activity_Location* origin = nullptr;
  Activity_Location* destination = nullptr;  // home while it is open
  Activity_Location* next_location = nullptr;
  bool origin_is_home = false;
  bool destination_mandatory = false;
  bool previous_mandatory = false;
  bool suburban_end = false;

  Available_Modes available;
  LOS_Value los;  // without a destination, the averages of the origin's zone
  float walk_distance = 0;
  float bike_distance = 0;
  float walk_access_distance = 0;  // to and from transit
  float parking_cost = 0;          // dollars
};

// For the person's turn. It takes the household's lock for a moment. With "use_router_on_mode_choice" it routes the
// trip by every mode that the skims have.
Travel_Context Define_Travel_Context(const Activity_Plan& plan);

// The trip as the utilities see it.
Trip_Variables trip_variables(const Activity_Plan& plan, const Travel_Context& context);

}  // namespace velmora
