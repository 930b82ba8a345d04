#pragma once

#include <cstdint>
#include <vector>

#include "core/engine/Intrusive_Binary_Heap.h"
#include "core/engine/Object_Block.h"

namespace velmora {

// A block that keeps its scheduled objects in a heap, and takes those that are due off the top.
class Event_Block final : public Object_Block {
 public:
  static const std::uint32_t _data_offset;

  Event_Block(Scheduled_Component_Manager_Base& manager, const Block_Layout& layout);

  void Step(Revision now) override;

 private:
  friend class Object_Block;

  Revision get(std::uint32_t slot) const override { return nodes_[slot].next_revision; }
  void set(std::uint32_t slot, Revision revision) override;
  std::uint32_t next_due(Revision now, std::uint32_t& runs) const;
  Revision end_step() const { return earliest(); }
  Revision earliest() const;

  std::vector<ibh_node> nodes_;  // one for each slot
  Intrusive_Binary_Heap heap_;
};

}  // namespace velmora
