/*
 * Hands out log file names by locking a hidden file beside each log with `flock`. The map
 * remembers the name and the open descriptor of each claim; the lock lasts as long as that
 * descriptor.
 */
#include "core/Log_Claims.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <optional>
#include <string>
#include <system_error>

namespace fs = std::filesystem;

namespace velmora {
namespace {

fs::path full_name(const fs::path& file) { return fs::absolute(file).lexically_normal(); }

// Nothing if another process has it. Where the file system knows no locks, everybody gets the file.
std::optional<int> lock_of(const fs::path& file) {
  const fs::path name = file.parent_path() / ('.' + file.filename().string() + ".lock");
  const int lock = open(name.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
  // Only `EWOULDBLOCK` means that somebody else holds the lock. After any other failure the file
  // is used without one, and the descriptor may then be -1.
  if (lock < 0 || flock(lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return lock;
  close(lock);
  return std::nullopt;
}

}  // namespace

bool is_no_regular_file(const fs::path& file) {
  std::error_code unreachable;
  // The link itself is looked at, not its target. A missing file gives false, so it can be
  // claimed.
  const fs::file_status status = fs::symlink_status(file, unreachable);
  return fs::exists(status) && !fs::is_regular_file(status);
}

fs::path Log_Claims::claim(const fs::path& file) {
  if (is_no_regular_file(file)) return file;
  // A repeated request finds its name here and skips the loop. Locking again would fail even
  // within this process, as `flock` treats a second `open` as another holder.
  Claim& claim = claims_[full_name(file)];
  fs::path own = file;
  for (int number = 2; claim.name.empty(); ++number) {
    if (const auto lock = lock_of(own))
      claim = {own.filename(), *lock};
    else
      own.replace_filename(file.stem().string() + std::to_string(number) + file.extension().string());
  }
  return own.replace_filename(claim.name);
}

fs::path Log_Claims::wanted_name(const fs::path& file) const {
  for (const auto& [wanted, claim] : claims_)
    if (full_name(file) == wanted.parent_path() / claim.name) return wanted.filename();
  return file.filename();
}

void Log_Claims::release() {
  for (const auto& [wanted, claim] : claims_)
    if (claim.lock >= 0) close(claim.lock);
  claims_.clear();
}

}  // namespace velmora
