// Quantities that know their unit, each stored as a float. Only this header includes the units library. Each kind of
// unit that it switches on costs compile time, so it leaves out those that nobody uses.
#pragma once

#define UNIT_LIB_DEFAULT_TYPE float
#define DISABLE_PREDEFINED_UNITS
#define ENABLE_PREDEFINED_TIME_UNITS
#define ENABLE_PREDEFINED_LENGTH_UNITS
#define ENABLE_PREDEFINED_VELOCITY_UNITS
#include <units.h>

namespace units::money {
// The library has no slot for money, so it takes that of luminous intensity, which a traffic model never needs.
using money_unit = category::luminous_intensity_unit;
using dollars = unit<std::ratio<1>, money_unit>;
}  // namespace units::money

namespace velmora {

using Milliseconds = units::time::millisecond_t;
using Seconds = units::time::second_t;
using Minutes = units::time::minute_t;
using Hours = units::time::hour_t;

using Meters = units::length::meter_t;

using Kilometers_Per_Hour = units::velocity::kilometers_per_hour_t;

using Dollars = units::unit_t<units::money::dollars>;
using Dollars_Per_Hour = units::unit_t<units::compound_unit<units::money::dollars, units::inverse<units::time::hours>>>;

// Energy over distance is a force: 3600 J over 1609.344 m.
using Watt_Hours_Per_Mile = units::unit_t<units::unit<std::ratio<3600000, 1609344>, units::category::force_unit>>;

}  // namespace velmora
