/*
 * Passes the scheduling requests of an object on to the block that holds its slot, and gives the
 * slot back on `delete`. An object without a slot has no block, which `block()` turns into a fatal
 * error.
 */
#include "core/Execution_Object.h"

#include <utility>

#include "core/Fatal_Error.h"
#include "core/Memory_Allocation.h"
#include "core/Signal_Handler.h"
#include "core/engine/Object_Block.h"
#include "core/engine/Scheduled_Component_Manager.h"

namespace velmora {

// The slot is copied first, as the destructor ends the life of the member. The block retires the
// index before the object is destroyed, and the manager gets the slot last, when nothing lives in
// it any more.
void Scheduled_Object::operator delete(Scheduled_Object* object, std::destroying_delete_t) {
  const Slot slot = object->slot_;
  Scheduled_Component_Manager_Base& manager = slot.block->manager();
  DecrementMemory(manager.component_id(), manager.object_size());
  slot.block->retire(slot.index);
  object->~Scheduled_Object();
  manager.privFree(slot);
}

void Scheduled_Object::privLoad_Event(Event_Callback callback, Revision revision) {
  if (!block().load(slot_.index, callback, revision))
    THROW_FATAL_ERROR("An object can't be scheduled without a callback");
}

// The null callback asks the block to keep the one it has; if `load` refuses, that is the fatal
// error above.
void Scheduled_Object::privReschedule(Revision revision) { privLoad_Event(nullptr, revision); }

Revision Scheduled_Object::next_revision() const {
  return slot_.block ? slot_.block->revision_of(slot_.index) : __revision_omega;
}

void Scheduled_Object::Hand_To_World() { block().hand_to_world(slot_.index); }

void Scheduled_Object::move_into(Slot& slot) {
  // An object at another address, such as one made by value in the meantime, leaves the slot for
  // the object that lies in it.
  if (slot.block && slot.block->address(slot.index) == this) slot_ = std::exchange(slot, {});
}

Revision Scheduled_Object::checked_revision(int iteration, int sub_iteration) {
  if (iteration < 0) {
    PrintStack();
    THROW_FATAL_ERROR("sstart < 0");
  }
  return Revision(iteration, sub_iteration);
}

Object_Block& Scheduled_Object::block() const {
  if (!slot_.block) THROW_FATAL_ERROR("Only an object that was made with Allocate can be scheduled");
  return *slot_.block;
}

}  // namespace velmora
