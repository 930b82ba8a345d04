// Conversions between the units of the database and those of the traffic model. Times are rounded to whole seconds
// from their results, so the order of the operations matters.
#pragma once

namespace velmora {

// The spacing of vehicles in a jam is reckoned with a rounded mile.
inline constexpr float meters_in_a_jam_mile = 1609;

constexpr float to_mph(float meters_per_second) { return meters_per_second * 3125 / 1397; }
constexpr float to_meters_per_second(float mph) { return mph * 1397 / 3125; }
constexpr float meters_to_miles(float meters) { return meters * 125 / 201168; }
constexpr float miles_to_meters(float miles) { return miles * 201168 / 125; }
constexpr float meters_to_feet(float meters) { return meters * 1250 / 381; }
constexpr float feet_to_meters(float feet) { return feet * 381 / 1250; }
constexpr float to_per_mile(float per_meter) { return miles_to_meters(per_meter); }
constexpr float to_per_meter(float per_mile) { return meters_to_miles(per_mile); }

}  // namespace velmora
