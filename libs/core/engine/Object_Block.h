#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/Execution_Object.h"
#include "core/Spin_Lock.h"
#include "core/engine/Block_Layout.h"
#include "core/engine/Block_Memory.h"

namespace velmora {

class Scheduled_Component_Manager_Base;

// A header, followed in the same allocation by equal slots for the objects of one type, and the schedule of those
// objects. A subclass decides how the revisions are kept. They lie outside the slots, so nothing that a destructor
// does to a slot can make it run.
//
// One lock guards a block. It is never held while a callback or a destructor runs.
class Object_Block {
 public:
  Object_Block(const Object_Block&) = delete;
  Object_Block& operator=(const Object_Block&) = delete;
  virtual ~Object_Block();

  static void* operator new(std::size_t, const Block_Layout& layout, Block_Memory& from) {
    return from.take(layout.bytes);
  }
  static void operator delete(void* block, const Block_Layout&, Block_Memory&) { Block_Memory::give_back(block); }
  static void operator delete(void* block) { Block_Memory::give_back(block); }

  // Runs the objects that are due at `now`. One thread steps a block in a pass.
  virtual void Step(Revision now) = 0;
  // Starts fetching the memory that the next step will need. It changes nothing.
  virtual void prefetch() const {}
  // No object is due before this revision.
  Revision next_revision() const { return next_revision_.load(std::memory_order_relaxed); }

  // Schedules the object in `slot`; without a callback, with the one it has. False if it has none either.
  bool load(std::uint32_t slot, Event_Callback callback, Revision revision);
  Revision revision_of(std::uint32_t slot);
  void hand_to_world(std::uint32_t slot);
  // The object in `slot` is about to be destroyed: it isn't run again, and if it is running its response is ignored.
  void retire(std::uint32_t slot);

  Scheduled_Component_Manager_Base& manager() const { return manager_; }
  void* address(std::uint32_t slot) const { return slots_ + std::size_t{slot} * slot_size_; }
  std::uint32_t slot_size() const { return slot_size_; }
  std::uint32_t capacity() const { return capacity_; }

 protected:
  static constexpr std::uint32_t no_slot = 0xFFFFFFFF;

  Object_Block(Scheduled_Component_Manager_Base& manager, const Block_Layout& layout);

  // How the revisions are kept; called under the lock.
  virtual Revision get(std::uint32_t slot) const = 0;
  virtual void set(std::uint32_t slot, Revision revision) = 0;

  // The step of a `Block`, which has two more functions: `end_step()`, the least of its revisions, and
  // `next_due(now, cursor)`, a slot that is due or `no_slot`. The cursor starts at 0 and is the block's own.
  template <class Block>
  static void run_due_objects(Block& block, Revision now);

 private:
  friend class Scheduled_Component_Manager_Base;

  enum class Slot_State : std::uint8_t { free, owned, worlds, retired };

  // The object whose callback runs, and what was loaded for it meanwhile.
  struct Running {
    std::uint32_t slot = no_slot;
    Revision loaded_by_itself = __revision_omega;  // the last
    Revision loaded_by_others = __revision_omega;  // the earliest, so that no call is lost
  };

  // While it lives, `block` is the one that the calling thread steps.
  struct Stepping {
    explicit Stepping(const Object_Block& stepped) { block = &stepped; }
    ~Stepping() { block = nullptr; }
    static inline constinit thread_local const Object_Block* block = nullptr;
  };

  Scheduled_Object* object(std::uint32_t slot) const { return static_cast<Scheduled_Object*>(address(slot)); }
  // Runs the callback of the running object, without the lock. If it throws, the object is left unscheduled.
  void call(Event_Callback callback, Scheduled_Object* object, Event_Response& response);
  // The revision that follows from the running object's response; under the lock.
  Revision settle(Revision response);

  // For the manager, which holds the lock: the lowest free slot, and its return.
  std::uint32_t privAllocate();
  void privFree(std::uint32_t slot);
  // For the manager, while no other thread uses the block.
  void cancel_events();
  void collect_world_objects(std::vector<Scheduled_Object*>& objects) const;

  std::atomic<Revision> next_revision_ = __revision_omega;
  std::byte* const slots_;
  const std::uint32_t slot_size_;
  const std::uint32_t capacity_;
  Spin_Lock lock_ = 0;
  std::uint32_t allocated_ = 0;
  Running running_;
  Scheduled_Component_Manager_Base& manager_;
  const std::unique_ptr<Slot_State[]> states_;
  std::uint32_t first_free_ = 0;  // no slot before it is free
  int owner_thread_ = -1;         // in whose queue the block is; -1 while it is full

  // Guarded by the manager's lock.
  std::uint32_t position_ = no_slot;  // among the active blocks
  bool in_use_ = false;               // whether it should be among them
  bool changed_ = false;              // whether it waits for the manager's update
};

inline void Object_Block::call(Event_Callback callback, Scheduled_Object* object, Event_Response& response) {
  try {
    callback(object, response);
  } catch (...) {
    ScopedLock lock(lock_);
    if (running_.slot != no_slot) set(running_.slot, __revision_omega);
    running_ = {};
    throw;
  }
}

inline Revision Object_Block::settle(Revision response) {
  running_.slot = no_slot;
  if (response == __revision_free) return response;
  return std::min({response, running_.loaded_by_itself, running_.loaded_by_others});
}

template <class Block>
void Object_Block::run_due_objects(Block& block, Revision now) {
  Object_Block& self = block;
  const Stepping stepping(self);
  std::uint32_t cursor = 0;
  Event_Response response;
  // Each round takes the lock once, to finish with one object and to start on the next.
  for (;;) {
    Scheduled_Object* object = nullptr;
    Event_Callback callback = nullptr;
    {
      ScopedLock lock(self.lock_);
      if (const std::uint32_t slot = self.running_.slot; slot != no_slot) {
        const Revision next = self.settle(response.next_revision);
        if (next == __revision_free)
          object = self.object(slot);
        else
          block.set(slot, next);
      }
      if (!object) {
        const std::uint32_t slot = block.next_due(now, cursor);
        if (slot == no_slot) return self.next_revision_.store(block.end_step(), std::memory_order_relaxed);
        self.running_ = {.slot = slot};
        object = self.object(slot);
        callback = object->event_callback_;
      }
    }
    response = {};
    if (callback)
      self.call(callback, object, response);
    else
      delete object;
  }
}

}  // namespace velmora
