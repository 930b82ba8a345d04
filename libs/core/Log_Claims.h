#pragma once

#include <filesystem>
#include <map>

namespace velmora {

// Whether `file` is a pipe, a device or the like, or a link to whatever file: "/dev/stdout" may be one to a log that
// the shell has opened. Such a log is used as it is, by any number of processes.
bool is_no_regular_file(const std::filesystem::path& file);

// Gives processes that run side by side in one folder a log file each. Whoever writes to "x.log" holds a lock on
// ".x.log.lock" beside it, which the system takes back when the process ends, in whatever way.
class Log_Claims {
 public:
  Log_Claims() = default;
  Log_Claims(const Log_Claims&) = delete;
  Log_Claims& operator=(const Log_Claims&) = delete;
  ~Log_Claims() { release(); }

  // `file`, or the first of x2.log, x3.log, ... if another process writes to that. Its folder has to exist. What is no
  // regular file is nobody's.
  std::filesystem::path claim(const std::filesystem::path& file);

  // The name that `claim` was asked for when it returned `file`; any other file's own.
  std::filesystem::path wanted_name(const std::filesystem::path& file) const;

  // Leaves the claimed files to others.
  void release();

 private:
  struct Claim {
    std::filesystem::path name;
    int lock = -1;  // a file descriptor
  };
  std::map<std::filesystem::path, Claim> claims_;  // by the absolute path that was asked for
};

}  // namespace velmora
