#include "activity_simulator/choice/timing/Timing_Coefficients.h"

#include "scenario_manager/Coefficient_File.h"

namespace velmora {
namespace {

constexpr std::array constant_rows = {
    QUENDAR_COEFFICIENT(Purpose_Constants, EAT_OUT),    QUENDAR_COEFFICIENT(Purpose_Constants, ERRANDS),
    QUENDAR_COEFFICIENT(Purpose_Constants, HEALTHCARE), QUENDAR_COEFFICIENT(Purpose_Constants, LEISURE),
    QUENDAR_COEFFICIENT(Purpose_Constants, PERSONAL),   QUENDAR_COEFFICIENT(Purpose_Constants, RELIGIOUS),
    QUENDAR_COEFFICIENT(Purpose_Constants, SERVICE),    QUENDAR_COEFFICIENT(Purpose_Constants, SHOP_MAJOR),
    QUENDAR_COEFFICIENT(Purpose_Constants, SHOP_OTHER), QUENDAR_COEFFICIENT(Purpose_Constants, SOCIAL),
};

constexpr std::array shift_rows = {
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMPEAK_AGE_60),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMPEAK_FLEX_DURATION),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMPEAK_FLEX_START),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMPEAK_HH_WORKERS),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMPEAK_PARTY_JOINT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMPEAK_TT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMOFFPEAK_CONSTANT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMOFFPEAK_MODE_PASSENGER),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMOFFPEAK_OCCUPANCY),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMOFFPEAK_STUDENT_FULLTIME),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMOFFPEAK_TT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMOFFPEAK_TTV),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_AMOFFPEAK_WORK_PARTTIME),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMOFFPEAK_CONSTANT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMOFFPEAK_INCOME_LOW),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMOFFPEAK_MODE_TRANSIT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMOFFPEAK_OCCUPANCY),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMOFFPEAK_TT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMPEAK_CONSTANT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMPEAK_FLEX_START),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMPEAK_HH_WORKERS),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMPEAK_INCOME_HIGH),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMPEAK_OCCUPANCY),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMPEAK_TT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_PMPEAK_WORK_FULLTIME),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_EVENING_CONSTANT),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_EVENING_DEGREE_COLLEGE),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_EVENING_INCOME_LOW),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_EVENING_TELEWORK),
    QUENDAR_COEFFICIENT(Timing_Coefficients, S_EVENING_TT),
};

constexpr By_Timing_Period<const char*> prefixes = {"C_AMPEAK_", "C_AMOFFPEAK_", "C_PMOFFPEAK_",
                                                    "C_PMPEAK_", "C_EVENING_",   "C_NIGHT_"};

}  // namespace

void read(Coefficient_File& file, Timing_Coefficients& coefficients) {
  for (std::size_t period = 0; period < prefixes.size(); ++period)
    file.read(coefficients.constants[period], constant_rows, prefixes[period]);
  file.read(coefficients, shift_rows);
}

}  // namespace velmora
