/*
 * Offers typed access to an options file and logs how each key was resolved. The constructor loads
 * the document and brings it to a flat form; a typed read then finds the JSON value, converts it
 * and adds a usage record. The closing warnings compare those records with the names left in the
 * document, so they make sense only after the last read. The CSV report is made from the same
 * records.
 */
#include "scenario_manager/Options_File.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <fstream>
#include <iomanip>
#include <map>
#include <sstream>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Text_Forms.h"
#include "core/Units.h"
#include "scenario_manager/Json_Values.h"
#include "scenario_manager/Options_Document.h"

using namespace velmora;

namespace {

void add_item(std::string& list, const std::string& item) { list.append(list.empty() ? "" : ", ").append(item); }

std::string quoted(std::string_view key) { return '\'' + std::string(key) + '\''; }

// Doubles an inner quote, as CSV expects: say "hi" becomes "say ""hi""". The result may refer to
// `text`, so it has to be streamed while that string lives.
auto csv_field(const std::string& text) { return std::quoted(text, '"', '"'); }

}  // namespace

// An empty document instead of a null pointer lets the methods use `document_` without a check.
Options_File::Options_File() : document_(std::make_unique<Options_Document>()) {}

Options_File::Options_File(const std::filesystem::path& path, std::string_view role, Simplify simplify,
                           std::string_view required_field, std::string_view section)
    : filename_(path.string()) {
  if (path.empty()) THROW_FATAL_ERROR("option file for " << role << " was not specified");
  document_ = std::make_unique<Options_Document>(path);
  // Checked before anything is dissolved, since a required field that is itself a section would be
  // gone afterwards.
  if (!required_field.empty() && !has_parameter(required_field))
    THROW_FATAL_ERROR("Expected that " << filename_ << " would have field " << required_field);
  // Has to come before the flattening, which removes the section names this filter goes by.
  if (!section.empty()) document_->filter_to_key(section);
  if (simplify == OUTER_LEVEL)
    document_->simplify_outer_level();
  else if (simplify == ALL_LEVELS)
    document_->simplify_all_levels();
  else
    THROW_FATAL_ERROR("Unknown simplify level: " << simplify);
}

// Defaulted here, where Options_Document is a complete type, as the unique_ptr needs that to
// delete it. A moved-from object has a null `document_` and is fit only for destruction.
Options_File::Options_File(Options_File&&) noexcept = default;
Options_File::~Options_File() = default;

// A key whose value is JSON null counts as present, because only the pointer is compared.
bool Options_File::has_parameter(std::string_view key) const { return document_->find(key) != nullptr; }

template <class T>
T Options_File::get_parameter(std::string_view key, T fallback) {
  // The other overload makes its own record, so each read leaves one record on either path.
  if (has_parameter(key)) return get_parameter<T>(key);
  record(DEFAULT, key, text_of(fallback));
  return fallback;
}

template <class T>
T Options_File::get_parameter(std::string_view key) {
  const Json* json = document_->find(key);
  if (!json) THROW_FATAL_ERROR("Required key '" << key << "' missing in file '" << filename_ << "'");
  T value{};
  convert(*json, key, value);
  // Recorded after the conversion, so a value that throws there isn't logged as set. The text is
  // that of the converted value, which is what the program works with.
  record(SET, key, text_of(value));
  return value;
}

template <class T>
bool Options_File::set_parameter(std::string_view key, T& value) {
  const bool is_present = has_parameter(key);
  if (is_present)
    value = get_parameter<T>(key);
  else
    record(MISSING, key, "");
  return is_present;
}

template <class T>
T Options_File::assert_parameter(std::string_view key, T value) {
  // Leaves no SET record, so a key that is only asserted and also stands in the file is reported
  // as having no effect, which is true of the file's value.
  record(ASSERTED, key, text_of(value));
  return value;
}

void Options_File::drop_parameter(std::string_view key) { document_->drop(key); }

void Options_File::rename_parameter(std::string_view old_name, std::string_view new_name) {
  // Must run before the new name is read. If the file has both names, the earlier member in the
  // list counts, and differing values show up among the contradicted ones.
  if (document_->rename(old_name, new_name))
    Log::warnStream() << "Outdated parameter '" << old_name << "' found in scenario file, use new parameter '"
                      << new_name << "' instead";
}

void Options_File::deprecate_parameter(std::string_view name, std::string_view hint) const {
  if (has_parameter(name)) Log::warnStream() << "Deprecated parameter " << name << " found in scenario file, " << hint;
}

void Options_File::warn_if_dissolved(std::string_view key) const {
  // A key can be gone from the top level and still be found, if a dissolved section held a member
  // of that name; then there is nothing to warn about.
  if (!has_parameter(key) && document_->had_section(key))
    Log::warnStream() << "Parameter '" << key << "' has no effect at the top level of " << filename_
                      << ", where every object is taken for a section: move it into a section";
}

void Options_File::warn_about_keys_without_effect(std::span<const std::string_view> idle) const {
  std::string unread, unused, contradicted;
  for (const std::string_view key : document_->names()) {
    // The idle list is tested first, so an idle key is named as such whether or not it was read.
    if (std::ranges::count(idle, key) > 0)
      add_item(unused, quoted(key));
    else if (!was_read(key))
      add_item(unread, quoted(key));
  }
  // Gives the value that counts: for a=1 followed by a=2 the entry is 'a' = 1. `find` can't return
  // null here, as the name comes from the document's own list.
  for (const std::string_view key : document_->contradicted_names())
    add_item(contradicted, quoted(key) + " = " + json_text(*document_->find(key)));

  if (!unread.empty()) Log::warnStream() << "Parameters without effect in " << filename_ << ": " << unread;
  if (!unused.empty())
    Log::warnStream() << "Parameters that are known, but have no effect, in " << filename_ << ": " << unused;
  if (!contradicted.empty())
    Log::warnStream() << "Parameters with several values in " << filename_
                      << ", of which these count: " << contradicted;
}

std::vector<std::string> Options_File::get_usage_report() {
  // Indexed by WhereFrom, so the texts must keep the order of its enumerators.
  constexpr std::array source_texts = {"default", "set", "failed", "missing", "asserted"};
  // Sorts by source, then name, then value, through the defaulted comparison. This reorders what
  // `usage_records` returns as well.
  std::ranges::sort(usage_records_);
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
  // An appended report gets no header, so several files can share one table if the first call
  // creates it and the later ones append.
  std::ofstream file(path, append ? std::ios::app : std::ios::trunc);
  if (!file) THROW_FATAL_ERROR("Can't open output file " << path.string());
  if (!append) file << "filename,source,param_name,value\n";
  for (const std::string& line : get_usage_report()) file << line << '\n';
}

void Options_File::record(WhereFrom source, std::string_view key, std::string value) {
  usage_records_.push_back({source, std::string(key), std::move(value)});
}

bool Options_File::was_read(std::string_view key) const {
  // Only SET counts: a default or missing record means that the key was absent when it was asked
  // for.
  return std::ranges::any_of(usage_records_, [&](const auto& use) { return use.source == SET && use.name == key; });
}

using Named_Floats = std::map<std::string, float>;
using Named_Flags = std::map<std::string, bool>;

// The templates are defined in this file, so a type without a line below compiles elsewhere but
// fails to link. A map type needs an alias, because the preprocessor would split it at its comma.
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
