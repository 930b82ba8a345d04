#pragma once

namespace Vehicle_Components::Types {

// What all vehicles of a type have in common.
struct Vehicle_Characteristics {
  bool is_automated() const { return automation_level > 0; }

  float operating_cost_per_mile = 0;  // dollars
  int automation_level = 0;           // 0 none, 1 partial, 2 full
  bool connected = false;
  bool cooperative_cruise_control = false;  // such trucks follow each other more closely
};

}  // namespace Vehicle_Components::Types
