#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <string>
#include <vector>

#include "core/Execution_Object.h"
#include "core/Registry.h"
#include "core/Spin_Lock.h"
#include "core/engine/Block_Layout.h"

namespace velmora {

class Block_Memory;

// Owns the blocks that hold the objects of one scheduled type, and deals them out to the workers in a pass.
//
// A block with a free slot is in the queue of one thread, which allocates from the front. A block that holds objects
// is active: passes visit it. Blocks join and leave the active ones only in `Update`, never during a pass.
// Locks are taken in this order: a thread's queue, a block, the manager.
class Scheduled_Component_Manager_Base : public Component_Manager_Base {
 public:
  Scheduled_Component_Manager_Base(std::uint32_t component_id, std::string type_name);
  ~Scheduled_Component_Manager_Base() override;

  // Takes the world's settings. Objects that have outlived an earlier world can be scheduled in this one.
  void Initialize() override;
  // Cancels all events and releases the empty blocks. Every other block goes with its last object.
  void Terminate() override;
  void Free_World_Objects() override;

  // A free slot for an object of `object_size` bytes, the same size in every call; for any thread.
  Slot privAllocate(std::size_t object_size);
  // Returns a slot that holds no object any more; for any thread.
  void privFree(Slot slot);
  // Returns a slot whose object failed to be constructed, with any event that the constructor had loaded.
  void abandon(Slot slot);
  static void* address(Slot slot);

  // Makes the manager due at `revision`, or earlier; for any thread.
  void Update_Schedule(Revision revision);
  Revision next_revision() const { return next_revision_; }

  // Between two steps: makes those blocks active that hold objects, and releases surplus empty ones.
  void Update();
  // Between two steps: the manager is due in the next one, after which its next revision is known again.
  void Begin_Pass();
  // The calling worker's share of the pass.
  void Step(Revision now);

  std::uint32_t component_id() const { return component_id_; }
  const std::string& type_name() const { return type_name_; }
  // The name without what all component names have in common.
  std::string short_name() const;
  // 0 until the first allocation.
  std::uint32_t object_size() const { return object_size_.load(std::memory_order_relaxed); }
  // How many blocks there are, empty ones included.
  std::size_t block_count() const { return block_count_; }

  // A line on the manager and one on each active block; right after `Update`.
  friend std::ostream& operator<<(std::ostream& stream, const Scheduled_Component_Manager_Base& manager) {
    return manager.write_diagnostics(stream);
  }

  // For how many objects new blocks are sized. `Initialize` takes it from the world; it may be set afterwards, while
  // the world isn't running.
  std::uint32_t objects_per_block = 1;

 private:
  struct Thread_Queue;

  virtual Object_Block* new_block(std::uint32_t slot_size, Block_Memory& memory) = 0;

  int calling_thread() const;
  void build_block(int thread, std::size_t object_size);
  void enqueue(Object_Block& block, int thread);
  void regroup_queues(int threads);
  void activate();
  void note_use(Object_Block& block, bool in_use);
  bool apply_changes();
  void compact_active_blocks();
  void Clean_Up_Thread_Memory(Thread_Queue& queue);
  bool is_spare(Object_Block& block);
  Revision step_chunk(std::size_t first, Revision now);
  void prefetch_ahead_of(std::size_t position, Revision now) const;
  std::ostream& write_diagnostics(std::ostream& stream) const;

  const std::uint32_t component_id_;
  const std::string type_name_;
  std::atomic<std::uint32_t> object_size_ = 0;
  std::atomic<bool> activated_ = false;
  std::atomic<std::size_t> block_count_ = 0;

  std::vector<Thread_Queue> thread_blocks_;
  int max_free_blocks_ = 0;
  int num_free_blocks_buffer_ = 0;

  Spin_Lock schedule_lock_ = 0;                // guards the next three
  std::vector<Object_Block*> changed_blocks_;  // have got their first object, or lost their last
  std::vector<Object_Block*> active_blocks_;   // in the order in which they entered; null where one has left
  std::size_t gaps_ = 0;

  std::atomic<Revision> next_revision_ = __revision_omega;
  std::size_t chunk_size_ = 1;
  std::atomic<std::size_t> next_chunk_ = 0;  // the position of the first block that no worker has claimed
};

}  // namespace velmora
