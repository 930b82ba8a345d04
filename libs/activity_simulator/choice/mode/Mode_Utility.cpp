/*
 * Turns the variables of a trip into one number per mode, a sum of terms that are each a
 * coefficient times a variable. `mode_utility` builds a `Utilities` for the trip, whose
 * constructor picks the numbers for the purpose and adjusts the bus for the suburbs, and then
 * calls the formula of the mode. `print_terms` builds the same object, so the parameters it writes
 * include those adjustments. Nothing is kept between calls.
 */
#include "activity_simulator/choice/mode/Mode_Utility.h"

#include <ostream>

#include "activity_simulator/choice/mode/Value_Of_Time.h"
#include "core/Fatal_Error.h"

namespace velmora {
namespace {

// Everybody counts as licensed.
constexpr float has_licence = 1;

// Those of `Mode_Coefficients` that differ by purpose.
struct Purpose_Terms {
  // `terms_of` fills these by position and all are floats, so a change of their order here must be
  // made there too; the compiler wouldn't notice a swap.
  float walk_to_bus_in_suburbs;
  float tnc_and_ride_constant;
  float tnc_and_ride_in_vehicle;
  float tnc_and_ride_wait;
};

Purpose_Terms terms_of(Trip_Purpose purpose, const Mode_Coefficients& b) {
  if (purpose == HBO)
    return {b._HBO_PT_Walk_In_Suburbs, b._HBO_ASC_TNC_AND_RIDE, b._HBO_bIVTT_tncAcEg,
            b._HBO_bInitWait_TransferTime_tncXit};
  // Trips that don't start at home have a constant and a suburban term of their own, but share the
  // in-vehicle and wait coefficients of HBW.
  return {purpose == HBW ? b._HBW_PT_Walk_In_Suburbs : b._NHB_PT_Walk_In_Suburbs,
          purpose == HBW ? b._HBW_ASC_TNC_AND_RIDE : b._NHB_ASC_TNC_AND_RIDE, b._HBW_bIVTT_tncAcEg,
          b._HBW_bInitWait_TransferTime_tncXit};
}

// The formulas, a mode each: `x` is the trip, `d` the drawn parameters, `b` the coefficients of all.
class Utilities {
 public:
  Utilities(const Trip_Variables& trip, const Drawn_Mode_Parameters& drawn, const Mode_Coefficients& coefficients)
      : x(trip), d(drawn), b(coefficients), purpose(terms_of(x.purpose, b)), asc(d.constants[x.purpose]) {
    // Outside the suburbs the constants stay as drawn and the multiplier stays 1.
    if (!x.in_suburbs) return;
    asc._ASC_PT_Walk += purpose.walk_to_bus_in_suburbs;
    bus_time_multiplier = b._bTT_multiplier_suburb;
  }

  // The driver bears the whole cost. With 6 dollars for parking, 2 for tolls and 2 for operation,
  // `auto_cost` gives 10, while the two modes of riding along count 5 through `ride_cost`.
  float drive() const {
    return d._b_IVTT_Auto * x.auto_time + asc._ASC_Auto + x.cost_coefficient * x.auto_cost() +
           b._b_RoadNtwkDensityAtDestBG_Auto * x.road_density;
  }

  // The flags are bools that count as 0 or 1 in the products, so the age term is either its full
  // coefficient or nothing.
  float get_a_ride() const {
    return d._b_IVTT_GetRide * x.auto_time + asc._ASC_GetRide + b._b_RoadNtwkDensityAtDestBG_GetRide * x.road_density +
           x.cost_coefficient * x.ride_cost() + b._b_Age_GetRide * x.under_35;
  }

  // Time weighs the same as in `get_a_ride`, and only the constant, the road density and the
  // licence term set the two apart, besides the age term that is missing here. As `has_licence` is
  // 1, its coefficient acts as a second constant.
  float ride_with_household() const {
    return d._b_IVTT_GetRide * x.auto_time + asc._ASC_GetRide_HH +
           b._b_RoadNtwkDensityAtDestBG_GetRide_HH * x.road_density + x.cost_coefficient * x.ride_cost() +
           b._b_Has_License_GetDrive_HH * has_licence;
  }

  float taxi() const {
    return d._b_IVTT_Taxi * x.taxi_time + asc._ASC_Taxi + x.cost_coefficient * x.taxi_fare +
           d._b_Wait_Taxi * x.taxi_wait + b._b_Has_Household_Vehicle_Taxi * x.has_household_vehicle +
           b._b_Has_License_Taxi * has_licence + b._b_EduBachGradProf_Taxi * x.has_degree + b._b_Age_Taxi * x.under_35 +
           b._b_RoadNtwkDensityAtDestBG_Taxi * x.road_density + b._b_ActivityDensityAtDestBG_Taxi * x.activity_density;
  }

  float walk() const {
    return d._b_IVTT_Walk * x.walk_time + asc._ASC_Walk + b._b_EduBachGradProf_Walk * x.has_degree +
           b._b_RoadNtwkDensityAtDestBG_Walk * x.road_density + b._b_Age_Walk * x.under_35;
  }

  float bike() const {
    return d._b_IVTT_Bike * x.bike_time + asc._ASC_Bike + b._b_EduBachGradProf_Bike * x.has_degree +
           b._b_RoadNtwkDensityAtDestBG_Bike * x.road_density + b._b_Age_Bike * x.under_35 +
           b._b_female_bike * x.female + b._b_ActivityDensityAtDestBG_Bike * x.activity_density;
  }

  // The transit modes are summed in double precision, as their transfers are.
  double bus() const {
    const Transit_Variables& t = x.bus;
    return d._b_IVTT_PT * (t.in_vehicle + t.transfers) * bus_time_multiplier + asc._ASC_PT_Walk +
           x.cost_coefficient * t.cost + d._b_IVTT_Walk * t.walk * bus_time_multiplier +
           d._b_Wait_PT * t.wait * bus_time_multiplier + b._b_Age_PT_Walk * x.under_35 +
           b._b_ActivityDensityAtDestBG_PT_Walk * x.activity_density;
  }

  // The drive to the station weighs like time in one's own car and the walk like a walk, so only
  // the ride, the transfers and the wait use the transit coefficients.
  double park_and_ride() const {
    const Transit_Variables& t = x.park_and_ride;
    return d._b_IVTT_PT * (t.in_vehicle + t.transfers) + asc._ASC_PT_PnR + d._b_IVTT_Walk * t.walk +
           d._b_Wait_PT * t.wait + d._b_IVTT_Auto * t.drive + x.cost_coefficient * t.cost +
           b._b_ActivityDensityAtDestBG_PT_PnR * x.activity_density;
  }

  double rail() const {
    const Transit_Variables& t = x.rail;
    return d._b_IVTT_Rail * (t.in_vehicle + t.transfers) + asc._ASC_Rail_Walk + x.cost_coefficient * t.cost +
           d._b_IVTT_Walk * t.walk + d._b_Wait_Rail * t.wait + b._b_Age_Rail_Walk * x.under_35;
  }

  double park_and_rail() const {
    const Transit_Variables& t = x.park_and_rail;
    return d._b_IVTT_Rail * (t.in_vehicle + t.transfers) + asc._ASC_Rail_PnR + d._b_IVTT_Walk * t.walk +
           d._b_Wait_Rail * t.wait + d._b_IVTT_Auto * t.drive + x.cost_coefficient * t.cost +
           b._b_ActivityDensityAtDestBG_Rail_PnR * x.activity_density;
  }

  // The drive is in a hailed car and weighs like taxi time. The constant comes from the purpose
  // terms, since `Mode_Constants` has none for this mode.
  double tnc_and_ride() const {
    const Transit_Variables& t = x.tnc_and_ride;
    return d._b_IVTT_Taxi * t.drive + purpose.tnc_and_ride_constant +
           purpose.tnc_and_ride_in_vehicle * (t.in_vehicle + t.transfers) + purpose.tnc_and_ride_wait * t.wait +
           d._b_IVTT_Walk * t.walk + x.cost_coefficient * t.cost;
  }

  // `asc` is the adjusted copy, so for a suburban trip the printed ASC_PT_Walk already holds the
  // suburban term.
  void print_parameters(std::ostream& stream) const {
    stream << ", bTT_multiplier=" << bus_time_multiplier << ", paramaters: " << asc
           << ", ASC_TNC_AND_RIDE=" << purpose.tnc_and_ride_constant
           << ", PT_Walk_In_Suburbs=" << b._HBW_PT_Walk_In_Suburbs << d << b
           << ", mon_cost_this_act/log(hhinc)=" << x.cost_coefficient;
  }

 private:
  // The first three are references, so the object must not outlive the arguments it was built
  // from.
  const Trip_Variables& x;
  const Drawn_Mode_Parameters& d;
  const Mode_Coefficients& b;
  // Members are initialised in the order of declaration: this one reads `x` and `b`, and `asc`
  // reads `x` and `d`, so both must stay below the references.
  const Purpose_Terms purpose;
  // A copy, because the suburban term is added to it while the drawn parameters are shared by
  // other calls.
  Mode_Constants asc;
  float bus_time_multiplier = 1;
};

// A template because `transfers` is a double and the other terms are floats. The label goes before
// each mode's name: "wait_" gives wait_PT_Walk, wait_PT_PnR and so on.
template <class Value>
void print_transit(std::ostream& stream, const char* label, const Trip_Variables& x, Value Transit_Variables::*term) {
  stream << ", " << label << "PT_Walk=" << x.bus.*term << ", " << label << "PT_PnR=" << x.park_and_ride.*term << ", "
         << label << "Rail_Walk=" << x.rail.*term << ", " << label << "Rail_PnR=" << x.park_and_rail.*term;
}

}  // namespace

float mode_utility(Vehicle_Type_Keys mode, const Trip_Variables& trip, const Drawn_Mode_Parameters& drawn,
                   const Mode_Coefficients& coefficients) {
  using enum Vehicle_Type_Keys;
  // The trip, the drawn parameters and the coefficients must belong together: `cost_coefficient`
  // comes with the trip and isn't derived here.
  const Utilities utility(trip, drawn, coefficients);
  if (mode == SOV) return utility.drive();
  if (mode == HOV) return utility.get_a_ride();
  if (mode == household_ride) return utility.ride_with_household();
  if (mode == TAXI) return utility.taxi();
  if (mode == WALK) return utility.walk();
  if (mode == BIKE) return utility.bike();
  if (mode == BUS) return static_cast<float>(utility.bus());
  if (mode == PARK_AND_RIDE) return static_cast<float>(utility.park_and_ride());
  if (mode == RAIL) return static_cast<float>(utility.rail());
  if (mode == PARK_AND_RAIL) return static_cast<float>(utility.park_and_rail());
  if (mode == TNC_AND_RIDE) return static_cast<float>(utility.tnc_and_ride());
  // Reached by every mode without a formula above, such as MICROM_NODOCK, so a new option of the
  // choice needs both a formula and a line here.
  THROW_FATAL_ERROR("UNKNOWN MODE TYPE.");
}

void print_terms(std::ostream& stream, const Trip_Variables& x, const Drawn_Mode_Parameters& drawn,
                 const Mode_Coefficients& coefficients) {
  stream << ", IN_suburbs=" << x.in_suburbs << ", eduBachGradProf=" << x.has_degree << ", Age_Under_35=" << x.under_35
         << ", dDensNet=" << x.road_density << ", actDens=" << x.activity_density
         << ", Has_HH_Vehicle=" << x.has_household_vehicle << ", Has_Lic=" << has_licence << ", fem=" << x.female
         << ", IVT_Bike=" << x.bike_time << ", Effective_IVT_Auto=" << x.auto_time << ", IVT_Taxi=" << x.taxi_time
         << ", IVT_Walk=" << x.walk_time;
  print_transit(stream, "IVT_", x, &Transit_Variables::in_vehicle);
  stream << ", wait_Taxi=" << x.taxi_wait;
  print_transit(stream, "wait_", x, &Transit_Variables::wait);
  print_transit(stream, "walk_", x, &Transit_Variables::walk);
  stream << ", auto_time_PT_PnR=" << x.park_and_ride.drive << ", auto_time_Rail_PnR=" << x.park_and_rail.drive
         << ", mc_Auto=" << x.auto_cost() << ", mc GetRide=" << x.ride_cost() << ", mc_Taxi=" << x.taxi_fare;
  print_transit(stream, "mc_", x, &Transit_Variables::cost);
  stream << ", mc car drive=" << x.toll << ", mc car park=" << x.parking_cost << ", mc car op=" << x.operating_cost;
  print_transit(stream, "xfer ", x, &Transit_Variables::transfers);
  Utilities(x, drawn, coefficients).print_parameters(stream);
}

}  // namespace velmora
