/*
 * Turns the texts of an event's keys and values into typed fields. The `set_variable` methods
 * compare the key with those of their kind and convert the value through shared helpers, which
 * report bad numbers with one common message. A conversion comes before its assignment, so a value
 * that throws leaves the field as it was. Keys are matched exactly, including their case.
 */
#include "traffic_simulator/events/Event_Kinds.h"

#include <cmath>
#include <stdexcept>

#include "scenario_manager/Name_Table.h"

namespace Network_Event_Components::Types {

Weather_Type_Keys weather_type_from_string(const std::string& text) {
  static constexpr velmora::Named<Weather_Type_Keys> names[] = {{CLEAR_DRY_PAVEMENT, "clear_dry_pavement"},
                                                                {CLEAR_WET_PAVEMENT, "clear_wet_pavement"},
                                                                {RAIN, "rain"},
                                                                {SNOW, "snow"},
                                                                {TEMPERATURE, "temperature"},
                                                                {WIND, "wind"},
                                                                {VISIBILITY, "visibility"}};
  if (const auto key = velmora::key_named(names, text)) return *key;
  // The message also lists the names that would have been accepted.
  throw std::invalid_argument("Unknown weather type: " + text + velmora::allowed_names(names));
}

}  // namespace Network_Event_Components::Types

namespace {

// The number with which the text starts: a unit may follow it.
template <class Convert>
auto leading_number(const std::string& text, Convert convert) {
  // Both a text without a number and one out of range end up at the throw below, since the
  // standard conversions report them with kinds of `std::logic_error`. The finite test is for
  // floats: `std::stof` accepts "inf" and "nan".
  try {
    if (const auto number = convert(text); std::isfinite(number)) return number;
  } catch (const std::logic_error&) {  // whose own message is only the name of the conversion
  }
  throw std::invalid_argument("a number that fits 32 bits is needed, not \"" + text + "\".");
}

// Reading stops at the first character that isn't part of a whole number, so "3.9" gives 3 and "12
// km" gives 12.
int integer(const std::string& text) {
  return leading_number(text, [](const std::string& digits) { return std::stoi(digits); });
}

float real(const std::string& text) {
  return leading_number(text, [](const std::string& digits) { return std::stof(digits); });
}

}  // namespace

void Weather_Network_Event::set_variable(const std::string& key, const std::string& value) {
  // Unlike the free text of the county, the type must be one of the known names, or this throws.
  if (key == "type") _weather_type = Network_Event_Components::Types::weather_type_from_string(value);
  if (key == "precipm") _precipitation = real(value);
  if (key == "snowdepthm") _snow_depth = real(value);
  if (key == "vism") _visibility = real(value);
  if (key == "county") _county = value;
  if (key == "temperature") _temperature = real(value);
  if (key == "wind") _wind_speed = real(value);
}

// The counts and the severity must start with a number; the other values are kept as they come,
// even when empty.
void Accident_Network_Event::set_variable(const std::string& key, const std::string& value) {
  if (key == "lanes") _lanes = integer(value);
  if (key == "lanes_closed") _lanes_closed = integer(value);
  if (key == "severity") _severity = integer(value);
  if (key == "accident_type") _accident_type = value;
  if (key == "vehicles") _vehicles = integer(value);
  if (key == "vehicle_type") _vehicle_type = value;
  if (key == "injury") _injury = value;
}

// The travel time loses any fraction, so "12.5" becomes 12, while the index keeps it.
void Congestion_Network_Event::set_variable(const std::string& key, const std::string& value) {
  if (key == "travel_time") _travel_time = integer(value);
  if (key == "slowdown_index") _slowdown_index = real(value);
}

void Lane_Closure_Network_Event::set_variable(const std::string& key, const std::string& value) {
  if (key == "lanes_closed") _lanes_closed = integer(value);
}
