#include "core/engine/Execution_Block.h"

#include <algorithm>

namespace velmora {

const std::uint32_t Execution_Block::_data_offset = padded_size(sizeof(Execution_Block));

Execution_Block::Execution_Block(Scheduled_Component_Manager_Base& manager, const Block_Layout& layout)
    : Object_Block(manager, layout),
      earliest_in_line_(std::make_unique<Revision[]>(line_count())),
      lines_(std::make_unique<Line[]>(line_count())) {
  for (std::uint32_t line = 0; line < line_count(); ++line) {
    earliest_in_line_[line] = __revision_omega;
    lines_[line].revisions.fill(__revision_omega);
  }
}

void Execution_Block::Step(Revision now) { run_due_objects(*this, now); }

Revision Execution_Block::get(std::uint32_t slot) const { return lines_[slot / per_line].revisions[slot % per_line]; }

void Execution_Block::set(std::uint32_t slot, Revision revision) {
  auto& revisions = lines_[slot / per_line].revisions;
  revisions[slot % per_line] = revision;
  earliest_in_line_[slot / per_line] = std::ranges::min(revisions);
}

std::uint32_t Execution_Block::next_due(Revision now, std::uint32_t& cursor) const {
  for (std::uint32_t line = cursor / per_line; line < line_count(); cursor = ++line * per_line) {
    if (earliest_in_line_[line] > now) continue;
    for (; cursor < (line + 1) * per_line; ++cursor)
      if (get(cursor) == now) return cursor++;
  }
  return no_slot;
}

Revision Execution_Block::earliest() const {
  return *std::min_element(earliest_in_line_.get(), earliest_in_line_.get() + line_count());
}

}  // namespace velmora
