// From a JSON value to that of an option. A value of another type is a fatal error that names the key.
#pragma once

#include <rapidjson/document.h>

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/Units.h"

namespace velmora {

using Json = rapidjson::Value;

[[noreturn]] void refuse(const Json& json, std::string_view key, std::string_view expected);

// Fractions are rounded to single precision, for a double too. Integers have to fit 32 bits, but for the unsigned type.
void convert(const Json& json, std::string_view key, bool& value);
void convert(const Json& json, std::string_view key, int& value);
void convert(const Json& json, std::string_view key, std::uint64_t& value);
void convert(const Json& json, std::string_view key, float& value);
void convert(const Json& json, std::string_view key, double& value);
void convert(const Json& json, std::string_view key, std::string& value);
void convert(const Json& json, std::string_view key, std::filesystem::path& value);

// A quantity stands in the file as the number in its own unit.
template <class Quantity>
requires units::traits::is_unit_t<Quantity>::value void convert(const Json& json, std::string_view key,
                                                                Quantity& value) {
  float number = 0;
  convert(json, key, number);
  value = Quantity(number);
}

template <class Element>
void convert(const Json& json, std::string_view key, std::vector<Element>& list) {
  if (!json.IsArray()) refuse(json, key, "Array value");
  for (const Json& element : json.GetArray()) convert(element, key, list.emplace_back());
}

template <class Value>
void convert(const Json& json, std::string_view key, std::map<std::string, Value>& map) {
  if (!json.IsObject()) refuse(json, key, "Key,Value object");
  for (const auto& member : json.GetObject()) convert(member.value, key, map[member.name.GetString()]);
}

// The value as it may stand in a file.
std::string json_text(const Json& json);

}  // namespace velmora
