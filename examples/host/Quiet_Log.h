#pragma once

#include <cstdint>

// Keeps the library off the console, by a log configuration that names only a file. It has to live while `load` runs.
// A configuration that is there already is left to decide.
class Quiet_Log {
 public:
  Quiet_Log();
  Quiet_Log(const Quiet_Log&) = delete;
  Quiet_Log& operator=(const Quiet_Log&) = delete;
  ~Quiet_Log();

  // Prints the warnings and errors that the log has gained, without stack traces.
  void print_news();

 private:
  bool is_ours_ = false;
  std::uintmax_t bytes_seen_ = 0;
};
