#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "repository/hdf5/Data_Set.h"
#include "repository/hdf5/Object.h"

namespace velmora::h5 {

constexpr std::uint64_t unlimited = ~std::uint64_t{0};

// How a new data set is stored.
struct Layout {
  Type type;
  Shape shape;
  Shape max_shape;
  Shape chunk;  // made smaller where it would pass the library's limit
  int deflate_level;
  // What cells hold until they are written. Without one they read as zero, and the file doesn't say so.
  std::optional<float> fill_value = {};
};

// The disk is full, or the file may not grow any more.
class No_Room : public Error {
 public:
  using Error::Error;
};

// An open HDF5 file, for one thread at a time. It stays open until it and all objects taken from it have gone.
class File {
 public:
  enum Mode { read_only, read_write, read_write_or_create, truncate };

  File(const std::filesystem::path& path, Mode mode);

  // Whether the path names a readable file with the HDF5 signature.
  static bool is_hdf5(const std::filesystem::path& path);

  // The path as it was given.
  const std::string& name() const { return name_; }

  // Whether there is a node at the path; false if a group on the way is missing.
  bool exists(const std::string& path) const;

  Object object(const std::string& path) const;
  Data_Set data_set(const std::string& path) const;

  // The names in a group: in the order of their creation if the group tracks it, else in alphabetical order.
  std::vector<std::string> names_in(const std::string& group) const;

  // These create missing parent groups too.
  void create_group(const std::string& path, bool track_creation_order = false);
  Data_Set create_data_set(const std::string& path, const Layout& layout);

  // A write that a full disk cuts short leaves the whole file unreadable. This throws a `No_Room` beforehand, with the
  // file sound, unless there is room for so many more bytes and for the library's own records. Opening a file to write
  // tries the latter.
  void require_room(std::uint64_t bytes);

  // See `Handle::close`.
  void close() { handle_.close(); }

 private:
  std::string name_;
  Handle handle_;
  std::uint64_t room_ = 0;  // bytes that were found free and aren't claimed yet
};

// Once the library has failed to close a file, its own clean-up crashes the process at exit. A program that writes
// files, and closes them all itself, calls this before it uses the first.
void skip_clean_up_at_exit();

}  // namespace velmora::h5
