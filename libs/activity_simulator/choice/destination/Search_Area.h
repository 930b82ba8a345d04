#pragma once

#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// From where, by which modes and how far a person looks for the place of an activity.
struct Search_Area {
  Activity_Location* origin = nullptr;
  Activity_Location* next_location = nullptr;
  Vehicle_Type_Keys mode = {};       // to the activity
  Vehicle_Type_Keys next_mode = {};  // on from it
  float time = 0;                    // seconds; that of the skims

  // In minutes from the origin: near zones lie within the first, far ones between the two.
  float near_limit = 20;
  float far_limit = 120;
};

// What the schedule leaves room for. In a household with fewer cars than drivers it draws whether the person has one.
Search_Area search_area_for(Person& person, const Activity_Plan& plan);

// For who finds no place, as at hours when no bus runs. The mode that a plan has settled on stays. False if that
// changes nothing.
bool cycle_instead_of_bus(const Activity_Plan& plan, Search_Area& area);

}  // namespace velmora
