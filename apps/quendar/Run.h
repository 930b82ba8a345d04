#pragma once

namespace quendar {

// Turns the world of the region that is loaded to its end, and takes the steps that close a run. Each of them is tried,
// whatever has failed before it; then the first failure is thrown.
void run_and_close();

}  // namespace quendar
