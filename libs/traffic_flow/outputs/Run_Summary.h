// How far a run has come. Counts and distances are those of the real traffic that the simulated vehicles stand for.
#pragma once

#include <iosfwd>
#include <string>

#include "core/Model.h"
#include "traffic_flow/Traffic_Interval.h"

namespace velmora {

// A line for the log.
std::string progress_line(const Network& network, Traffic_Interval interval);

// A row of "summary.csv". It is flushed, so that a long run can be watched.
void _write_output_summary(std::ostream& out, const Network& network, Traffic_Interval interval);

}  // namespace velmora
