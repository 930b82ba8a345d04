#include "scenario_manager/Options_Document.h"

#include <rapidjson/error/en.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <fstream>
#include <sstream>
#include <unordered_map>
#include <utility>

#include "core/Fatal_Error.h"

namespace {

// Far more than a person writes, and far less than the stack holds.
constexpr int deepest_section = 256;

std::string_view name_of(const rapidjson::Value::Member& member) {
  return {member.name.GetString(), member.name.GetStringLength()};
}

}  // namespace

Options_File::Document::Document(const std::filesystem::path& path) {
  if (!std::filesystem::exists(path)) THROW_FATAL_ERROR("option file '" << path << "' does not exist");
  std::ifstream file(path);
  if (!file) THROW_FATAL_ERROR("unable to open option file '" << path << "'");

  std::ostringstream content;
  content << file.rdbuf();
  const std::string text = content.str();
  json_.Parse<rapidjson::kParseIterativeFlag>(text.data(), text.size());  // passes over a byte order mark
  if (json_.HasParseError())
    THROW_FATAL_ERROR("JSON Parse error while reading file "
                      << path << ':' << json_.GetErrorOffset() << " - "
                      << rapidjson::GetParseError_En(json_.GetParseError()) << " (line "
                      << 1 + std::ranges::count(text.substr(0, json_.GetErrorOffset()), '\n') << ')');
  if (!json_.IsObject()) THROW_FATAL_ERROR("'" << path << "' is not a valid options file");
  for (const auto& member : json_.GetObject()) append(member);
}

const rapidjson::Value* Options_File::Document::find(std::string_view name) const {
  const auto member = std::ranges::find(members_, name, &Member::name);
  return member == members_.end() ? nullptr : member->value;
}

std::string Options_File::Document::text_of(std::string_view name) const {
  rapidjson::StringBuffer text;
  rapidjson::Writer<rapidjson::StringBuffer> writer(text);
  find(name)->Accept(writer);
  return text.GetString();
}

std::vector<std::string_view> Options_File::Document::names() const {
  std::vector<std::string_view> names;
  for (const Member& member : members_) names.push_back(member.name);
  return names;
}

std::vector<std::string_view> Options_File::Document::contradicted_names() const {
  std::unordered_map<std::string_view, const rapidjson::Value*> known;
  std::vector<std::string_view> names;
  for (const Member& member : members_)
    if (*known.emplace(member.name, member.value).first->second != *member.value) names.push_back(member.name);
  return names;
}

bool Options_File::Document::rename(std::string_view old_name, std::string_view new_name) {
  const auto member = std::ranges::find(members_, old_name, &Member::name);
  if (member == members_.end()) return false;
  member->name = new_name;
  return true;
}

bool Options_File::Document::had_section(std::string_view name) const {
  return json_.IsObject() && std::any_of(json_.MemberBegin(), json_.MemberEnd(), [&](const auto& member) {
           return member.value.IsObject() && name_of(member) == name;
         });
}

void Options_File::Document::filter_to_key(std::string_view section) {
  remove_sections([&](const Member& other) { return other.name != section; });
}

void Options_File::Document::simplify_outer_level() {
  remove_sections([&](const Member& section) {
    for (const auto& member : section.value->GetObject()) append(member);
    return true;
  });
}

void Options_File::Document::simplify_all_levels() {
  remove_sections([&](const Member& section) {
    append_leaves(section.name, *section.value, 1);
    return true;
  });
}

void Options_File::Document::append(const rapidjson::Value::Member& member) {
  members_.push_back({std::string(name_of(member)), &member.value});
}

void Options_File::Document::append_leaves(const std::string& section, const rapidjson::Value& object, int depth) {
  if (depth > deepest_section)
    THROW_FATAL_ERROR("Section '" << section << "' is nested more than " << deepest_section << " levels deep");
  for (const auto& member : object.GetObject()) {
    if (member.value.IsObject())
      append_leaves(section, member.value, depth + 1);
    else
      append(member);
  }
}

void Options_File::Document::remove_sections(const std::function<bool(const Member&)>& visit) {
  std::vector<Member> sections;
  std::unordered_map<const rapidjson::Value*, std::size_t> place_of;
  for (std::size_t place = 0; place < members_.size(); ++place) {
    if (!members_[place].value->IsObject()) continue;
    sections.push_back(members_[place]);
    place_of[members_[place].value] = place;
  }
  for (const Member& section : sections) {
    if (!visit(section)) continue;
    // The last member takes the section's place. That decides which of two equal names counts, and files rely on it.
    const std::size_t place = place_of[section.value];
    place_of[members_.back().value] = place;
    std::swap(members_[place], members_.back());
    members_.pop_back();
  }
}
