/*
 * Requests memory for the coming traffic steps in two to four passes over the same links or turns.
 * A pass asks for objects, and the next reads the pointers in them to ask for what lies behind.
 * Merging the passes would make each read wait for the load just requested. Objects whose pointers
 * are read must exist, whereas an address that is only passed to `fetch` needn't be valid.
 */
#include "traffic_flow/Fetch_Ahead.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora::fetch_ahead {
namespace {

// A prefetch never faults, so `first` may be null.
template <class Value>
[[gnu::always_inline]] inline void fetch(const Value* first, std::size_t count = 1) {
  constexpr std::uintptr_t cache_line = 64;
  const auto start = reinterpret_cast<std::uintptr_t>(first);
  // The mask rounds down to the start of a cache line, so that an object across a boundary is
  // loaded whole: 40 bytes at address 100 take the lines at 64 and 128.
  for (auto line = start & -cache_line; line < start + count * sizeof(Value); line += cache_line) {
    __builtin_prefetch(reinterpret_cast<const void*>(line), /*rw=*/0, /*locality=*/2);
    asm volatile("");  // or the compiler drops the loops, which have no effect
  }
}

// Its length, times, tolls and lanes.
void fetch_road(const Link& link) {
  // Each call loads just the cache line around the named field, so what else arrives depends on
  // the order of the fields in `Link`.
  fetch(&link.link_fftt);
  fetch(&link.num_lanes);
}

// All of a short road's, and the start of a long one's.
void fetch_history(const Link_Traffic& link) {
  // With ints of 4 bytes, 32 counts are 128 bytes: two cache lines, or three if they don't start
  // on a boundary.
  constexpr std::size_t most = 32;
  const std::span<const int> counts = link.wave().history();
  fetch(counts.data(), std::min(counts.size(), most));
}

// Follows the queue from its front for as many vehicles as the turn will transfer. The queue must
// hold at least that many, so this has to run before they are taken out. With a count of 0 the
// front isn't read.
template <class Visit>
void for_each_transfer(std::span<Turn_Traffic* const> turns, Visit visit) {
  for (const Turn_Traffic* turn : turns) {
    const Queued_Vehicle* car = turn->waiting_vehicles.front();
    for (int left = turn->transfered_veicles; left > 0; --left, car = car->behind) visit(*car->vehicle);
  }
}

}  // namespace

void queues(std::span<Link_Traffic* const> links) {
  for (const Link_Traffic* link : links) fetch(link);
  for (const Link_Traffic* link : links) {
    fetch_road(*link->link);
    fetch(link->node);
    fetch(link->turns.data(), link->turns.size());
    for (const Vehicle_Queue* queue : {&link->queues.thru_vehicle_queue(), &link->queues.turning_vehicle_queue()})
      if (!queue->empty()) fetch(queue->front());
  }
  // The second vehicle is found only through the first, which the pass before has requested.
  for (const Link_Traffic* link : links)
    for (const Vehicle_Queue* queue : {&link->queues.thru_vehicle_queue(), &link->queues.turning_vehicle_queue()})
      if (queue->size() > 1) fetch(queue->front()->behind);
}

void exits(std::span<Turn_Traffic* const> turns) {
  for (const Turn_Traffic* turn : turns) {
    fetch(turn->exit);
    // An empty queue needs no test here, since the front is only fetched and not read.
    fetch(turn->waiting_vehicles.front());
  }
  for (const Turn_Traffic* turn : turns) fetch(turn->exit->outbound_link);
  for (const Turn_Traffic* turn : turns) {
    fetch_history(*turn->exit->outbound_link);
    fetch_road(*turn->exit->outbound_link->link);
  }
}

void transfers(std::span<Turn_Traffic* const> turns) {
  for_each_transfer(turns, [](const Vehicle& vehicle) { fetch(&vehicle); });
  for_each_transfer(turns, [](const Vehicle& vehicle) {
    fetch(&vehicle.movement_plan()->trajectory_container);
    fetch(&vehicle.movement_plan()->current_trajectory_index);
    fetch(&vehicle.movement_plan()->final_energy_level);
  });
  // Asks for two units in a row. The second may lie past the end of the trajectory, which does no
  // harm to a prefetch.
  for_each_transfer(turns, [](const Vehicle& vehicle) { fetch(vehicle.movement_plan()->get_nth_unit(0), 2); });
  for_each_transfer(turns, [](const Vehicle& vehicle) {
    // Here the unit itself is read, so a vehicle without a further one must be skipped.
    if (const Trajectory_Unit* next = vehicle.movement_plan()->get_nth_unit(1)) fetch(next->next_turn);
  });
}

void states(std::span<Link_Traffic* const> links) {
  for (const Link_Traffic* link : links) fetch(link);
  for (const Link_Traffic* link : links) {
    fetch_history(*link);
    if (link->counts().vehicles_in_turns > 0) fetch_road(*link->link);
    const auto& vehicles = link->queues;
    for (const Vehicle_Queue* queue :
         {&vehicles.entering_vehicle_queue(), &vehicles.thru_vehicle_queue(), &vehicles.turning_vehicle_queue()}) {
      if (queue->empty()) continue;
      fetch(queue->front());
      // The last vehicle is wanted only if others have entered the link. For the entering queue
      // itself the test always holds, as empty queues were skipped above.
      if (!vehicles.entering_vehicle_queue().empty()) fetch(queue->back());
    }
  }
}

void costs(std::span<Link_Traffic* const> links) {
  for (const Link_Traffic* link : links) fetch(link);
  for (const Link_Traffic* link : links) {
    fetch(link->link);
    // The turns lie in one block, so they can be requested before any of them is read; their exits
    // have to wait for the next pass.
    fetch(link->turns.data(), link->turns.size());
  }
  for (const Link_Traffic* link : links)
    for (const Turn_Traffic& turn : link->turns) fetch(turn.exit);
}

}  // namespace velmora::fetch_ahead
