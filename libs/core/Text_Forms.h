// One-line texts of values, lists and maps, for log messages and the options-usage report.
#pragma once

#include <map>
#include <ranges>
#include <sstream>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/Units.h"

namespace velmora {

// "(1,2)"
inline std::string to_string(const std::pair<int, int>& pair) {
  return '(' + std::to_string(pair.first) + ',' + std::to_string(pair.second) + ')';
}

// What follows the number of a quantity.
constexpr std::string_view unit_text(Seconds) { return " s"; }
constexpr std::string_view unit_text(Minutes) { return " mins"; }
constexpr std::string_view unit_text(Hours) { return " hr"; }
constexpr std::string_view unit_text(Meters) { return " m"; }
constexpr std::string_view unit_text(Kilometers_Per_Hour) { return " kph"; }
constexpr std::string_view unit_text(Watt_Hours_Per_Mile) { return " whpm"; }
constexpr std::string_view unit_text(Dollars_Per_Hour) { return " dph"; }

// "3600 s" for a quantity, an address for a pointer, and the forms of this file for pairs, lists and maps.
template <class Value>
std::string text_of(const Value& value);

// "[1, 2, 3]" with the separator ", ".
template <std::ranges::range Container>
std::string to_string_container(const Container& container, const std::string& separator) {
  std::string text = "[";
  bool first = true;
  for (const auto& element : container) {
    if (!std::exchange(first, false)) text += separator;
    text += text_of(element);
  }
  return text + ']';
}

template <std::ranges::range Container>
std::string to_string(const Container& container, const std::string& separator) {
  return to_string_container(container, separator);
}

// "{a:1.000000,b:0.500000}"; truth values read 1 and 0.
template <class Value>
std::string to_string(const std::map<std::string, Value>& map) {
  std::string text = "{";
  for (const auto& [key, value] : map) {
    if (text.size() > 1) text += ',';
    text += key + ':' + text_of(value);
  }
  return text + '}';
}

template <class Value>
std::string text_of(const Value& value) {
  if constexpr (std::is_convertible_v<Value, std::string>) {
    return value;
  } else if constexpr (std::is_arithmetic_v<Value>) {
    return std::to_string(value);
  } else if constexpr (units::traits::is_unit_t<Value>::value) {
    return units::detail::to_string(value.value()).append(unit_text(value));
  } else if constexpr (std::is_pointer_v<Value>) {
    return (std::ostringstream() << static_cast<const void*>(value)).str();
  } else {
    return to_string(value);
  }
}

template <class Element>
std::string text_of(const std::vector<Element>& list) {
  return to_string_container(list, ", ");
}

// The value under `key`; a fatal error with `message` if there is none.
template <class Map>
typename Map::mapped_type getOrThrow(const Map& map, const typename Map::key_type& key, const std::string& message) {
  const auto entry = map.find(key);
  if (entry == map.end()) THROW_FATAL_ERROR(message);
  return entry->second;
}

// The same values under converted keys. Where two keys convert to one, the first of them wins.
template <class Key, class Value, class Converter>
auto map_keys(const std::map<Key, Value>& map, Converter convert) {
  std::map<std::invoke_result_t<Converter, const Key&>, Value> result;
  for (const auto& [key, value] : map) result.emplace(convert(key), value);
  return result;
}

}  // namespace velmora
