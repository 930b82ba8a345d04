/*
 * Keeps the state of each slot in a block and the revision at which the block is next due. Loading
 * an event writes the slot's revision through the derived class, and tells the manager if the
 * block becomes due earlier. An object goes from free to owned, perhaps to the world, and to free
 * again, while a retired one takes no more events.
 */
#include "core/engine/Object_Block.h"

#include <sanitizer/asan_interface.h>

#include "core/engine/Scheduled_Component_Manager.h"

namespace velmora {

// Free slots are poisoned, so that the address sanitizer finds the use of a freed object as it does on the heap.
Object_Block::Object_Block(Scheduled_Component_Manager_Base& manager, const Block_Layout& layout)
    : slots_(reinterpret_cast<std::byte*>(this) + layout.data_offset),
      slot_size_(layout.slot_size),
      capacity_(layout.capacity),
      manager_(manager),
      states_(std::make_unique<Slot_State[]>(capacity_)) {
  ASAN_POISON_MEMORY_REGION(slots_, std::size_t{capacity_} * slot_size_);
}

Object_Block::~Object_Block() = default;

bool Object_Block::load(std::uint32_t slot, Event_Callback callback, Revision revision) {
  revision = std::min(revision, __revision_omega);
  ScopedLock lock(lock_);
  if (states_[slot] == Slot_State::retired) return true;
  if (!callback) callback = object(slot)->event_callback_;
  if (!callback) return false;

  object(slot)->event_callback_ = callback;
  // The running slot's revision isn't set here, only noted: the last load by the object itself
  // counts, but the earliest of those by others.
  if (slot != running_.slot) {
    set(slot, revision);
    // If the block is next due at iteration 40, a load for 60 changes only the slot, while one for
    // 20 also moves the block.
    if (revision >= next_revision()) return true;
    next_revision_.store(revision, std::memory_order_relaxed);
    manager_.Update_Schedule(*this);
  } else if (Stepping::block == this) {
    running_.loaded_by_itself = revision;
  } else {
    running_.loaded_by_others = std::min(running_.loaded_by_others, revision);
  }
  return true;
}

Revision Object_Block::revision_of(std::uint32_t slot) {
  ScopedLock lock(lock_);
  return get(slot);
}

void Object_Block::hand_to_world(std::uint32_t slot) {
  ScopedLock lock(lock_);
  states_[slot] = Slot_State::worlds;
}

void Object_Block::retire(std::uint32_t slot) {
  ScopedLock lock(lock_);
  states_[slot] = Slot_State::retired;
  set(slot, __revision_omega);
  if (running_.slot == slot) running_ = {};
}

// The block must have a free slot, as the search has no other end. No slot below `first_free_` is
// free, which `privFree` maintains by lowering it.
std::uint32_t Object_Block::privAllocate() {
  while (states_[first_free_] != Slot_State::free) ++first_free_;
  states_[first_free_] = Slot_State::owned;
  ++allocated_;
  ASAN_UNPOISON_MEMORY_REGION(address(first_free_), slot_size_);
  return first_free_++;
}

void Object_Block::privFree(std::uint32_t slot) {
  states_[slot] = Slot_State::free;
  if (--allocated_ == 0) next_revision_ = __revision_omega;  // or its next object would take the world back
  ASAN_POISON_MEMORY_REGION(address(slot), slot_size_);
  first_free_ = std::min(first_free_, slot);
}

void Object_Block::cancel_events() {
  for (std::uint32_t slot = 0; slot < capacity_; ++slot) set(slot, __revision_omega);
  next_revision_ = __revision_omega;
}

// Retiring overwrites the state, so an object that is already retired isn't collected.
void Object_Block::collect_world_objects(std::vector<Scheduled_Object*>& objects) const {
  for (std::uint32_t slot = 0; slot < capacity_; ++slot)
    if (states_[slot] == Slot_State::worlds) objects.push_back(object(slot));
}

}  // namespace velmora
