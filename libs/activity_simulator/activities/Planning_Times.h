#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <optional>

#include "core/Revision.h"

namespace velmora {

// The steps in which a plan is decided. Of those that are due together, the first listed runs first.
enum class Stage : std::uint8_t { duration, involved_persons, location, mode, start_time, route, add_to_schedule };

// When the stages of a plan run. A stage is not scheduled, or due, or done; one that is due after the end of the run
// stays due. Any thread may ask `is_due`; all else is for the turn of the plan's person.
class Planning_Times {
 public:
  Planning_Times() { sub_iterations_.fill(not_scheduled); }
  Planning_Times& operator=(const Planning_Times& other);

  // Makes the stage due at `revision`, whose sub-iteration is one of planning.
  void schedule(Stage stage, Revision revision);
  void mark_done(Stage stage);
  void mark_all_done();

  bool is_due(Stage stage) const { return due_.load(std::memory_order_relaxed) & bit(stage); }
  // The due stage that comes first.
  std::optional<Stage> next() const;
  // When a due stage runs. All ones if the stage isn't scheduled, the finished revision if it is done.
  Revision revision(Stage stage) const;

 private:
  static constexpr std::size_t stage_count = static_cast<std::size_t>(Stage::add_to_schedule) + 1;
  static constexpr std::uint8_t not_scheduled = 0xFF;
  static constexpr std::size_t index(Stage stage) { return static_cast<std::size_t>(stage); }
  static constexpr std::uint8_t bit(Stage stage) { return 1 << index(stage); }

  std::array<std::uint32_t, stage_count> iterations_ = {};
  std::array<std::uint8_t, stage_count> sub_iterations_;
  std::atomic<std::uint8_t> due_ = 0;  // a bit for each stage
};

}  // namespace velmora
