#pragma once

namespace day {

class Day;

// Prints what a day that has run came to, and where its results lie.
void print_summary(const Day& day, double wall_seconds);

}  // namespace day
