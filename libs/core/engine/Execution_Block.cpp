/*
 * Finds the due slots of a block through a summary of each line of revisions. `set` renews the
 * summary of the line it changes, `next_due` passes over lines by it, and `end_step` takes the
 * block's next revision from the summaries alone.
 */
#include "core/engine/Execution_Block.h"

#include <algorithm>
#include <span>

namespace velmora {

const std::uint32_t Execution_Block::_data_offset = padded_size(sizeof(Execution_Block));

Execution_Block::Execution_Block(Scheduled_Component_Manager_Base& manager, const Block_Layout& layout)
    : Object_Block(manager, layout),
      earliest_in_line_(std::make_unique<Earliest[]>(line_count())),
      lines_(std::make_unique<Line[]>(line_count())) {
  // The last line may have entries beyond the capacity. They keep this value, so scans can cover
  // whole lines.
  for (std::uint32_t line = 0; line < line_count(); ++line) lines_[line].revisions.fill(__revision_omega);
}

void Execution_Block::Step(Revision now) { run_due_objects(*this, now); }

void Execution_Block::prefetch() const {
  constexpr std::uint32_t stride = __cache_line_size / sizeof(Earliest);
  for (std::uint32_t line = 0; line < line_count(); line += stride) __builtin_prefetch(&earliest_in_line_[line]);
  // The summaries needn't start on a cache line, so the strides may miss the line of the last one.
  __builtin_prefetch(&earliest_in_line_[line_count() - 1]);
  const std::uint32_t slot = likely_next_slot_.load(std::memory_order_relaxed);
  __builtin_prefetch(&lines_[slot / per_line]);
  __builtin_prefetch(address(slot));
}

Revision Execution_Block::get(std::uint32_t slot) const { return lines_[slot / per_line].revisions[slot % per_line]; }

void Execution_Block::set(std::uint32_t slot, Revision revision) {
  const std::uint32_t line = slot / per_line;
  lines_[line].revisions[slot % per_line] = revision;
  Earliest earliest;
  for (std::uint32_t other = line * per_line; const Revision candidate : lines_[line].revisions) {
    if (candidate < earliest.revision) earliest = {candidate, other};
    ++other;
  }
  earliest_in_line_[line] = earliest;
}

// The cursor moves past each slot it returns, so an object that becomes due at `now` again isn't
// returned twice on one cursor.
std::uint32_t Execution_Block::next_due(Revision now, std::uint32_t& cursor) const {
  for (std::uint32_t line = cursor / per_line; line < line_count(); cursor = ++line * per_line) {
    // A line whose earliest is before `now` may still hold `now`, so only later ones are passed
    // over.
    if (earliest_in_line_[line].revision > now) continue;
    for (; cursor < (line + 1) * per_line; ++cursor)
      if (get(cursor) == now) return cursor++;
  }
  return no_slot;
}

Revision Execution_Block::end_step() {
  const Earliest earliest = std::ranges::min(std::span(earliest_in_line_.get(), line_count()), {}, &Earliest::revision);
  likely_next_slot_.store(earliest.slot, std::memory_order_relaxed);
  return earliest.revision;
}

}  // namespace velmora
