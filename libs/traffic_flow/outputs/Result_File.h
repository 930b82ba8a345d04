#pragma once

#include <vector>

#include "core/Model.h"
#include "traffic_flow/Traffic_Interval.h"
#include "traffic_flow/measures/Link_Measures.h"

namespace velmora {

class Delay_Series;

// The groups "link_moe" and "turn_moe" of the scenario's HDF5 result file, each if its key is on. The file is open, and
// its lock held, only during a call. Whatever goes wrong is fatal.
class Result_File {
 public:
  // Lays out every table for the whole run. What is never written reads as zero.
  explicit Result_File(const Network& network);

  // Writes the assignment interval that ends with `interval`. Its row goes by the clock: row 0 is that of midnight.
  void write_assignment_interval(Traffic_Interval interval, const Link_Records& records) const;

  // Writes "turn_penalty_by_entry", whose row 0 is the run's first assignment interval.
  void write_penalties_by_entry(const Delay_Series& delays) const;

 private:
  std::vector<const Link*> roads_;  // empty if links are not written
  const std::vector<Turn_Movement*>& turns_;
  bool writes_turns_;
};

}  // namespace velmora
