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
#include "core/engine/Agenda.h"
#include "core/engine/Block_Layout.h"

namespace velmora {

class Block_Memory;
class Pass;

// Owns the blocks that hold the objects of one scheduled type, and knows when each of them is due.
//
// A block with a free slot is in the queue of one thread, which allocates from the front. A block that holds objects
// is active: it has a place in the agenda. Blocks join and leave the active ones only in `Update`, never during a pass.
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

  // The block has become due earlier than it was; for any thread, under the block's lock.
  void Update_Schedule(Object_Block& block);

  // The next four are for the leader, between two steps.
  // Takes in what has happened to the blocks since the last update, and releases surplus empty ones.
  void Update();
  // When the first block is due, as of the last update.
  Revision next_revision() const { return agenda_.earliest(); }
  // Adds the blocks that are due then to the pass, and after it enters when they are due next.
  void Begin_Pass(Pass& pass);
  void End_Pass() { agenda_.settle(); }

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

  // What the user is told that a step of these objects does, where it takes long. To be set between two steps.
  const char* task = "A long step of the run";

 private:
  struct Thread_Queue;

  virtual Object_Block* new_block(std::uint32_t slot_size, Block_Memory& memory) = 0;

  int calling_thread() const;
  void build_block(int thread, std::size_t object_size);
  void enqueue(Object_Block& block, int thread);
  void regroup_queues(int threads);
  void activate();
  void note_use(Object_Block& block, bool in_use);
  void note_change(Object_Block& block);
  void apply_changes();
  void apply_change(Object_Block& block);
  void compact_active_blocks();
  void Clean_Up_Thread_Memory(Thread_Queue& queue);
  bool is_spare(Object_Block& block);
  std::ostream& write_diagnostics(std::ostream& stream) const;

  const std::uint32_t component_id_;
  const std::string type_name_;
  std::atomic<std::uint32_t> object_size_ = 0;
  std::atomic<bool> activated_ = false;
  std::atomic<std::size_t> block_count_ = 0;

  std::vector<Thread_Queue> thread_blocks_;
  int max_free_blocks_ = 0;
  int num_free_blocks_buffer_ = 0;

  Spin_Lock schedule_lock_ = 0;  // guards all below; a running world's leader reads the last three without
  std::vector<Object_Block*> changed_blocks_;  // have got their first object or an earlier revision, or lost their last
  std::atomic<bool> has_changes_ = false;
  std::vector<Object_Block*> active_blocks_;  // in the order in which they entered; null where one has left
  std::size_t gaps_ = 0;
  Agenda agenda_;  // by position among the active blocks
};

}  // namespace velmora
