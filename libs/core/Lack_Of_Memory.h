#pragma once

#include <new>

namespace velmora {

// A fatal error that says how much memory the process has, and what would need less.
[[noreturn]] void report_lack_of_memory();

// Does `work`; if the memory runs out meanwhile, it ends with that report.
template <class Work>
void report_if_memory_runs_out(Work work) {
  try {
    work();
  } catch (const std::bad_alloc&) {
    report_lack_of_memory();
  }
}

}  // namespace velmora
