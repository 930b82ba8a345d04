#include "activity_simulator/choice/timing/Timing_Utility.h"

#include <cmath>
#include <limits>

namespace velmora {
namespace {

constexpr float no_way = std::numeric_limits<float>::max();

constexpr struct {
  ACTIVITY_TYPES type;
  float Purpose_Constants::*constant;
} purposes[] = {
    {ACTIVITY_TYPES::SHOP_MAJOR, &Purpose_Constants::_SHOP_MAJOR},
    {ACTIVITY_TYPES::SHOP_OTHER, &Purpose_Constants::_SHOP_OTHER},
    {ACTIVITY_TYPES::SERVICE, &Purpose_Constants::_SERVICE},
    {ACTIVITY_TYPES::HEALTHCARE, &Purpose_Constants::_HEALTHCARE},
    {ACTIVITY_TYPES::PERSONAL, &Purpose_Constants::_PERSONAL},
    {ACTIVITY_TYPES::ERRANDS, &Purpose_Constants::_ERRANDS},
    {ACTIVITY_TYPES::EAT_OUT, &Purpose_Constants::_EAT_OUT},
    {ACTIVITY_TYPES::RELIGIOUS_CIVIC, &Purpose_Constants::_RELIGIOUS},
    {ACTIVITY_TYPES::LEISURE, &Purpose_Constants::_LEISURE},
    {ACTIVITY_TYPES::RECREATION, &Purpose_Constants::_LEISURE},
    {ACTIVITY_TYPES::SOCIAL, &Purpose_Constants::_SOCIAL},
};

float constant_of(ACTIVITY_TYPES type, const Purpose_Constants& constants) {
  for (const auto& purpose : purposes)
    if (purpose.type == type) return constants.*purpose.constant;
  return 0;
}

// With one finite value for all that is unavailable, two such periods differ by 0 rather than by NaN.
By_Timing_Period<float> comparable(By_Timing_Period<float> values) {
  for (float& value : values)
    if (!(value < no_way)) value = no_way;
  return values;
}

// How much the other periods do better than `period` in one attribute.
float regret(Timing_Period period, float coefficient, const By_Timing_Period<float>& values) {
  double sum = 0;
  for (std::size_t other = 0; other < values.size(); ++other)
    if (other != period) sum += std::log(1.0 + std::exp(coefficient * (values[other] - values[period])));
  return static_cast<float>(sum);
}

}  // namespace

By_Timing_Period<float> timing_utilities(const Timing_Context& x, const Timing_Coefficients& b) {
  const By_Timing_Period<float> time = comparable(x.travel_minutes);
  const auto constant = [&](Timing_Period period) { return constant_of(x.activity_type, b.constants[period]); };

  By_Timing_Period<float> u;
  u[AMPEAK] = constant(AMPEAK) + b._S_AMPEAK_AGE_60 * x.age_60 + b._S_AMPEAK_HH_WORKERS * x.hh_workers +
              b._S_AMPEAK_FLEX_START * x.flex_start + b._S_AMPEAK_FLEX_DURATION * x.flex_duration +
              b._S_AMPEAK_PARTY_JOINT * x.party_joint - regret(AMPEAK, b._S_AMPEAK_TT, time);
  u[AMOFFPEAK] = constant(AMOFFPEAK) + b._S_AMOFFPEAK_CONSTANT + b._S_AMOFFPEAK_WORK_PARTTIME * x.work_parttime +
                 b._S_AMOFFPEAK_STUDENT_FULLTIME * x.student_fulltime +
                 b._S_AMOFFPEAK_MODE_PASSENGER * x.mode_passenger - regret(AMOFFPEAK, b._S_AMOFFPEAK_TT, time) -
                 regret(AMOFFPEAK, b._S_AMOFFPEAK_TTV, comparable(x.variability)) -
                 regret(AMOFFPEAK, b._S_AMOFFPEAK_OCCUPANCY, x.busy_share);
  u[PMOFFPEAK] = constant(PMOFFPEAK) + b._S_PMOFFPEAK_CONSTANT + b._S_PMOFFPEAK_INCOME_LOW * x.income_low +
                 b._S_PMOFFPEAK_MODE_TRANSIT * x.mode_transit - regret(PMOFFPEAK, b._S_PMOFFPEAK_TT, time) -
                 regret(PMOFFPEAK, b._S_PMOFFPEAK_OCCUPANCY, x.busy_share);
  u[PMPEAK] = constant(PMPEAK) + b._S_PMPEAK_CONSTANT + b._S_PMPEAK_WORK_FULLTIME * x.work_fulltime +
              b._S_PMPEAK_INCOME_HIGH * x.income_high + b._S_PMPEAK_HH_WORKERS * x.hh_workers +
              b._S_PMPEAK_FLEX_START * x.flex_start - regret(PMPEAK, b._S_PMPEAK_TT, time) -
              regret(PMPEAK, b._S_PMPEAK_OCCUPANCY, x.busy_share);
  u[EVENING] = constant(EVENING) + b._S_EVENING_CONSTANT + b._S_EVENING_TELEWORK * x.telework +
               b._S_EVENING_INCOME_LOW * x.income_low + b._S_EVENING_DEGREE_COLLEGE * x.degree_college -
               regret(EVENING, b._S_EVENING_TT, time);
  u[NIGHT] = time[NIGHT] < no_way ? constant(NIGHT) : std::numeric_limits<float>::lowest();
  return u;
}

}  // namespace velmora
