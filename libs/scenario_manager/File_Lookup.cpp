/*
 * Turns names into paths by trying a few candidates in a fixed order, where the first that fits
 * wins. The searches share first_that and differ in what they accept and in what follows a
 * failure: an empty optional, a warning as well, or a fatal error.
 */
#include "scenario_manager/File_Lookup.h"

#include <initializer_list>
#include <system_error>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "io/Database.h"

namespace velmora {
namespace {

using std::filesystem::path;

// Warns of a second one: many regions have files of the same names, and the working directory may be another's.
std::optional<path> first_that(bool (&fits)(const path&, std::error_code&), std::initializer_list<path> candidates) {
  // Selects the overloads that report errors instead of throwing, so a candidate that can't be
  // examined is passed over like an absent one.
  std::error_code unreachable;
  std::optional<path> found;
  for (const path& candidate : candidates) {
    if (!fits(candidate, unreachable)) continue;
    if (!found)
      found = candidate;
    else if (!equivalent(*found, candidate, unreachable))
      Log::warnStream() << "There are two of this name: " << *found << " is read, and not " << candidate
                        << ". Rename or remove the one that isn't meant.";
  }
  return found;
}

// The parameter type of `fits` picks the right overload of is_regular_file. A directory of the
// wanted name is skipped.
std::optional<path> first_regular_file(std::initializer_list<path> candidates) {
  return first_that(std::filesystem::is_regular_file, candidates);
}

}  // namespace

std::string database_file_name(const File_Keys& files, const std::string& kind) {
  return io::make_name(files.database_name, kind);
}

path find_input_directory(const path& model_directory, const path& name) {
  const path here = absolute(name);
  const path in_model = resolve_path(model_directory, name);
  if (const auto found = first_that(std::filesystem::exists, {here, in_model})) return *found;
  THROW_FATAL_ERROR("Coudn't find input directory, tried [" << here << ',' << in_model << ']');
}

// For "city" and the kind "Supply" it tries "city" in the working directory, "city" in the input
// directory, and "city-Supply.sqlite" there.
std::optional<path> find_database_file(const File_Keys& files, const path& name, const std::string& kind) {
  // The optional holds the empty path, so require_database_file returns it too instead of failing.
  if (name.empty()) return name;
  const path here = absolute(name);
  const path in_inputs = resolve_path(files.input_directory, name);
  const path as_prefix = resolve_path(files.input_directory, io::make_name(name.string(), kind));
  const auto found = first_regular_file({here, in_inputs, as_prefix});
  if (!found)
    Log::warnStream() << "Can't find file " << kind << ", looked for [" << here << ", " << in_inputs << ", "
                      << as_prefix << ']';
  return found;
}

path require_database_file(const File_Keys& files, const path& name, const std::string& kind) {
  if (const auto found = find_database_file(files, name, kind)) return *found;
  THROW_FATAL_ERROR("DB of type " << kind << " is required and couldn't be found");
}

std::optional<path> look_for_input_file(const File_Keys& files, const path& name) {
  // Unlike in find_database_file, an empty name counts as not found here.
  if (name.empty()) return std::nullopt;
  return first_regular_file({absolute(name), resolve_path(files.input_directory, name)});
}

path find_input_file(const File_Keys& files, const path& name) {
  if (const auto found = look_for_input_file(files, name)) return *found;
  const path here = resolve_path(std::filesystem::current_path(), name);  // `absolute` takes no empty name
  THROW_FATAL_ERROR("Can't find file " << name << ", looked for [" << here << ", "
                                       << resolve_path(files.input_directory, name) << ']');
}

// An absolute `name` replaces `base` altogether, by the rules of the path operator `/`.
path resolve_path(const path& base, const path& name) { return absolute(base / name); }

}  // namespace velmora
