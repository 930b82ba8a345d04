#pragma once

#include <filesystem>
#include <sstream>
#include <string>

namespace log4cpp {
class Category;
}

namespace velmora {

// log4cpp's priorities: the lower, the more severe.
namespace log_priority {
inline constexpr int error = 300;
inline constexpr int warn = 400;
inline constexpr int notice = 500;
inline constexpr int info = 600;
inline constexpr int debug = 700;
}  // namespace log_priority

// What is streamed into it becomes one log event at the end of the statement.
class Log_Stream {
 public:
  explicit Log_Stream(int priority) : priority_(priority) {}
  Log_Stream(const Log_Stream&) = delete;
  Log_Stream& operator=(const Log_Stream&) = delete;
  ~Log_Stream();

  template <class Value>
  Log_Stream& operator<<(const Value& value) {
    text_ << value;
    return *this;
  }

 private:
  int priority_;
  std::ostringstream text_;
};

// All diagnostic output. Any thread may log; until logging is set up, messages go to standard error as they are.
// The functions that set it up or move it are for one thread, while no other logs but those that ask for routes.
class Velmora_Logging_Interface {
 public:
  Velmora_Logging_Interface() = delete;

  static void log(const std::string& message, int priority);
  // For a message that takes work to put together: whether anybody gets to see one of this priority.
  static bool is_logged(int priority);
  static void debug(const std::string& message) { log(message, log_priority::debug); }
  static void info(const std::string& message) { log(message, log_priority::info); }
  static void notice(const std::string& message) { log(message, log_priority::notice); }
  static void warn(const std::string& message) { log(message, log_priority::warn); }
  static void error(const std::string& message) { log(message, log_priority::error); }

  static Log_Stream debugStream() { return Log_Stream(log_priority::debug); }
  static Log_Stream infoStream() { return Log_Stream(log_priority::info); }
  static Log_Stream noticeStream() { return Log_Stream(log_priority::notice); }
  static Log_Stream warnStream() { return Log_Stream(log_priority::warn); }
  static Log_Stream errorStream() { return Log_Stream(log_priority::error); }

  // The category that everything goes to. `Log` needs logging to be set up; `pLog` is null until then.
  static log4cpp::Category& Log() { return *_pLog; }
  static log4cpp::Category* pLog() { return _pLog; }

  // Sets logging up from `property_file` if that exists, else with a rolling `log_file` and the console. Both names
  // are relative to "./log/". Without `append` an old log is archived first. While another process logs to x.log, this
  // one has x2.log, and so on. A second call replaces the default appenders of the first. On failure the reason goes to
  // standard error and the result is false.
  static bool initialize_logger(const std::filesystem::path& property_file, const std::filesystem::path& log_file,
                                bool append);

  // Writes a text to standard output as it is, beside the log.
  static void print(const std::string& text);
  // For a host that speaks to its user itself: from now on `print` writes nothing, and the default appenders leave the
  // console alone. Setting logging up again undoes both.
  static void silence_console();

  // Logs to the root category with whatever appenders it has.
  static bool setup_test_logger();

  // Moves the log files into the folder "log" inside `dir`, where logging goes on under their first names.
  static void set_output_folder(const std::filesystem::path& dir);
  // That folder; empty before `set_output_folder`.
  static std::filesystem::path get_output_folder() { return _outputFolder; }

  // Creates `dir`, one level, unless something is there.
  static void ensure_dir_exists(const std::filesystem::path& dir);
  // Moves the file `file_name` of `dir`, if there is one, into the next free folder "archive<n>" beside it.
  static void archive_old_logfile(const std::filesystem::path& dir, const std::filesystem::path& file_name);

 private:
  static void change_appender_folder(log4cpp::Category* category);
  static bool copy_log_file_to_output_folder(const std::filesystem::path& from, const std::filesystem::path& to);

  static inline log4cpp::Category* _pLog = nullptr;
  static inline std::filesystem::path _outputFolder;
  static inline bool console_is_silent_ = false;
};

using Log = Velmora_Logging_Interface;

// The first of `base`/`stem`1, `base`/`stem`2, ... at which nothing exists.
std::filesystem::path get_next_dir_in_sequence(const std::filesystem::path& base, const std::filesystem::path& stem);

}  // namespace velmora
