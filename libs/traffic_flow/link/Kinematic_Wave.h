#pragma once

#include <span>

#include "core/Model.h"
#include "traffic_flow/link/Count_History.h"

namespace velmora {

// Newell's kinematic-wave model of a link, which looks only at how many vehicles have come onto it and left it. One
// that enters is at the end after the free-flow time. The room that it leaves there is at the start after the time of
// the backward wave. Both take whole simulation intervals.
class Kinematic_Wave {
 public:
  // Of an empty link. The network keeps the memory of the counts.
  Kinematic_Wave(const Link& link, Network& network);

  // Ends an interval. Both count from the start of the run.
  void record(int interval, int entered, int departed);

  // How many have had the time to drive to the end by the end of the interval that was recorded last.
  int due_by(int interval) const { return entered_.at(interval - entered_.size()); }

  // How many may enter in an interval, if all before it are recorded. `storage` is what the link holds in a jam.
  float room(int interval, float storage) const;

  // Sets the speed of the wave by a factor on the link's capacity: at the same jam density, more capacity makes it
  // faster.
  void follow_capacity(float adjustment);

  // The memory of the counts, which lie next to each other.
  std::span<const int> history() const { return {entered_.ring().begin(), departed_.ring().end()}; }

 private:
  const Link* link_;
  Count_History entered_;   // remembers the free-flow time
  Count_History departed_;  // remembers the time of the slowest wave
  int wave_intervals_;
};

}  // namespace velmora
