/*
 * Sends messages to log4cpp's root category, or to `cerr` as long as `_pLog` is null.
 * Initialization claims a file name, archives an old log unless it is to be continued, and sets up
 * the appenders from a property file or from defaults. When the output folder becomes known, the
 * files move there and copies of their appenders take over. The claims have to last from the first
 * step to that move, because they map a numbered file back to the name that was wanted.
 */
#include "core/Logging.h"

#include <sys/mman.h>
#include <unistd.h>

#include <fstream>
#include <iostream>
#include <log4cpp/Category.hh>
#include <log4cpp/FileAppender.hh>
#include <log4cpp/OstreamAppender.hh>
#include <log4cpp/PatternLayout.hh>
#include <log4cpp/PropertyConfigurator.hh>
#include <log4cpp/RollingFileAppender.hh>
#include <memory>
#include <regex>
#include <stdexcept>
#include <utility>

#include "core/Log_Appenders.h"
#include "core/Log_Claims.h"
#include "core/engine/Step_Gate.h"

namespace fs = std::filesystem;

namespace velmora {
namespace {

constexpr const char* log_folder = "./log/";
constexpr std::size_t max_log_bytes = 10 << 20;
constexpr unsigned log_backups = 10;
constexpr const char* console_name = "cout";

Log_Claims claims;

// What waits in a buffer would be printed once more by each process that a host forks.
class Console : public log4cpp::OstreamAppender {
 public:
  Console() : OstreamAppender(console_name, &std::cout) {}

 protected:
  void _append(const log4cpp::LoggingEvent& event) override {
    OstreamAppender::_append(event);
    std::cout.flush();
  }
};

// Hands `appender` to `category`, in place of one of the same name.
void install(log4cpp::Category& category, std::unique_ptr<log4cpp::Appender> appender, int threshold) {
  auto layout = std::make_unique<log4cpp::PatternLayout>();
  layout->setConversionPattern("%d{ISO8601} [%6p] %m%n");
  appender->setLayout(layout.release());
  appender->setThreshold(threshold);
  // `getAllAppenders` returns a copy of the set, so removing from the category doesn't disturb the
  // loop. Removing an appender also deletes it if the category owns it.
  for (log4cpp::Appender* old : category.getAllAppenders()) {
    if (old->getName() == appender->getName()) category.removeAppender(old);
  }
  category.addAppender(appender.release());
}

void install_defaults(log4cpp::Category& root, const fs::path& log_file, bool append) {
  std::unique_ptr<log4cpp::Appender> file;
  if (is_no_regular_file(log_file))  // which is neither emptied nor renamed
    file = std::make_unique<log4cpp::FileAppender>("file", log_file, /*append=*/true, 0644);
  else
    file = std::make_unique<log4cpp::RollingFileAppender>("file", log_file, max_log_bytes, log_backups, append, 0644);
  install(root, std::move(file), log_priority::debug);
  install(root, std::make_unique<Console>(), log_priority::notice);
}

// The properties name the same files to all processes that read them. The names have to be changed before an appender
// opens its file, which may empty it.
std::string with_own_files(const fs::path& properties) {
  // The whole line has to match, so one that starts with `#` is left alone. The lazy group ends
  // before trailing blanks: `log4cpp.appender.A.fileName = log/a.log` gives `log/a.log`, which
  // becomes `log/a2.log` if another process has the first.
  static const std::regex file_name(R"(\s*log4cpp\.appender\.[^=]*\.fileName\s*=\s*(\S.*?)\s*)");
  std::ifstream file(properties);
  std::string text;
  for (std::string line; std::getline(file, line); text += line + '\n')
    if (std::smatch match; std::regex_match(line, match, file_name))
      line.replace(match.position(1), match.length(1), claims.claim(match.str(1)).string());
  return text;
}

// log4cpp reads its properties from a file only; this one is in memory.
void configure(const std::string& properties) {
  const int file = memfd_create("log4cpp", MFD_CLOEXEC);
  // The path under `/proc` gives the unnamed file a name that log4cpp can open, valid while the
  // descriptor is open.
  const std::string name = "/proc/self/fd/" + std::to_string(file);
  // The temporary stream ends with this statement, which flushes the text before log4cpp reads it.
  std::ofstream(name) << properties;
  try {
    log4cpp::PropertyConfigurator::configure(name);
  } catch (...) {
    close(file);
    throw;
  }
  close(file);
}

}  // namespace

// The message goes out as a whole when the stream ends; an empty one is dropped.
Log_Stream::~Log_Stream() {
  if (!text_.view().empty()) Velmora_Logging_Interface::log(text_.str(), priority_);
}

void Velmora_Logging_Interface::log(const std::string& message, int priority) {
  if (_pLog) {
    _pLog->log(priority, message);
  } else {
    std::cerr << message + '\n' << std::flush;
  }
}

// Without a category everything counts as logged, since `log` then prints whatever the priority.
bool Velmora_Logging_Interface::is_logged(int priority) { return !_pLog || _pLog->isPriorityEnabled(priority); }

bool Velmora_Logging_Interface::initialize_logger(const fs::path& property_file, const fs::path& log_file,
                                                  bool append) {
  const Gate_Guard guard;  // threads that ask for routes may log at any time
  console_is_silent_ = false;
  try {
    // An absolute `property_file` replaces the folder when the two are joined.
    const fs::path properties = log_folder / property_file;
    ensure_dir_exists(log_folder);
    // Only one level is created at a time, so `log_folder` comes first. A log file "a/run.log"
    // works, while "a/b/run.log" needs the folder "a" to be there already.
    ensure_dir_exists((log_folder / log_file).parent_path());
    // The claim needs the folder for its lock file, and it comes before archiving so that a log
    // which another process holds isn't moved away.
    const fs::path file = claims.claim(log_folder / log_file);
    if (!append) archive_old_logfile(file.parent_path(), file.filename());

    log4cpp::Category& root = log4cpp::Category::getRoot();
    if (fs::exists(properties)) {
      configure(with_own_files(properties));
      // Set only after the configuration has succeeded; a failure before this leaves `_pLog` as it
      // was.
      _pLog = &root;
      info("Successfully initialized logging from property file: " + properties.string());
    } else {
      install_defaults(root, file, append);
      _pLog = &root;
      info("Successfully initialized logging from defaults");
    }
    return true;
  } catch (const std::exception& failure) {
    std::cerr << failure.what() << ". error in " << __FILE__ << ", line " << __LINE__;
    return false;
  } catch (...) {
    return false;
  }
}

void Velmora_Logging_Interface::print(const std::string& text) {
  if (!console_is_silent_) std::cout << text << std::flush;
}

// Stops both ways to the console: `print` checks the flag, and the log loses its appender named
// "cout". The next `initialize_logger` clears the flag again.
void Velmora_Logging_Interface::silence_console() {
  console_is_silent_ = true;
  if (log4cpp::Appender* const console = _pLog ? _pLog->getAppender(console_name) : nullptr)
    _pLog->removeAppender(console);
}

// Takes the root category with whatever appenders it has, and creates no file or folder.
bool Velmora_Logging_Interface::setup_test_logger() {
  _pLog = &log4cpp::Category::getRoot();
  return true;
}

void Velmora_Logging_Interface::ensure_dir_exists(const fs::path& dir) {
  if (!fs::exists(dir)) fs::create_directory(dir);
}

void Velmora_Logging_Interface::archive_old_logfile(const fs::path& dir, const fs::path& file_name) {
  const fs::path old_log = dir / file_name;
  if (!fs::exists(old_log) || is_no_regular_file(old_log)) return;
  // With "archive1" and "archive2" present, the old log goes to "archive3" under its own name.
  const fs::path archive = get_next_dir_in_sequence(dir, "archive");
  fs::create_directory(archive);
  std::error_code failure;
  fs::rename(old_log, archive / file_name, failure);
  // Thrown rather than passed over, because a new appender that doesn't append would empty the old
  // log.
  if (failure) {
    throw std::runtime_error("Failed to archive file " + (archive / file_name).string() + " - " + failure.message());
  }
}

void Velmora_Logging_Interface::set_output_folder(const fs::path& dir) {
  fs::create_directories(dir / "log");
  // Has to be set before the appenders change, as their new paths are built from it.
  _outputFolder = dir / "log";
  if (_pLog) change_appender_folder(_pLog);
  // Last, because the move above still looks up the wanted names in the claims.
  claims.release();
}

void Velmora_Logging_Interface::change_appender_folder(log4cpp::Category* category) {
  for (log4cpp::Appender* appender : category->getAllAppenders()) {
    auto* old = dynamic_cast<log4cpp::FileAppender*>(appender);
    if (!old) continue;
    const fs::path old_file = log4cpp::VelmoraFileAppender::GetFilename(*old);
    if (is_no_regular_file(old_file)) continue;
    // A log that had to be called "run2.log" beside another process's file becomes "run.log" again
    // in the output folder.
    const fs::path new_file = _outputFolder / claims.wanted_name(old_file);
    // The old appender stays open until the new one stands, so that a failure on the way is still logged.
    copy_log_file_to_output_folder(old_file, new_file);
    // The copy appends, so the messages that were just moved stay in the file. It has to be made
    // before the old appender is removed, since it takes its settings from that one.
    auto moved = copyAppender(*old, new_file);
    old->close();
    category->removeAppender(old);
    category->addAppender(moved.release());
  }
}

bool Velmora_Logging_Interface::copy_log_file_to_output_folder(const fs::path& from, const fs::path& to) {
  std::error_code failure;
  fs::rename(from, to, failure);
  // A rename can't cross file systems, so a copy is tried next, which leaves the original in
  // place. It overwrites `failure`, and from then on only its own outcome counts.
  if (failure) fs::copy(from, to, failure);
  if (!failure) return true;
  std::cerr << failure.message() << ". From " << __FILE__ << ':' << __LINE__ << '\n';
  error("Failed to move or copy file into output folder.");
  return false;
}

// Returns the first free number, so a gap is filled: with 1 and 3 taken it gives 2. A link counts
// as taken even if its target is gone. Nothing is created here; that is left to the caller.
fs::path get_next_dir_in_sequence(const fs::path& base, const fs::path& stem) {
  for (int n = 1;; ++n) {
    fs::path candidate = base / (stem.string() + std::to_string(n));
    if (!fs::exists(fs::symlink_status(candidate))) return candidate;
  }
}

}  // namespace velmora
