#include "core/engine/Event_Block.h"

#include "core/World.h"

namespace velmora {

const std::uint32_t Event_Block::_data_offset = padded_size(sizeof(Event_Block));

Event_Block::Event_Block(Scheduled_Component_Manager_Base& manager, const Block_Layout& layout)
    : Object_Block(manager, layout), nodes_(layout.capacity), heap_(layout.capacity) {}

void Event_Block::Step(Revision now) { run_due_objects(*this, now); }

void Event_Block::set(std::uint32_t slot, Revision revision) {
  ibh_node& node = nodes_[slot];
  if (node.position != ibh_node::outside) heap_.erase(node);
  const World& world = World::Instance();
  const bool at_limit = world.is_running() && revision.iteration == static_cast<std::uint32_t>(world.num_iterations());
  node.next_revision = at_limit ? __revision_omega : revision;
  if (node.next_revision < __revision_omega) heap_.insert(node);
}

// An object that names `now` again comes straight back to the top, so a step makes at most as many calls as there are
// slots. The rest is left to a further pass.
std::uint32_t Event_Block::next_due(Revision now, std::uint32_t& runs) const {
  if (earliest() != now || runs++ == capacity()) return no_slot;
  return static_cast<std::uint32_t>(heap_.top() - nodes_.data());
}

Revision Event_Block::earliest() const { return heap_.top() ? heap_.top()->next_revision : __revision_omega; }

}  // namespace velmora
