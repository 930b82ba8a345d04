/*
 * Limits what a link sends and takes by two cumulative counts, read with a delay. The entries are
 * read one free-flow time back, the departures one backward-wave time back, and both delays are
 * whole intervals. Each interval has to be recorded before the room in the next is asked for. A
 * change of capacity only changes how far back the departures are read, never beyond what their
 * ring remembers.
 */
#include "traffic_flow/link/Kinematic_Wave.h"

#include <algorithm>
#include <cmath>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/link/Road_Capacity.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"

namespace velmora {
namespace {

int whole_intervals(float seconds, const Link& link) {
  constexpr float most = 1e6;  // each interval takes a slot in a ring
  const float intervals = std::ceil(seconds / static_cast<float>(the_scenario().simulation_interval_length_in_second));
  // Written as a negation so that NaN, which fails every comparison, ends here too.
  if (!(intervals <= most))
    THROW_FATAL_ERROR(link.key() << " is too long for its speed and capacity: traffic takes " << seconds << " s.");
  // At least one interval, as a ring needs a slot. With intervals of 6 s, 13 s take 3.
  return std::max(1, static_cast<int>(intervals));
}

int intervals_at(float mph, const Link& link) {
  return whole_intervals(link.whole_seconds_at(to_meters_per_second(mph)), link);
}

}  // namespace

Kinematic_Wave::Kinematic_Wave(const Link& link, Network& network)
    : link_(&link), wave_intervals_(intervals_at(link.backward_wave_speed, link)) {
  const int drive_intervals = whole_intervals(link.link_fftt, link);
  // One array for both, entries first, because history() spans from the start of one ring to the
  // end of the other. The size of the first ring also serves as the driving time in due_by.
  const std::span<int> rings = network.make_array<int>(drive_intervals + wave_intervals_);
  entered_ = Count_History(rings.first(drive_intervals));
  departed_ = Count_History(rings.last(wave_intervals_));
}

void Kinematic_Wave::record(int interval, int entered, int departed) {
  entered_.record(interval, entered);
  departed_.record(interval, departed);
}

// Where the jam density isn't enforced, a link that is fuller than its lanes allow counts as just full: it goes on
// taking what its pockets would hold.
float Kinematic_Wave::room(int interval, float storage) const {
  int entered = entered_.latest();
  // The oldest departures that the ring still holds set the cap. Say 70 entered, 38 had left by
  // then, the jammed lanes hold 18 and storage is 20: the 70 count as 56. With 40 departures one
  // wave time back, the room is 40 - 56 + 20 = 4 instead of 0.
  if (!the_scenario().jam_density_constraints_enforced)
    entered = std::min(entered, departed_.at(interval - 1 - departed_.size()) + vehicles_on_jammed_lanes(*link_));
  return std::max(static_cast<float>(departed_.at(interval - wave_intervals_) - entered) + storage, 0.0f);
}

void Kinematic_Wave::follow_capacity(float adjustment) {
  const float flow = adjustment * link_->maximum_flow_rate;
  const float speed = link_->free_flow_speed;
  // The wave of a triangular diagram: a flow of 1800 at 60 mph and a jam density of 200 give
  // 108000 / 10200, about 10.6 mph.
  const float wave = flow * speed / (speed * the_scenario().jam_density - flow);
  // The link's own wave speed is the floor, since the ring was sized for it. If speed and flow are
  // both 0, the wave is NaN, the comparison is false and the floor holds too.
  wave_intervals_ = intervals_at(wave > link_->backward_wave_speed ? wave : link_->backward_wave_speed, *link_);
}

}  // namespace velmora
