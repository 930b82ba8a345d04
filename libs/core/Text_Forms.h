// One-line texts of lists, maps and pairs, for log messages and the options-usage report.
// The text of a single quantity, "3600 s", is the units library's `units::time::to_string`.
#pragma once

#include <map>
#include <ranges>
#include <sstream>
#include <string>
#include <type_traits>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Units.h"

namespace velmora {

// "(1,2)"
inline std::string to_string(const std::pair<int, int>& pair) {
  return '(' + std::to_string(pair.first) + ',' + std::to_string(pair.second) + ')';
}

namespace detail {

template <class Element>
std::string element_text(const Element& element) {
  if constexpr (std::is_convertible_v<Element, std::string>) {
    return element;
  } else if constexpr (std::is_arithmetic_v<Element>) {
    return std::to_string(element);
  } else if constexpr (std::is_same_v<Element, Minutes>) {
    return units::detail::to_string(element.value()) + " mins";
  } else if constexpr (units::traits::is_unit_t<Element>::value) {
    return units::time::to_string(element);
  } else if constexpr (std::is_pointer_v<Element>) {
    return (std::ostringstream() << static_cast<const void*>(element)).str();
  } else {
    return to_string(element);
  }
}

}  // namespace detail

// "[1, 2, 3]" with the separator ", ".
template <std::ranges::range Container>
std::string to_string_container(const Container& container, const std::string& separator) {
  std::string text = "[";
  bool first = true;
  for (const auto& element : container) {
    if (!std::exchange(first, false)) text += separator;
    text += detail::element_text(element);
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
    text += key + ':' + detail::element_text(value);
  }
  return text + '}';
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
