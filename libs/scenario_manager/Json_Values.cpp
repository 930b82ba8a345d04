/*
 * Converts JSON values to the types of options without bending one type into another: a number is
 * no bool, and a quoted number is no number. The int, float and double overloads share number_of,
 * and paths go through the string overload.
 */
#include "scenario_manager/Json_Values.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <cfloat>
#include <climits>
#include <cmath>
#include <optional>

#include "core/Fatal_Error.h"

namespace velmora {
namespace {

// An integer beyond 32 bits, such as 3000000000, is neither Int nor Double to rapidjson and gives
// nullopt. 0.1 comes back as the float nearest to it. Numbers too large for a float skip the cast,
// which would be undefined for them.
std::optional<double> number_of(const Json& json) {
  if (json.IsInt()) return json.GetInt();
  if (!json.IsDouble()) return std::nullopt;
  const double number = json.GetDouble();
  return std::abs(number) <= FLT_MAX ? static_cast<float>(number) : number;
}

}  // namespace

void refuse(const Json& json, std::string_view key, std::string_view expected) {
  // GetString may be called on strings only, so for other types the brackets stay empty.
  THROW_FATAL_ERROR(key << " is not set as " << expected << ". (" << (json.IsString() ? json.GetString() : "") << ')');
}

void convert(const Json& json, std::string_view key, bool& value) {
  if (!json.IsBool()) refuse(json, key, "bool value");
  value = json.GetBool();
}

void convert(const Json& json, std::string_view key, int& value) {
  const std::optional<double> number = number_of(json);
  if (!number) refuse(json, key, "integer (or float) value");
  // The range is tested before the cast, which is undefined outside it. 3.0 passes as 3; 2.5
  // becomes 2, differs and is fatal; 1e10 is replaced by INT_MIN, and so differs as well.
  const bool fits = *number >= INT_MIN && *number <= INT_MAX;
  value = fits ? static_cast<int>(*number) : INT_MIN;
  if (value != *number)
    THROW_FATAL_ERROR(key << "is not an integer value and converting to int results in information loss. Value "
                          << *number << " would be converted to " << value);
}

// Bypasses number_of, so large values keep every digit, but -5 and 5.0 are both refused.
void convert(const Json& json, std::string_view key, std::uint64_t& value) {
  if (!json.IsUint64()) refuse(json, key, "unsigned long value");
  value = json.GetUint64();
}

void convert(const Json& json, std::string_view key, float& value) {
  double number = 0;
  convert(json, key, number);
  value = static_cast<float>(number);
}

void convert(const Json& json, std::string_view key, double& value) {
  const std::optional<double> number = number_of(json);
  if (!number) refuse(json, key, "double value");
  value = *number;
}

void convert(const Json& json, std::string_view key, std::string& value) {
  if (!json.IsString()) refuse(json, key, "string value");
  value = json.GetString();
}

void convert(const Json& json, std::string_view key, std::filesystem::path& value) {
  std::string text;
  convert(json, key, text);
  value = text;
}

std::string json_text(const Json& json) {
  rapidjson::StringBuffer text;
  rapidjson::Writer<rapidjson::StringBuffer> writer(text);
  json.Accept(writer);
  return text.GetString();
}

}  // namespace velmora
