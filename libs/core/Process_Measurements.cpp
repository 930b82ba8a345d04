/*
 * Asks the system for the time and for memory figures and converts them to seconds and bytes,
 * keeping no state between calls.
 */
#include "core/Process_Measurements.h"

#include <sys/resource.h>
#include <unistd.h>

#include <cstdint>
#include <fstream>

bool gettime(timespec* time) { return clock_gettime(CLOCK_REALTIME, time) == 0; }

double get_current_cpu_time_in_seconds() {
  // Zeroed, so that a failing clock yields 0.
  timespec time{};
  gettime(&time);
  return static_cast<double>(std::int64_t{time.tv_sec} * 1'000'000'000 + time.tv_nsec) / 1e9;
}

std::size_t getPeakRSS() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  // Linux reports this in kilobytes: 2048 becomes 2,097,152 bytes.
  return static_cast<std::size_t>(usage.ru_maxrss) * 1024;
}

std::size_t getCurrentRSS() {
  std::size_t total_pages = 0;
  std::size_t resident_pages = 0;
  // The file counts pages, total before resident; 1000 resident pages of 4096 bytes give
  // 4,096,000.
  if (!(std::ifstream("/proc/self/statm") >> total_pages >> resident_pages)) return 0;
  return resident_pages * static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
}

std::size_t physical_memory() { return static_cast<std::size_t>(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE); }
