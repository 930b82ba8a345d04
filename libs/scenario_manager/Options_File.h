#pragma once

#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class Options_Document;

// A JSON file of options as one flat set of named values, with a record of how each key was resolved. Of several
// values with one name the first counts, but dissolving the sections may put a later one first. Every failure is a
// fatal error that names the file or the key.
//
// The typed reads serve bool, int, std::uint64_t, float, double, std::string, std::filesystem::path, the quantities of
// speed (km/h), time (s), length (m), energy per mile and cost per hour, vectors of int, float, hours and minutes, and
// maps from std::string to float and to bool. Fractions are rounded to single precision, for a double too.
class Options_File {
 public:
  // How sections, the objects at the top level, are dissolved: by one level, or down to the values that aren't objects.
  enum Simplify : int { OUTER_LEVEL, ALL_LEVELS };

  enum WhereFrom : int { DEFAULT, SET, FAILED, MISSING, ASSERTED };

  struct Usage_Record {
    WhereFrom source;
    std::string name;
    std::string value;
    auto operator<=>(const Usage_Record&) const = default;
  };

  // Options without a file: every key is absent.
  Options_File();

  // Reads the file. `role` names it when the path is empty; a `required_field` must stand at the top level; a
  // `section` is the only one that is kept.
  Options_File(const std::filesystem::path& path, std::string_view role, Simplify simplify,
               std::string_view required_field = {}, std::string_view section = {});
  Options_File(Options_File&&) noexcept;
  ~Options_File();

  bool has_parameter(std::string_view key) const;

  // The value of the key, or `fallback` if it is absent.
  template <class T>
  T get_parameter(std::string_view key, T fallback);

  // The value of a key that has to be there.
  template <class T>
  T get_parameter(std::string_view key);

  // Reads the key into `value`; false, with `value` untouched, if it is absent.
  template <class T>
  bool set_parameter(std::string_view key, T& value);

  // Records that the program forces `value`, whatever the file says, and returns it.
  template <class T>
  T assert_parameter(std::string_view key, T value);

  // Takes the key for absent, so that nobody is warned about it: its value serves others.
  void drop_parameter(std::string_view key);

  // If the file uses the old name, warns and lets the value be read under the new one.
  void rename_parameter(std::string_view old_name, std::string_view new_name);

  // If the file has the key, warns with the hint.
  void deprecate_parameter(std::string_view name, std::string_view hint) const;

  // Warns if a key whose value is an object stood at the top level, where it was dissolved as a section.
  void warn_if_dissolved(std::string_view key) const;

  // To be called when all keys are read. Warns about those that nobody has asked for, as one may be misspelt, about the
  // `idle` ones, whose values nobody uses, and about those that the file sets to several values.
  void warn_about_keys_without_effect(std::span<const std::string_view> idle = {}) const;

  // One record for each resolved key, in the order of the reads until a report sorts them.
  const std::vector<Usage_Record>& usage_records() const { return usage_records_; }

  // Sorts the records and returns them as CSV lines.
  std::vector<std::string> get_usage_report();

  // Writes the report as a new file with a header, or appends it. An empty path gives only a warning.
  void write_usage_report(const std::filesystem::path& path, bool append);

 private:
  void record(WhereFrom source, std::string_view key, std::string value);
  bool was_read(std::string_view key) const;

  std::string filename_;
  std::unique_ptr<Options_Document> document_;
  std::vector<Usage_Record> usage_records_;
};
