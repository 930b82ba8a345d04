#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace support {

// An empty folder that is removed with all it holds when the object goes.
class Temporary_Folder {
 public:
  Temporary_Folder();
  ~Temporary_Folder();
  Temporary_Folder(const Temporary_Folder&) = delete;
  Temporary_Folder& operator=(const Temporary_Folder&) = delete;

  const std::filesystem::path& path() const { return path_; }
  std::filesystem::path operator/(const std::filesystem::path& name) const { return path_ / name; }

  // Writes a file into the folder and returns its path.
  std::filesystem::path write(const std::filesystem::path& name, std::string_view text) const;

 private:
  std::filesystem::path path_;
};

// Makes `folder` the working directory while it lives.
class Working_Directory {
 public:
  explicit Working_Directory(const std::filesystem::path& folder) { std::filesystem::current_path(folder); }
  ~Working_Directory() { std::filesystem::current_path(before_); }
  Working_Directory(const Working_Directory&) = delete;
  Working_Directory& operator=(const Working_Directory&) = delete;

 private:
  std::filesystem::path before_ = std::filesystem::current_path();
};

// The whole content of a file; empty if there is none.
std::string read_file(const std::filesystem::path& file);

}  // namespace support
