#include "activity_simulator/choice/parking/Parking_Utility.h"

#include <cmath>

#include "activity_simulator/choice/Choice_Units.h"
#include "core/Fatal_Error.h"

namespace velmora {
namespace {

float on_street_utility(const Parking_Choice_Option& place, const Parking_Context& x, const Facility_Coefficients& b,
                        float constant) {
  return b._age_60p * x.age_above_60 + b._hhsize * x.household_size + b._female * x.female +
         b._dist * kilometres_of_miles(place.distance) + constant + b._fee * place.cost + b._depart_pk * x.peak +
         b._urg * x.urgent + b._emp_dens * x.employment_density + b._pop_dens * x.population_density;
}

float garage_utility(const Parking_Choice_Option& garage, const Parking_Context& x, const Facility_Coefficients& b) {
  float distance = kilometres_of_miles(garage.distance);
  if (garage.has_escooters) distance = distance * x.walk_speed / x.bike_speed;
  if (std::isinf(distance)) THROW_FATAL_ERROR("Distance is inf" << distance);
  if (std::isnan(distance)) THROW_FATAL_ERROR("Distance is nan" << distance);
  return b._emp_dens * x.employment_density + b._hhsize * x.household_size + b._female * x.female + b._dist * distance +
         b._fee * garage.cost + b._depart_pk * x.peak + b._urg * x.urgent + b._age_60p * x.age_above_60 +
         b._pop_dens * x.population_density;
}

}  // namespace

float parking_utility(const Parking_Choice_Option& option, const Parking_Context& context,
                      const Parking_Coefficients& coefficients) {
  if (option.parking_option_type == Parking_Option_Type::garage_nest) return 0;
  if (option.parking_option_type == Parking_Option_Type::garage)
    return garage_utility(option, context, coefficients.garage);
  return on_street_utility(option, context, coefficients.on_street, coefficients._Const_OS);
}

}  // namespace velmora
