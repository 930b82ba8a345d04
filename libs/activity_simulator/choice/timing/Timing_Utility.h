// What each period of the day is worth as the start of an activity.
#pragma once

#include "activity_simulator/activities/Activity_Types.h"
#include "activity_simulator/choice/timing/Timing_Coefficients.h"

namespace velmora {

// All that the utilities depend on.
struct Timing_Context {
  ACTIVITY_TYPES activity_type = ACTIVITY_TYPES::OTHER;
  bool age_60 = false;
  bool hh_workers = false;  // two or more
  bool income_low = false;
  bool income_high = false;
  bool student_fulltime = false;
  bool work_fulltime = false;
  bool work_parttime = false;
  bool degree_college = false;
  bool telework = false;
  bool flex_start = false;
  bool flex_duration = false;
  bool party_joint = false;  // despite the name: the activity involves nobody else
  bool mode_passenger = false;
  bool mode_transit = false;

  // In the first two, NaN and anything from the largest float up say that there is no way to go.
  By_Timing_Period<float> travel_minutes = {};
  By_Timing_Period<float> variability = {};
  By_Timing_Period<float> busy_share = {};
};

By_Timing_Period<float> timing_utilities(const Timing_Context& context, const Timing_Coefficients& coefficients);

}  // namespace velmora
