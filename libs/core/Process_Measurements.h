// What time it is and how much memory the process has; for any thread.
#pragma once

#include <cstddef>
#include <ctime>

// Reads the real-time clock; false if that fails.
bool gettime(timespec* time);

// The wall clock, despite the name: seconds since the epoch.
double get_current_cpu_time_in_seconds();

// The most memory that the process has had resident, in bytes.
std::size_t getPeakRSS();

// The memory that it has resident now, in bytes; 0 if that can't be read.
std::size_t getCurrentRSS();

// The memory of the machine, in bytes.
std::size_t physical_memory();
