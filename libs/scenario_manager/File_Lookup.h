// How the files of a run are named and found. Nothing here opens or changes a file, and every path found is absolute.
#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "scenario_manager/reading/File_Keys.h"

namespace velmora {

// "city-Supply.sqlite" for the database name "city" and the kind "Supply".
std::string database_file_name(const File_Keys& files, const std::string& kind);

// `name` from the working directory, else from the model's; a fatal error if neither exists.
std::filesystem::path find_input_directory(const std::filesystem::path& model_directory,
                                           const std::filesystem::path& name);

// The first regular file of: `name` from the working directory, `name` in the input directory, and the database there
// that has `name` as its prefix. Warns if there is none. An empty name means that none is wanted, and is returned.
std::optional<std::filesystem::path> find_database_file(const File_Keys& files, const std::filesystem::path& name,
                                                        const std::string& kind);

// The same, but finding none is a fatal error.
std::filesystem::path require_database_file(const File_Keys& files, const std::filesystem::path& name,
                                            const std::string& kind);

// The regular file `name` from the working directory, else in the input directory.
std::optional<std::filesystem::path> look_for_input_file(const File_Keys& files, const std::filesystem::path& name);

// The same, but finding none is a fatal error.
std::filesystem::path find_input_file(const File_Keys& files, const std::filesystem::path& name);

// Where `name`, which isn't empty, leads from `base`.
std::filesystem::path resolve_path(const std::filesystem::path& base, const std::filesystem::path& name);

}  // namespace velmora
