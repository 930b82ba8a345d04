// What each mode is worth for a trip.
#pragma once

#include <iosfwd>

#include "activity_simulator/choice/mode/Mode_Coefficients.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// The trip by one transit mode, in minutes and dollars.
struct Transit_Variables {
  float in_vehicle = 0;
  float walk = 0;
  float wait = 0;
  float drive = 0;       // to or from the station, in one's own or a hailed car
  double transfers = 0;  // the penalty for them
  float cost = 0;
};

// All that the utilities depend on, in minutes and dollars.
struct Trip_Variables {
  float auto_cost() const { return parking_cost + toll + operating_cost; }
  float ride_cost() const { return 0.5f * auto_cost(); }

  Trip_Purpose purpose = HBO;
  bool in_suburbs = false;
  float cost_coefficient = 0;

  float auto_time = 0;  // weighted: time in an automated car counts less
  float taxi_time = 0;
  float taxi_wait = 0;
  float walk_time = 0;
  float bike_time = 0;
  float parking_cost = 0;
  float toll = 0;
  float operating_cost = 0;
  float taxi_fare = 0;
  Transit_Variables bus = {};
  Transit_Variables park_and_ride = {};
  Transit_Variables rail = {};
  Transit_Variables park_and_rail = {};
  Transit_Variables tnc_and_ride = {};

  // Of the destination's zone.
  float activity_density = 0;
  float road_density = 0;

  bool has_degree = false;
  bool female = false;
  bool under_35 = false;
  bool has_household_vehicle = false;
};

// Fatal for a mode that is no option of the choice.
float mode_utility(Vehicle_Type_Keys mode, const Trip_Variables& trip, const Drawn_Mode_Parameters& drawn,
                   const Mode_Coefficients& coefficients);

// Writes ", name=value" for every term of the utilities.
void print_terms(std::ostream& stream, const Trip_Variables& trip, const Drawn_Mode_Parameters& drawn,
                 const Mode_Coefficients& coefficients);

}  // namespace velmora
