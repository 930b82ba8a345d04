/*
 * Puts signals back to their default action and logs stack traces. For a trace, libbacktrace walks
 * the stack and hands each frame to a callback, which drops the frames of the reporting itself,
 * shortens the symbol and appends to a shared text. The text is logged once, at the end, so that
 * other threads' messages can't split it.
 */
#include "core/Signal_Handler.h"

#include <backtrace.h>
#include <cxxabi.h>
#include <dlfcn.h>

#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <sstream>
#include <string>
#include <string_view>

#include "core/Logging.h"

namespace velmora {
namespace {

// Passed through libbacktrace's untyped data pointer; `frames` counts only the frames that were
// printed.
struct Trace {
  std::ostringstream text;
  int frames = 0;
};

std::string demangled(const char* symbol) {
  const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr), std::free);
  return name ? name.get() : symbol;
}

// The name without template arguments and parameter lists.
std::string pruned(std::string_view name) {
  constexpr std::string_view anonymous = "(anonymous namespace)";
  std::string result;
  int depth = 0;
  // Text inside brackets is dropped by depth: "a::B<int>::f(int)" becomes "a::B::f".
  for (std::size_t i = 0; i < name.size(); ++i) {
    const char c = name[i];
    // These parentheses belong to the name, so they must be recognized before the bracket rules
    // see them.
    if (depth == 0 && name.substr(i).starts_with(anonymous)) {
      result += anonymous;
      i += anonymous.size() - 1;
    } else if (depth == 0 && (c == '<' || c == '>') && (result.ends_with("operator") || result.ends_with(c))) {
      // In "operator<<" the first bracket is kept because it follows "operator", the second
      // because it follows its like.
      result += c;
    } else if (c == '<' || c == '(') {
      ++depth;
    } else if ((c == '>' || c == ')') && depth > 0) {
      --depth;
    } else if (depth == 0) {
      result += c;
    }
  }
  return result;
}

// The symbol tests also work without debug information, when `file` is the name of the binary and
// not of a source.
bool is_part_of_reporting(const std::string& file, const std::string& symbol) {
  return file.find("Signal_Handler") != std::string::npos || symbol.find("PrintStack") != std::string::npos ||
         symbol.find("handler(int)") != std::string::npos;
}

// Called by libbacktrace for each frame. Returning 0 continues the walk, so a skipped frame
// doesn't end the trace.
int add_frame(void* data, std::uintptr_t address, const char* source, int line, const char* function) {
  Dl_info object{};
  if (!dladdr(reinterpret_cast<void*>(address), &object)) return 0;
  if (!function) function = object.dli_sname;
  const std::string symbol = function ? demangled(function) : "??";
  const std::string file = std::filesystem::path(source ? source : object.dli_fname).filename();
  if (is_part_of_reporting(file, symbol)) return 0;

  auto& [text, frames] = *static_cast<Trace*>(data);
  // The offset from the object's load address stays the same between runs, wherever the loader
  // puts the library.
  text << "\n#" << frames++ << " 0x" << std::hex << address - reinterpret_cast<std::uintptr_t>(object.dli_fbase)
       << std::dec << " in " << pruned(symbol) << "\n     at " << file;
  if (line > 0) text << ':' << line;
  return 0;
}

// Missing debug information only makes the trace poorer.
void ignore_error(void*, const char*, int) {}

}  // namespace

void remove_signal_handlers() {
  Log::print("Removing signal handlers\n");
  for (const int signal : {SIGINT, SIGILL, SIGABRT, SIGFPE, SIGSEGV, SIGTERM, SIGQUIT, SIGBUS, SIGKILL, SIGALRM,
                           SIGSTOP, SIGTSTP, SIGXCPU, SIGXFSZ, SIGPWR}) {
    // The system refuses to change SIGKILL and SIGSTOP; for these two the call has no effect.
    std::signal(signal, SIG_DFL);
  }
  Log::info("Turned off signal handler");
}

void PrintStack() {
  // Built once and kept, since libbacktrace has no call to free a state. Threads share it, hence
  // the threaded mode.
  static backtrace_state* const state = backtrace_create_state(nullptr, /*threaded=*/1, ignore_error, nullptr);
  Trace trace;
  trace.text << "Stack trace (most recent call first):";
  if (state) backtrace_full(state, 0, add_frame, ignore_error, &trace);
  Log::error(trace.text.str());
}

}  // namespace velmora
