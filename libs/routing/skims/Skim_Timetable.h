#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Model.h"
#include "core/Prefetch.h"
#include "routing/multimodal/Multimodal_Graph.h"
#include "routing/multimodal/Routing_Data.h"

namespace velmora {

// The timetable as it is printed, with the crowds that are expected now: all that a skim has to know of a hop lies
// together, and nobody asks for it trip by trip. Times are seconds.
class Skim_Timetable {
 public:
  // One trip over a hop.
  struct Run {
    int departure;
    int arrival;  // at the next stop
  };

  // What the other passengers of a run cost.
  struct Crowd {
    float penalty = 0;       // of boarding; negative if there is no place left
    float stand_weight = 0;  // 0 if there are seats
  };

  struct alignas(64) Hop {
    // Whether it is the one after `last` on the same line.
    bool follows(const Hop& last) const { return pattern == last.pattern && stop == last.stop + 1; }

    const Transit_Pattern* pattern;
    std::uint32_t stop;
    std::uint32_t first_run;
    std::uint32_t run_count;
    const Transit_Agency* agency;
    const Transit_Zone* boarding_zone;
    const Transit_Zone* alighting_zone;
    float least_ride;
    float first_departure;
    float runs_per_second;
    bool in_order;    // no run overtakes another before the stop
    bool is_crowded;  // some run is
    Link_Components::Types::Link_Type_Keys type;
  };

  // For the hops of the graph. `data` has the weights for crowds.
  Skim_Timetable(const Multimodal_Graph& graph, const Routing_Data& data);

  const Hop& hop(std::uint32_t hop) const { return hops_[hop]; }
  // In the order of the pattern's trips.
  std::span<const Run> runs(const Hop& hop) const { return std::span(runs_).subspan(hop.first_run, hop.run_count); }
  Crowd crowd(const Hop& hop, std::size_t run) const { return hop.is_crowded ? crowds_[hop.first_run + run] : Crowd{}; }
  // The first run from which on a trip may leave at `time` or later. It is found soonest from a guess near it.
  std::size_t first_run_from(const Hop& hop, float time, std::size_t guess) const;
  // A good one, since most lines keep a headway.
  std::size_t guess_run(const Hop& hop, float time) const {
    const float share = (time - hop.first_departure) * hop.runs_per_second;
    return static_cast<std::size_t>(std::clamp(share, 0.0f, static_cast<float>(hop.run_count - 1)));
  }

  // Start to load a hop and the one after it, where the same run goes on from there, and the runs around a time.
  void prefetch(std::uint32_t hop) const { velmora::prefetch(&hops_[hop]); }
  void prefetch_next(const Hop& hop, std::uint32_t run) const {
    velmora::prefetch(&hop + 1);
    velmora::prefetch(runs_.data() + hop.first_run + hop.run_count + run);
  }
  void prefetch_runs(const Hop& hop, float time) const {
    velmora::prefetch(&runs_[hop.first_run + guess_run(hop, time)]);
  }

 private:
  std::vector<Hop> hops_;
  std::vector<Run> runs_;
  std::vector<Crowd> crowds_;           // like `runs_`
  std::vector<int> latest_departures_;  // of a run and all before it
};

}  // namespace velmora
