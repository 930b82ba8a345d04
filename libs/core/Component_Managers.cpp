/*
 * Builds the blocks from which scheduled objects get their slots, and deletes data objects one by
 * one. Both scheduled managers go through `build` and differ in the block type they name.
 */
#include "core/Component_Managers.h"

#include "core/Fatal_Error.h"
#include "core/engine/Event_Block.h"
#include "core/engine/Execution_Block.h"

namespace velmora {
namespace {

template <class Block>
Block* build(Scheduled_Component_Manager_Base& manager, std::uint32_t slot_size, Block_Memory& memory) {
  // The same layout goes to the allocation and to the constructor, so the storage and the block
  // agree on offset, slot size and number of slots.
  const Block_Layout layout(Block::_data_offset, slot_size, manager.objects_per_block);
  return new (layout, memory) Block(manager, layout);
}

}  // namespace

Object_Block* Execution_Component_Manager_Base::new_block(std::uint32_t slot_size, Block_Memory& memory) {
  return build<Execution_Block>(*this, slot_size, memory);
}

Object_Block* Event_Component_Manager_Base::new_block(std::uint32_t slot_size, Block_Memory& memory) {
  return build<Event_Block>(*this, slot_size, memory);
}

void Data_Component_Manager_Base::Free(Data_Object* object) {
  if (!object) THROW_FATAL_ERROR("wE SHOULD NOT FREE ALREADY FREED MEMORY!");
  delete object;
}

}  // namespace velmora
