// Typed quantities, all backed by a float. This is the only header that includes the units library: each of its
// dimensions costs compile time, so only those in use are switched on.
#pragma once

#define UNIT_LIB_DEFAULT_TYPE float
#define DISABLE_PREDEFINED_UNITS
#define ENABLE_PREDEFINED_TIME_UNITS
#define ENABLE_PREDEFINED_LENGTH_UNITS
#define ENABLE_PREDEFINED_AREA_UNITS
#define ENABLE_PREDEFINED_VELOCITY_UNITS
#include <units.h>

namespace units::money {
// The library has no slot for money, so it takes that of luminous intensity, which a traffic model never needs.
using money_unit = category::luminous_intensity_unit;
using cents = unit<std::ratio<1>, money_unit>;
using dollars = unit<std::ratio<100>, cents>;
}  // namespace units::money

namespace velmora {

using Milliseconds = units::time::millisecond_t;
using Seconds = units::time::second_t;
using Minutes = units::time::minute_t;
using Hours = units::time::hour_t;

using Meters = units::length::meter_t;
using Feet = units::length::foot_t;
using Miles = units::length::mile_t;

using Square_Meters = units::area::square_meter_t;
using Square_Feet = units::area::square_foot_t;
using Acres = units::area::acre_t;

using Meters_Per_Second = units::velocity::meters_per_second_t;
using Feet_Per_Second = units::velocity::feet_per_second_t;
using Miles_Per_Hour = units::velocity::miles_per_hour_t;
using Kilometers_Per_Hour = units::velocity::kilometers_per_hour_t;

using Cents = units::unit_t<units::money::cents>;
using Dollars = units::unit_t<units::money::dollars>;
using Dollars_Per_Hour = units::unit_t<units::compound_unit<units::money::dollars, units::inverse<units::time::hours>>>;

// Energy over distance is a force: 3600 J over 1609.344 m.
using Watt_Hours_Per_Mile = units::unit_t<units::unit<std::ratio<3600000, 1609344>, units::category::force_unit>>;

}  // namespace velmora
