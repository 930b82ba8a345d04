/*
 * Moves the library's log into a file, and later picks the warnings and errors out of it for
 * stderr. The constructor writes the configuration and notes how long the log already is.
 * `print_news` reads on from there and advances the mark, and the destructor removes the
 * configuration. If a configuration existed at the start, no file is touched.
 */
#include "Quiet_Log.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>
#include <system_error>

namespace {

constexpr const char* log_file = "log/quendar.log";
constexpr const char* configuration_file = "log/quendar.log4cpp";
constexpr const char* configuration = R"(log4cpp.rootCategory=INFO, file
log4cpp.appender.file=FileAppender
log4cpp.appender.file.fileName=log/quendar.log
log4cpp.appender.file.layout=PatternLayout
log4cpp.appender.file.layout.ConversionPattern=%d{ISO8601} [%6p] %m%n
)";

constexpr std::string_view fatal_mark = "\tMessage: ";

// Empty for a line that is neither a warning nor an error.
std::string_view message_in(std::string_view line) {
  // The level is padded on the left, so `WARN] ` matches in `[  WARN] text` and leaves `text`.
  for (const std::string_view mark : {std::string_view("WARN] "), std::string_view("ERROR] "), fatal_mark})
    if (const std::size_t place = line.find(mark); place != line.npos) return line.substr(place + mark.size());
  return {};
}

// Every `load` warns that it has nowhere to report the use of its options.
bool is_news(std::string_view text) {
  return !text.empty() && !text.starts_with("Stack trace") && !text.starts_with("Bad usage filename");
}

}  // namespace

Quiet_Log::Quiet_Log() : is_ours_(!std::filesystem::exists(configuration_file)) {
  if (!is_ours_) return;
  std::filesystem::create_directory("log");
  std::ofstream(configuration_file) << configuration;
  if (std::filesystem::exists(log_file)) bytes_seen_ = std::filesystem::file_size(log_file);
}

Quiet_Log::~Quiet_Log() {
  // With an error code, `remove` reports failure without throwing, which a destructor must not do.
  std::error_code ignored;
  if (is_ours_) std::filesystem::remove(configuration_file, ignored);
}

void Quiet_Log::print_news() {
  if (!is_ours_) return;
  std::ifstream log(log_file);
  log.seekg(static_cast<std::streamoff>(bytes_seen_));
  bool is_fatal = false;  // such a message has further lines, until an empty one
  for (std::string line; std::getline(log, line);) {
    // `getline` drops the line end, which the extra 1 counts.
    bytes_seen_ += line.size() + 1;
    // This uses the state from the line before: the first fatal line still loses its mark, and
    // those after it are taken whole.
    const std::string_view text = is_fatal ? line : message_in(line);
    is_fatal = !line.empty() && (is_fatal || line.starts_with(fatal_mark));
    if (is_news(text)) std::fprintf(stderr, "host: %.*s\n", static_cast<int>(text.size()), text.data());
  }
}
