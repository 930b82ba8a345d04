// The numbers of the model that chooses the period of the day in which an activity starts.
#pragma once

#include <array>

namespace velmora {

class Coefficient_File;

enum Timing_Period { AMPEAK, AMOFFPEAK, PMOFFPEAK, PMPEAK, EVENING, NIGHT };

template <class Value>
using By_Timing_Period = std::array<Value, NIGHT + 1>;

// The constants of one period. In the file the period stands before the name: "C_AMPEAK_EAT_OUT".
struct Purpose_Constants {
  float _EAT_OUT = 0;
  float _ERRANDS = 0;
  float _HEALTHCARE = 0;
  float _LEISURE = 0;
  float _PERSONAL = 0;
  float _RELIGIOUS = 0;
  float _SERVICE = 0;
  float _SHOP_MAJOR = 0;
  float _SHOP_OTHER = 0;
  float _SOCIAL = 0;
};

struct Timing_Coefficients {
  By_Timing_Period<Purpose_Constants> constants;

  float _S_AMPEAK_AGE_60 = 0;
  float _S_AMPEAK_FLEX_DURATION = 0;
  float _S_AMPEAK_FLEX_START = 0;
  float _S_AMPEAK_HH_WORKERS = 0;
  float _S_AMPEAK_PARTY_JOINT = 0;
  float _S_AMPEAK_TT = 0;
  float _S_AMOFFPEAK_CONSTANT = 0;
  float _S_AMOFFPEAK_MODE_PASSENGER = 0;
  float _S_AMOFFPEAK_OCCUPANCY = 0;
  float _S_AMOFFPEAK_STUDENT_FULLTIME = 0;
  float _S_AMOFFPEAK_TT = 0;
  float _S_AMOFFPEAK_TTV = 0;
  float _S_AMOFFPEAK_WORK_PARTTIME = 0;
  float _S_PMOFFPEAK_CONSTANT = 0;
  float _S_PMOFFPEAK_INCOME_LOW = 0;
  float _S_PMOFFPEAK_MODE_TRANSIT = 0;
  float _S_PMOFFPEAK_OCCUPANCY = 0;
  float _S_PMOFFPEAK_TT = 0;
  float _S_PMPEAK_CONSTANT = 0;
  float _S_PMPEAK_FLEX_START = 0;
  float _S_PMPEAK_HH_WORKERS = 0;
  float _S_PMPEAK_INCOME_HIGH = 0;
  float _S_PMPEAK_OCCUPANCY = 0;
  float _S_PMPEAK_TT = 0;
  float _S_PMPEAK_WORK_FULLTIME = 0;
  float _S_EVENING_CONSTANT = 0;
  float _S_EVENING_DEGREE_COLLEGE = 0;
  float _S_EVENING_INCOME_LOW = 0;
  float _S_EVENING_TELEWORK = 0;
  float _S_EVENING_TT = 0;
};

void read(Coefficient_File& file, Timing_Coefficients& coefficients);

}  // namespace velmora
