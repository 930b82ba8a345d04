// How the coefficients of a choice model get from their JSON file into a struct.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "core/Error_Context.h"
#include "scenario_manager/Options_File.h"

namespace velmora {

// A member of `Set`, with its key in the file and its value where the file has none.
template <class Set>
struct Coefficient {
  std::string_view name;
  float Set::*member;
  float fallback = 0;
};

// The row of the member `_name`, whose key is `name`; a default other than 0 may follow.
#define QUENDAR_COEFFICIENT(Set, name, ...) \
  Coefficient<Set> { #name, &Set::_##name, __VA_ARGS__ }

class Coefficient_File {
 public:
  // Opens a file that the scenario names; a missing one is fatal. An empty name is a file without keys.
  explicit Coefficient_File(const std::filesystem::path& name);

  // Fills the members that `rows` list, each from the key made of `prefix`, the row's name and `suffix`.
  template <class Set, class Rows>
  void read(Set& set, const Rows& rows, std::string_view prefix = {}, std::string_view suffix = {}) {
    for (const Coefficient<Set>& row : rows)
      set.*row.member = options_.get_parameter(std::string(prefix).append(row.name).append(suffix), row.fallback);
  }

  // A text that has to be there.
  std::string read_text(std::string_view key) { return options_.get_parameter<std::string>(key); }

  // A number of things: 0 if it is absent, and fatal if it is negative.
  int read_count(std::string_view key);

  // Warns about every key that nobody has read.
  void finish() const { options_.warn_about_keys_without_effect(); }

 private:
  Options_File options_;
};

// The files of several choice models, some of which may share one.
class Choice_Model_Files {
 public:
  // Reads the file that the scenario names under `key`, through a `read(Coefficient_File&, Model&)` beside the model.
  template <class Model>
  void read_model(const char* key, const std::filesystem::path& name, Model& model) {
    const Error_Context context(std::string(key) + ' ' + name.string());
    read(files_.try_emplace(name, name).first->second, model);
  }

  // To be called when all models are read.
  void finish() const {
    for (const auto& [name, file] : files_) file.finish();
  }

 private:
  std::map<std::filesystem::path, Coefficient_File> files_;
};

}  // namespace velmora
