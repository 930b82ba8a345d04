// The JSON side of Options_File; only its two source files include this.
#pragma once

#include <rapidjson/document.h>

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "scenario_manager/Options_File.h"

// The parsed file, and the members of its top level as flattening and renaming leave them. The parsed values never
// change: members only point to them.
class Options_File::Document {
 public:
  Document() = default;

  // Parses the file, which has to hold one object.
  explicit Document(const std::filesystem::path& path);

  // The value of the first member with this name, or null.
  const rapidjson::Value* find(std::string_view name) const;

  // The same for a name that is there, as JSON.
  std::string text_of(std::string_view name) const;

  // Those of all members, in order.
  std::vector<std::string_view> names() const;

  // Those of the members whose value isn't that of an earlier one with the same name, which `find` gives.
  std::vector<std::string_view> contradicted_names() const;

  // Renames the first member with the old name in its place; false if there is none.
  bool rename(std::string_view old_name, std::string_view new_name);

  bool had_section(std::string_view name) const;

  // Removes every section but the named one.
  void filter_to_key(std::string_view section);

  void simplify_outer_level();
  void simplify_all_levels();

 private:
  struct Member {
    std::string name;
    const rapidjson::Value* value;
  };

  void append(const rapidjson::Value::Member& member);
  void append_leaves(const std::string& section, const rapidjson::Value& object, int depth);

  // Shows each present section in order to `visit`, which may append members, and removes it if that returns true.
  void remove_sections(const std::function<bool(const Member&)>& visit);

  rapidjson::Document json_;
  std::vector<Member> members_;
};
