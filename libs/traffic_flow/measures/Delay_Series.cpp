/*
 * Collects delays on links and in turns, and control penalties, as the simulation runs, and makes
 * profiles by assignment interval of them. The note functions do nothing if the run has no series.
 * The latest entry of a link or turn is held in place, and earlier ones are archived in a chain
 * that leads back in order of recording. Queries walk that chain to fill one value per interval; a
 * turn's penalties are then smoothed and, if there is a history, blended with it.
 */
#include "traffic_flow/measures/Delay_Series.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <functional>
#include <numeric>

#include "core/Fatal_Error.h"
#include "core/World.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Traffic_Interval.h"
#include "traffic_flow/measures/Network_Measures.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

Delay_Series* series_of_the_run() { return the_network()._measures->delay_series(); }

// The mean over a window that is centred on each value, as far as it lies within them.
void smooth(std::span<const float> values, int window, std::span<float> means) {
  std::vector<double> sums(values.size() + 1);
  std::inclusive_scan(values.begin(), values.end(), sums.begin() + 1, std::plus<double>(), 0.0);
  for (std::ptrdiff_t i = 0; i < std::ssize(values); ++i) {
    // With a window of 3 the first value is averaged with the next alone; with a window of 4,
    // value 5 takes 3 to 6, one more before it than after.
    const auto first = std::max<std::ptrdiff_t>(i - window / 2, 0);
    const auto end = std::min<std::ptrdiff_t>(i - window / 2 + window, std::ssize(values));
    means[i] = static_cast<float>((sums[end] - sums[first]) / static_cast<double>(end - first));
  }
}

// Who enters later doesn't leave earlier: a delay falls no faster than time passes.
void keep_in_order(std::span<float> delays, float interval_length) {
  // At intervals of 60 s, delays of 100 and 20 become 100 and 40. Each step reads the value before
  // it as already raised, so a peak fades over several intervals.
  for (std::size_t i = 1; i < delays.size(); ++i) delays[i] = std::max(delays[i], delays[i - 1] - interval_length);
}

}  // namespace

void note_link_delay(const Link& link, float enter_time, float delay) {
  if (Delay_Series* const series = series_of_the_run())
    series->add(series->link_delays_[link.internal_id], enter_time, delay);
}

void note_turn_delay(const Turn_Movement& movement, float enter_time, float delay) {
  if (Delay_Series* const series = series_of_the_run())
    series->add(series->turn_delays_[movement.internal_id], enter_time, delay);
}

void note_control_penalty(const Turn_Movement& movement, float penalty) {
  Delay_Series* const series = series_of_the_run();
  if (!series) return;
  auto& latest = series->control_penalties_[movement.internal_id];
  // Just changes are recorded: a penalty holds until the next entry.
  if (penalty != latest.seconds)
    latest = {Traffic_Interval::current().assignment_interval(), penalty, series->archive(latest)};
}

Delay_Series::Delay_Series(const Network& network)
    : intervals_(std::max(the_scenario().num_assignment_intervals, 1)),
      interval_length_(static_cast<float>(the_scenario().assignment_interval_length_in_second)),
      link_delays_(network._links_container.size()),
      turn_delays_(network._turn_movements_container.size()),
      control_penalties_(turn_delays_.size()),
      archives_by_thread_(World::Instance().num_threads() + 1) {
  const Graph_Pool& graphs = network._routable_networks.front()->_graph_pool();
  if (!graphs.time_dependent_graph) return;
  roads_ = &graphs.road_links;
  history_ = &graphs.time_dependent_graph->_turn_moe_data();
  if (history_->known_turns < turn_delays_.size())
    THROW_FATAL_ERROR("Turn UUID (" << network._turn_movements_container[history_->known_turns]->dbid
                                    << ") not found in historic set.");
}

int Delay_Series::intervals() const {
  return std::min(Traffic_Interval::current().assignment_interval() + 1, intervals_);
}

template <class Entry>
const Entry* Delay_Series::archive(const Entry& entry) {
  // Copied into the calling thread's own memory, so that threads don't allocate from one resource
  // at the same time.
  return std::pmr::polymorphic_allocator<>(&archives_by_thread_[__thread_id].memory).new_object<Entry>(entry);
}

void Delay_Series::add(Delays& latest, float enter_time, float delay) {
  // At intervals of 300 s, an entry time of 950 belongs to interval 3; times past the end go into
  // the last.
  const int interval = std::clamp(static_cast<int>(enter_time / interval_length_), 0, intervals_ - 1);
  // If vehicles are noted out of order, an interval gets several entries in the chain; by_interval
  // adds them together.
  if (latest.mean.count > 0 && latest.interval != interval) latest = {.earlier = archive(latest)};
  latest.interval = interval;
  latest.mean.add(delay);
}

std::vector<Mean<float>> Delay_Series::by_interval(const Delays& latest) const {
  std::vector<Mean<float>> all(intervals_);
  for (const Delays* entry = &latest; entry; entry = entry->earlier) all[entry->interval].add(entry->mean);
  return all;
}

std::vector<float> Delay_Series::_calculate_moe_for_assignment_interval_by_entry(const Link& link) const {
  std::vector<float> means(intervals_);
  std::ranges::transform(by_interval(link_delays_[link.internal_id]), means.begin(), &Mean<float>::value);
  keep_in_order(means, interval_length_);
  return means;
}

std::vector<float> Delay_Series::turn_time_profile(const Turn_Movement& movement) const {
  const std::vector<float> on_link = _calculate_moe_for_assignment_interval_by_entry(*movement.inbound_link);
  const std::vector<Mean<float>> in_turn = by_interval(turn_delays_[movement.internal_id]);

  std::vector<float> profile(intervals_);
  // The chain runs from the newest penalty back, so the intervals are walked backwards too. Of two
  // changes within an interval the newer is met first and wins. The oldest entry must start at
  // interval 0 or before, or the walk would run off the chain.
  const Penalty* penalty = &control_penalties_[movement.internal_id];
  for (int i = intervals_ - 1; i >= 0; --i) {
    while (penalty->from_interval > i) penalty = penalty->earlier;
    // An interval without vehicles in the turn has the penalty alone, whatever the link's delay.
    profile[i] = std::max(penalty->seconds, in_turn[i].count > 0 ? std::max(in_turn[i].value(), on_link[i]) : 0);
  }
  keep_in_order(profile, interval_length_);
  return profile;
}

void Delay_Series::blend_with_history(const Turn_Movement& movement, std::span<float> profile) const {
  const float weight = the_scenario().skim_averaging_factor;
  const std::uint32_t record = number(turn_of(*roads_, movement));
  for (std::size_t i = 0; i < profile.size(); ++i) {
    // With a weight of 0.3, 20 s now and 40 s in the history give 0.3 * 20 + 0.7 * 40 = 34. Where
    // the history has no number, the new value stays.
    const float earlier = history_->value(history_->bin(static_cast<float>(i) * interval_length_), record);
    if (!std::isnan(earlier)) profile[i] = weight * profile[i] + (1 - weight) * earlier;
  }
}

void Delay_Series::turn_penalty_by_entry(const Turn_Movement& movement, std::span<float> penalties) const {
  const int window = std::max(the_scenario().num_assignment_intervals_per_aggregation_interval, 1);
  const std::vector<float> profile = turn_time_profile(movement);
  // The caller may ask for fewer intervals than the profile has, but not for more.
  smooth(std::span(profile).first(penalties.size()), window, penalties);
  if (history_) blend_with_history(movement, penalties);
  // Blending can bring back a fall that is too steep, so the order is restored last.
  keep_in_order(penalties, interval_length_);
}

}  // namespace velmora
