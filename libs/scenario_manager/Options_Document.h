#pragma once

#include <rapidjson/document.h>

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// The JSON side of `Options_File`: the members of the top level, as flattening and renaming leave them. They only point
// to the values of the parsed file, which never change.
class Options_Document {
 public:
  // A document without members.
  Options_Document() = default;

  // Parses the file, which has to hold one object.
  explicit Options_Document(const std::filesystem::path& path);

  // The value of the first member with this name, or null.
  const rapidjson::Value* find(std::string_view name) const;

  // The names of all members, in order.
  std::vector<std::string_view> names() const;

  // The names of the members whose value differs from what `find` gives for them.
  std::vector<std::string_view> contradicted_names() const;

  // Whether an object with this name stood at the top level of the file.
  bool had_section(std::string_view name) const;

  // Gives the first member with the old name the new one, in its place; false if there is none.
  bool rename(std::string_view old_name, std::string_view new_name);

  // Removes the members with this name.
  void drop(std::string_view name);

  // Removes every section, which is a member that holds an object, but the named one.
  void filter_to_key(std::string_view section);

  // Replaces every section by its members.
  void simplify_outer_level();

  // Replaces every section by the values in it, at any depth, that aren't objects.
  void simplify_all_levels();

 private:
  struct Member {
    std::string name;
    const rapidjson::Value* value;
  };

  std::vector<Member> sections() const;
  void append(const rapidjson::Value::Member& member);
  void append_leaves(const std::string& section, const rapidjson::Value& object, int depth);
  void remove(const Member& section);

  rapidjson::Document json_;
  std::vector<Member> members_;
};
