#include "scenario_manager/Options_File.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <climits>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <iomanip>
#include <map>
#include <sstream>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Text_Forms.h"
#include "core/Units.h"
#include "scenario_manager/Options_Document.h"

using namespace velmora;

namespace {

using Json = rapidjson::Value;

// The quantities that a file can hold, each as the number in its own unit.
template <class T>
constexpr std::string_view unit_text;
template <>
constexpr std::string_view unit_text<Kilometers_Per_Hour> = " kph";
template <>
constexpr std::string_view unit_text<Seconds> = " s";
template <>
constexpr std::string_view unit_text<Minutes> = " mins";
template <>
constexpr std::string_view unit_text<Hours> = " hr";
template <>
constexpr std::string_view unit_text<Meters> = " m";
template <>
constexpr std::string_view unit_text<Watt_Hours_Per_Mile> = " whpm";
template <>
constexpr std::string_view unit_text<Dollars_Per_Hour> = " dph";

template <class T>
concept Quantity = !unit_text<T>.empty();

[[noreturn]] void refuse(const Json& json, std::string_view key, std::string_view expected) {
  THROW_FATAL_ERROR(key << " is not set as " << expected << ". (" << (json.IsString() ? json.GetString() : "") << ')');
}

double in_single_precision(double number) { return std::abs(number) <= FLT_MAX ? static_cast<float>(number) : number; }

void convert(const Json& json, std::string_view key, bool& value) {
  if (!json.IsBool()) refuse(json, key, "bool value");
  value = json.GetBool();
}

void convert(const Json& json, std::string_view key, double& value) {
  if (!json.IsDouble() && !json.IsInt()) refuse(json, key, "double value");
  value = json.IsInt() ? json.GetInt() : in_single_precision(json.GetDouble());
}

void convert(const Json& json, std::string_view key, float& value) {
  double wide = 0;
  convert(json, key, wide);
  value = static_cast<float>(wide);
}

void convert(const Json& json, std::string_view key, int& value) {
  if (!json.IsDouble() && !json.IsInt()) refuse(json, key, "integer (or float) value");
  double number = 0;
  convert(json, key, number);
  const int whole = number >= INT_MIN && number <= INT_MAX ? static_cast<int>(number) : INT_MIN;
  if (whole != number)
    THROW_FATAL_ERROR(key << "is not an integer value and converting to int results in information loss. Value "
                          << number << " would be converted to " << whole);
  value = whole;
}

void convert(const Json& json, std::string_view key, std::uint64_t& value) {
  if (!json.IsUint64()) refuse(json, key, "unsigned long value");
  value = json.GetUint64();
}

void convert(const Json& json, std::string_view key, std::string& value) {
  if (!json.IsString()) refuse(json, key, "string value");
  value = json.GetString();
}

void convert(const Json& json, std::string_view key, std::filesystem::path& value) {
  std::string text;
  convert(json, key, text);
  value = std::move(text);
}

template <Quantity T>
void convert(const Json& json, std::string_view key, T& value) {
  float number = 0;
  convert(json, key, number);
  value = T(number);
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

template <class T>
std::string text_of(const T& value) {
  if constexpr (Quantity<T>)
    return units::detail::to_string(value.value()).append(unit_text<T>);
  else if constexpr (std::is_arithmetic_v<T>)
    return std::to_string(value);
  else if constexpr (std::is_convertible_v<T, std::string>)
    return value;
  else
    return to_string(value);
}

template <class Element>
std::string text_of(const std::vector<Element>& list) {
  return to_string_container(list, ", ");
}

auto csv_field(const std::string& text) { return std::quoted(text, '"', '"'); }

}  // namespace

Options_File::Options_File() : document_(std::make_unique<Document>()) {}

Options_File::Options_File(const std::filesystem::path& path, std::string_view role, Simplify simplify,
                           std::string_view required_field, std::string_view section)
    : filename_(path.string()) {
  if (path.empty()) THROW_FATAL_ERROR("option file for " << role << " was not specified");
  document_ = std::make_unique<Document>(path);
  if (!required_field.empty() && !has_parameter(required_field))
    THROW_FATAL_ERROR("Expected that " << filename_ << " would have field " << required_field);
  if (!section.empty()) {
    Log::debugStream() << "Simplifying to section: " << section;
    document_->filter_to_key(section);
  }
  if (simplify == OUTER_LEVEL)
    document_->simplify_outer_level();
  else if (simplify == ALL_LEVELS)
    document_->simplify_all_levels();
  else
    THROW_FATAL_ERROR("Unknown simplify level: " << simplify);
}

Options_File::Options_File(Options_File&&) noexcept = default;
Options_File::~Options_File() = default;

bool Options_File::has_parameter(std::string_view key) const { return document_->find(key) != nullptr; }

template <class T>
T Options_File::get_parameter(std::string_view key, T fallback) {
  if (has_parameter(key)) return get_parameter<T>(key);
  usage_records_.push_back({DEFAULT, std::string(key), text_of(fallback)});
  return fallback;
}

template <class T>
T Options_File::get_parameter(std::string_view key) {
  const Json* json = document_->find(key);
  if (!json) THROW_FATAL_ERROR("Required key '" << key << "' missing in file '" << filename_ << "'");
  T value{};
  convert(*json, key, value);
  usage_records_.push_back({SET, std::string(key), text_of(value)});
  return value;
}

template <class T>
bool Options_File::set_parameter(std::string_view key, T& value) {
  if (!has_parameter(key)) {
    usage_records_.push_back({MISSING, std::string(key), ""});
    return false;
  }
  value = get_parameter<T>(key);
  return true;
}

template <class T>
T Options_File::assert_parameter(std::string_view key, T value) {
  usage_records_.push_back({ASSERTED, std::string(key), text_of(value)});
  return value;
}

void Options_File::rename_parameter(std::string_view old_name, std::string_view new_name) {
  if (document_->rename(old_name, new_name))
    Log::warnStream() << "Outdated parameter '" << old_name << "' found in scenario file, use new parameter '"
                      << new_name << "' instead";
}

void Options_File::deprecate_parameter(std::string_view name, std::string_view hint) const {
  if (has_parameter(name)) Log::warnStream() << "Deprecated parameter " << name << " found in scenario file, " << hint;
}

void Options_File::warn_if_dissolved(std::string_view key) const {
  if (!has_parameter(key) && document_->had_section(key))
    Log::warnStream() << "Parameter '" << key << "' has no effect at the top level of " << filename_
                      << ", where every object is taken for a section: move it into a section";
}

void Options_File::warn_about_keys_without_effect(std::span<const std::string_view> idle) const {
  const auto is_read = [&](std::string_view key) {
    return std::ranges::any_of(usage_records_, [&](const auto& use) { return use.source == SET && use.name == key; });
  };
  const auto add = [](std::string& keys, std::string_view key) {
    keys.append(keys.empty() ? "'" : ", '").append(key) += '\'';
  };
  std::string unread, unused, repeated;
  for (const std::string_view key : document_->names()) {
    const bool is_idle = std::ranges::count(idle, key) > 0;
    if (is_idle || !is_read(key)) add(is_idle ? unused : unread, key);
  }
  for (const std::string_view key : document_->contradicted_names()) {
    add(repeated, key);
    repeated.append(" = ").append(document_->text_of(key));
  }
  if (!unread.empty()) Log::warnStream() << "Parameters without effect in " << filename_ << ": " << unread;
  if (!unused.empty())
    Log::warnStream() << "Parameters that are known, but have no effect, in " << filename_ << ": " << unused;
  if (!repeated.empty())
    Log::warnStream() << "Parameters with several values in " << filename_ << ", of which these count: " << repeated;
}

std::vector<std::string> Options_File::get_usage_report() {
  constexpr std::array source_texts = {"default", "set", "failed", "missing", "asserted"};
  std::sort(usage_records_.begin(), usage_records_.end());
  std::vector<std::string> lines;
  for (const auto& [source, name, value] : usage_records_) {
    std::ostringstream line;
    line << csv_field(filename_) << ',' << source_texts[source] << ',' << csv_field(name) << ',' << csv_field(value);
    lines.push_back(line.str());
  }
  return lines;
}

void Options_File::write_usage_report(const std::filesystem::path& path, bool append) {
  if (path.empty()) {
    Log::warnStream() << "Bad usage filename when logging params for " << filename_;
    return;
  }
  std::ofstream file(path, append ? std::ios::app : std::ios::trunc);
  if (!file) THROW_FATAL_ERROR("Can't open output file " << path.string());
  if (!append) file << "filename,source,param_name,value\n";
  for (const std::string& line : get_usage_report()) file << line << '\n';
}

using Named_Floats = std::map<std::string, float>;
using Named_Flags = std::map<std::string, bool>;

#define OPTION_TYPE(T)                                                \
  template T Options_File::get_parameter<T>(std::string_view, T);     \
  template T Options_File::get_parameter<T>(std::string_view);        \
  template bool Options_File::set_parameter<T>(std::string_view, T&); \
  template T Options_File::assert_parameter<T>(std::string_view, T)

OPTION_TYPE(bool);
OPTION_TYPE(int);
OPTION_TYPE(std::uint64_t);
OPTION_TYPE(float);
OPTION_TYPE(double);
OPTION_TYPE(std::string);
OPTION_TYPE(std::filesystem::path);
OPTION_TYPE(Kilometers_Per_Hour);
OPTION_TYPE(Seconds);
OPTION_TYPE(Meters);
OPTION_TYPE(Watt_Hours_Per_Mile);
OPTION_TYPE(Dollars_Per_Hour);
OPTION_TYPE(std::vector<int>);
OPTION_TYPE(std::vector<float>);
OPTION_TYPE(std::vector<Hours>);
OPTION_TYPE(std::vector<Minutes>);
OPTION_TYPE(Named_Floats);
OPTION_TYPE(Named_Flags);
