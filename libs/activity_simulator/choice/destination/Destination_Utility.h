// What a zone is worth as the place of an activity.
#pragma once

#include <array>
#include <iosfwd>

#include "activity_simulator/activities/Activity_Types.h"
#include "activity_simulator/choice/destination/Destination_Coefficients.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// Who looks for a place, and what for.
struct Destination_Seeker {
  ACTIVITY_TYPES activity_type = ACTIVITY_TYPES::OTHER;
  Vehicle_Type_Keys mode = Vehicle_Type_Keys::SOV;
  float income = 0;
  int race = 0;
  int industry = 0;
  Person_Components::Types::SCHOOL_TYPE school_type = {};  // only for SCHOOL
};

enum Sector { retail, manufacturing, services, government, industrial, other_sector };
using By_Sector = std::array<float, other_sector + 1>;

// In square metres.
struct Land_Use_Areas {
  float residential = 0;
  float other = 0;  // it stands for recreation
  float retail = 0;
  float entertainment = 0;
  float institutional = 0;
  float office = 0;
  float mixed_use = 0;
  float school = 0;
  float industrial = 0;
};

// A place that may be chosen, described by its zone.
struct Destination_Candidate {
  float detour = 0;           // the generalised minutes that it adds to the way to the next place
  float sampling_weight = 1;  // how many it stands for
  bool is_home_zone = false;
  int employment_total = 0;
  By_Sector employment = {};
  By_Sector accessibility = {};
  Land_Use_Areas areas = {};
  float hh_inc_avg = 0;
  float percent_white = 0;
  float percent_black = 0;
  double enrolment = 0;  // in schools of the seeker's type
};

// Work, school and all other activities have a formula each. Where one gives NaN, the utility is far below any other.
float destination_utility(const Destination_Seeker& seeker, const Destination_Candidate& candidate,
                          const Destination_Coefficients& coefficients);

// Writes ", name =value" for the terms of the utility.
void print_terms(std::ostream& stream, const Destination_Seeker& seeker, Vehicle_Type_Keys next_mode,
                 const Destination_Candidate& candidate, const Destination_Coefficients& coefficients);

}  // namespace velmora
