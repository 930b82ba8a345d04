#pragma once

namespace day {

// Prints what a run that has ended came to, and where its results lie.
void print_summary(double wall_seconds, int workers);

}  // namespace day
