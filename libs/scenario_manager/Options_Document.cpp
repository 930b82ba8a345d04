/*
 * Parses an options file and keeps, beside the parsed tree, a list of names with pointers into
 * that tree. Renaming, dropping, filtering and flattening change only the list, so a value found
 * earlier stays valid as long as the document lives. Views of names point into the list and must
 * not be kept across a change to it. Both flattening methods append what a section holds and then
 * take the section out, so the order of the list shifts.
 */
#include "scenario_manager/Options_Document.h"

#include <rapidjson/error/en.h>

#include <algorithm>
#include <fstream>
#include <sstream>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"

namespace {

// Far more than a person writes, and far less than the stack holds.
constexpr int deepest_section = 256;

// Takes the length along, since a JSON name may contain a null character. The view is good only
// while the parsed tree lives.
std::string_view name_of(const rapidjson::Value::Member& member) {
  return {member.name.GetString(), member.name.GetStringLength()};
}

std::string read_text(const std::filesystem::path& path) {
  if (!std::filesystem::exists(path)) THROW_FATAL_ERROR("option file '" << path << "' does not exist");
  std::ifstream file(path);
  if (!file) THROW_FATAL_ERROR("unable to open option file '" << path << "'");
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

}  // namespace

Options_Document::Options_Document(const std::filesystem::path& path) {
  const std::string text = read_text(path);
  // The iterative parser keeps its state on the heap, so deep nesting doesn't use up the call
  // stack. Strings are copied into the tree, which lets `text` end with this constructor.
  json_.Parse<rapidjson::kParseIterativeFlag>(text.data(), text.size());  // passes over a byte order mark
  if (json_.HasParseError())
    THROW_FATAL_ERROR("JSON Parse error while reading file "
                      << path << ':' << json_.GetErrorOffset() << " - "
                      << rapidjson::GetParseError_En(json_.GetParseError()) << " (line "
                      << 1 + std::ranges::count(text.substr(0, json_.GetErrorOffset()), '\n') << ')');
  if (!json_.IsObject()) THROW_FATAL_ERROR("'" << path << "' is not a valid options file");
  for (const auto& member : json_.GetObject()) append(member);
}

const rapidjson::Value* Options_Document::find(std::string_view name) const {
  const auto member = std::ranges::find(members_, name, &Member::name);
  return member == members_.end() ? nullptr : member->value;
}

std::vector<std::string_view> Options_Document::names() const {
  std::vector<std::string_view> names;
  for (const Member& member : members_) names.push_back(member.name);
  return names;
}

std::vector<std::string_view> Options_Document::contradicted_names() const {
  std::vector<std::string_view> names;
  for (const Member& member : members_)
    if (*member.value != *find(member.name)) names.push_back(member.name);
  return names;
}

bool Options_Document::had_section(std::string_view name) const {
  // Looks in the parsed tree, not in `members_`, so the answer is the same after flattening or
  // renaming. A default document holds null, and asking that for its members would break
  // rapidjson's precondition.
  return json_.IsObject() && std::any_of(json_.MemberBegin(), json_.MemberEnd(), [&](const auto& member) {
           return member.value.IsObject() && name_of(member) == name;
         });
}

bool Options_Document::rename(std::string_view old_name, std::string_view new_name) {
  const auto member = std::ranges::find(members_, old_name, &Member::name);
  if (member == members_.end()) return false;
  member->name = new_name;
  return true;
}

void Options_Document::drop(std::string_view name) {
  std::erase_if(members_, [&](const Member& member) { return member.name == name; });
}

void Options_Document::filter_to_key(std::string_view section) {
  velmora::Log::debugStream() << "Simplifying to section: " << section;
  for (const Member& other : sections())
    if (other.name != section) remove(other);
}

void Options_Document::simplify_outer_level() {
  for (const Member& section : sections()) {
    // With {"S": {"a": 1, "b": 0}, "T": {"a": 3}} the list goes from S, T, a=1, b to b, T, a=1,
    // and then to b, a=3, a=1: `find` gives 3 for "a". An object inside a section becomes an
    // ordinary member and isn't dissolved.
    for (const auto& member : section.value->GetObject()) append(member);
    remove(section);
  }
}

void Options_Document::simplify_all_levels() {
  for (const Member& section : sections()) {
    append_leaves(section.name, *section.value, 1);
    remove(section);
  }
}

// Returns copies because the callers append to and remove from `members_` while they loop, which
// would invalidate iterators into it.
std::vector<Options_Document::Member> Options_Document::sections() const {
  std::vector<Member> sections;
  std::ranges::copy_if(members_, std::back_inserter(sections),
                       [](const Member& member) { return member.value->IsObject(); });
  return sections;
}

void Options_Document::append(const rapidjson::Value::Member& member) {
  members_.push_back({std::string(name_of(member)), &member.value});
}

void Options_Document::append_leaves(const std::string& section, const rapidjson::Value& object, int depth) {
  // Bounds the recursion below. The section itself is depth 1, so 256 levels pass and the 257th is
  // fatal.
  if (depth > deepest_section)
    THROW_FATAL_ERROR("Section '" << section << "' is nested more than " << deepest_section << " levels deep");
  for (const auto& member : object.GetObject()) {
    if (member.value.IsObject())
      append_leaves(section, member.value, depth + 1);
    else
      append(member);
  }
}

// The last member takes the section's place. That decides which of two equal names counts, and files rely on it.
void Options_Document::remove(const Member& section) {
  // Searches by address, as several members may share a name. The section must still be in the
  // list, since the result is dereferenced unchecked.
  std::swap(*std::ranges::find(members_, section.value, &Member::value), members_.back());
  members_.pop_back();
}
