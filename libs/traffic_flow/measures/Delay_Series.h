// The delays of links and turns by the assignment interval in which vehicles entered the link: what the next run
// routes by. Nothing is kept unless the run writes its turn measures. Times are seconds from the start of the run.
#pragma once

#include <memory_resource>
#include <span>
#include <vector>

#include "core/Mean.h"
#include "core/Model.h"

namespace Routing_Components {
struct H5_Data_Array;
}
namespace velmora {
class Link_Graph;

// For the traffic. One link, or one movement, is noted by one thread at a time.

// A vehicle has reached the end of the link, `delay` later than at free flow.
void note_link_delay(const Link& link, float enter_time, float delay);

// A vehicle has left its link through the movement.
void note_turn_delay(const Turn_Movement& movement, float enter_time, float delay);

// What its signal or sign costs the movement, from the current assignment interval on.
void note_control_penalty(const Turn_Movement& movement, float penalty);

// What has been noted. It takes room only for the intervals in which something happened.
class Delay_Series {
 public:
  // Needs the routable networks. With "time_dependent_routing" it is fatal if their history lacks a turn.
  explicit Delay_Series(const Network& network);

  // How many assignment intervals have run, with the one that a stop cuts short. What the run has beyond its last whole
  // one belongs to that.
  int intervals() const;

  // The movement's delay for each of them, smoothed and blended with its history; for any number of threads.
  void turn_penalty_by_entry(const Turn_Movement& movement, std::span<float> penalties) const;

 private:
  friend void note_link_delay(const Link&, float, float);
  friend void note_turn_delay(const Turn_Movement&, float, float);
  friend void note_control_penalty(const Turn_Movement&, float);

  // A series is a chain of entries, each of which leads to the one before. The latest lie in the arrays below, where
  // most notes end; the others are in the archives.
  struct Delays {
    int interval = 0;
    Mean<float> mean = {};
    const Delays* earlier = nullptr;
  };
  struct Penalty {
    int from_interval = 0;
    float seconds = 0;
    const Penalty* earlier = nullptr;
  };
  struct alignas(64) Archive {
    std::pmr::monotonic_buffer_resource memory;
  };

  template <class Entry>
  const Entry* archive(const Entry& entry);
  void add(Delays& latest, float enter_time, float delay);
  std::vector<Mean<float>> by_interval(const Delays& latest) const;
  std::vector<float> _calculate_moe_for_assignment_interval_by_entry(const Link& link) const;
  std::vector<float> turn_time_profile(const Turn_Movement& movement) const;
  void blend_with_history(const Turn_Movement& movement, std::span<float> profile) const;

  int intervals_;
  float interval_length_;
  const Link_Graph* roads_ = nullptr;
  const Routing_Components::H5_Data_Array* history_ = nullptr;  // by the turns of `roads_`

  // By internal id.
  std::vector<Delays> link_delays_;
  std::vector<Delays> turn_delays_;
  std::vector<Penalty> control_penalties_;

  std::vector<Archive> archives_by_thread_;
};

}  // namespace velmora
