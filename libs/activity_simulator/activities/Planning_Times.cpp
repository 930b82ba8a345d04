/*
 * Keeps an iteration and a sub-iteration for each stage, with a bit in due_ that tells whether the
 * stage is still to run.
 */
#include "activity_simulator/activities/Planning_Times.h"

#include "core/Sub_Iterations.h"
#include "core/World.h"

namespace velmora {

// Written out because an atomic member can't be copied by default.
Planning_Times& Planning_Times::operator=(const Planning_Times& other) {
  iterations_ = other.iterations_;
  sub_iterations_ = other.sub_iterations_;
  due_ = other.due_.load();
  return *this;
}

void Planning_Times::schedule(Stage stage, Revision revision) {
  iterations_[index(stage)] = revision.iteration;
  sub_iterations_[index(stage)] = static_cast<std::uint8_t>(revision.sub_iteration);
  due_ |= bit(stage);
}

void Planning_Times::mark_done(Stage stage) {
  // Any value but not_scheduled would do: it lets revision() tell a done stage from one that was
  // never scheduled.
  sub_iterations_[index(stage)] = 0;
  due_ &= ~bit(stage);
}

void Planning_Times::mark_all_done() {
  sub_iterations_.fill(0);
  due_ = 0;
}

// The comparison is strict, so of two stages with the same revision the one listed first in Stage
// wins.
std::optional<Stage> Planning_Times::next() const {
  std::optional<Stage> first;
  for (std::size_t i = 0; i < stage_count; ++i) {
    const auto stage = static_cast<Stage>(i);
    if (is_due(stage) && (!first || revision(stage) < revision(*first))) first = stage;
  }
  return first;
}

Revision Planning_Times::revision(Stage stage) const {
  const std::uint8_t sub_iteration = sub_iterations_[index(stage)];
  if (is_due(stage)) return Revision::raw(iterations_[index(stage)], sub_iteration);
  if (sub_iteration == not_scheduled) return __revision_free;
  return Revision::raw(World::Instance().num_iterations(), sub_iteration::finished);
}

}  // namespace velmora
