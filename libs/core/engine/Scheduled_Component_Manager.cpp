/*
 * Hands out slots for the objects of one type and keeps the agenda of the blocks that hold them.
 * Allocation takes the front block of the calling thread's queue; a block leaves its queue when it
 * fills and joins the freeing thread's with its first freed slot. A block that gains its first
 * object, loses its last or becomes due earlier goes on a list of changes. An update carries that
 * list into the active blocks and the agenda, and then deletes surplus empty blocks.
 */
#include "core/engine/Scheduled_Component_Manager.h"

#include <algorithm>
#include <deque>
#include <ostream>
#include <ranges>
#include <string_view>
#include <utility>

#include "core/World.h"
#include "core/engine/Object_Block.h"
#include "core/engine/Pass.h"
#include "core/engine/Simulation_Engine.h"

namespace velmora {
namespace {

// The search goes on behind the inserted text, so `to` may contain `from`. `from` must not be
// empty, or the loop would not end.
std::string replace_all(std::string text, std::string_view from, std::string_view to) {
  for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
  return text;
}

// Passes over the gaps among the active blocks.
constexpr auto held = std::views::filter([](const Object_Block* block) { return block != nullptr; });

}  // namespace

struct alignas(__cache_line_size) Scheduled_Component_Manager_Base::Thread_Queue {
  Spin_Lock lock = 0;  // threads that the world doesn't know share queue 0
  std::deque<Object_Block*> blocks;
  std::atomic<int> free_blocks = 0;  // how many of them are empty
  Block_Memory memory;
};

Scheduled_Component_Manager_Base::Scheduled_Component_Manager_Base(std::uint32_t component_id, std::string type_name)
    : component_id_(component_id), type_name_(std::move(type_name)), thread_blocks_(1) {}

Scheduled_Component_Manager_Base::~Scheduled_Component_Manager_Base() = default;

void Scheduled_Component_Manager_Base::Initialize() {
  const World& world = World::Instance();
  objects_per_block = world.execution_objects_per_block();
  max_free_blocks_ = world.max_free_blocks();
  num_free_blocks_buffer_ = world.num_free_blocks_buffer();
  regroup_queues(world.num_threads() + 1);
  // Blocks from an earlier world may have room for all new objects, so that none is built and the
  // engine must hear of the manager here.
  if (block_count_ > 0) activate();
}

void Scheduled_Component_Manager_Base::Terminate() {
  // With both limits at 0 the clean-up deletes every empty block. The update comes first, since a
  // block with a pending change is kept, and merging the queues lets one clean-up reach them all.
  max_free_blocks_ = num_free_blocks_buffer_ = 0;
  Update();
  regroup_queues(1);
  Clean_Up_Thread_Memory(thread_blocks_.front());
  for (Object_Block* block : active_blocks_ | held) block->cancel_events();
  agenda_.assign({});
  activated_ = false;
}

void Scheduled_Component_Manager_Base::Free_World_Objects() {
  Update();
  // Collected first, because a slot given back while the world isn't running can alter the active
  // blocks and even delete its block.
  std::vector<Scheduled_Object*> objects;
  for (const Object_Block* block : active_blocks_ | held) block->collect_world_objects(objects);
  for (Scheduled_Object* object : objects) delete object;
}

Slot Scheduled_Component_Manager_Base::privAllocate(std::size_t object_size) {
  const int thread = calling_thread();
  Thread_Queue& queue = thread_blocks_[thread];
  ScopedLock queue_lock(queue.lock);
  if (queue.blocks.empty()) build_block(thread, object_size);

  Object_Block& block = *queue.blocks.front();
  ScopedLock block_lock(block.lock_);
  if (block.allocated_ == 0) {
    note_use(block, true);
    --queue.free_blocks;
  }
  const std::uint32_t index = block.privAllocate();
  if (block.allocated_ == block.capacity_) {
    queue.blocks.pop_front();
    block.owner_thread_ = -1;
  }
  return {&block, index};
}

void Scheduled_Component_Manager_Base::privFree(Slot slot) {
  Object_Block& block = *slot.block;
  const int thread = calling_thread();
  int owner;
  {
    ScopedLock queue_lock(thread_blocks_[thread].lock);
    ScopedLock block_lock(block.lock_);
    // This precedes the freeing, so that `enqueue` doesn't count the block as empty: with a
    // capacity of 1, `allocated_` is still 1 here, and the count goes up just once, below.
    if (block.allocated_ == block.capacity_) enqueue(block, thread);
    block.privFree(slot.index);
    if (block.allocated_ > 0) return;
    owner = block.owner_thread_;
    ++thread_blocks_[owner].free_blocks;
    note_use(block, false);
  }
  // A world that doesn't turn has no updates, and no passes that one could disturb.
  if (World::Instance().is_running()) return;
  // The block's change must be applied first, or `is_spare` would refuse it.
  apply_changes();
  Clean_Up_Thread_Memory(thread_blocks_[owner]);
}

void Scheduled_Component_Manager_Base::abandon(Slot slot) {
  // This must happen while the slot is still taken; once freed, it may already hold another
  // object.
  slot.block->retire(slot.index);
  privFree(slot);
}

void* Scheduled_Component_Manager_Base::address(Slot slot) { return slot.block->address(slot.index); }

void Scheduled_Component_Manager_Base::Update_Schedule(Object_Block& block) {
  ScopedLock lock(schedule_lock_);
  note_change(block);
}

void Scheduled_Component_Manager_Base::Update() {
  if (!has_changes_.load(std::memory_order_relaxed)) return;
  apply_changes();
  for (Thread_Queue& queue : thread_blocks_) Clean_Up_Thread_Memory(queue);
}

void Scheduled_Component_Manager_Base::Begin_Pass(Pass& pass) {
  // The pass keeps the address of each agenda entry, and the workers write the next revision
  // there, so the agenda must not grow or be rebuilt before `End_Pass`.
  agenda_.for_each_due([&](std::size_t position) { pass.add(active_blocks_[position], &agenda_.entry(position)); });
}

std::string Scheduled_Component_Manager_Base::short_name() const {
  constexpr std::string_view defaults = ", velmora::TypeList<velmora::NULLTYPE, velmora::NULLTYPE>, void";
  return replace_all(replace_all(type_name_, defaults, ""), "MasterType", "MT");
}

// A thread may still carry its index from an earlier world with more workers.
int Scheduled_Component_Manager_Base::calling_thread() const {
  return std::min(__thread_id, static_cast<int>(thread_blocks_.size()) - 1);
}

void Scheduled_Component_Manager_Base::build_block(int thread, std::size_t object_size) {
  object_size_.store(static_cast<std::uint32_t>(object_size), std::memory_order_relaxed);
  activate();
  enqueue(*new_block(padded_size(object_size), thread_blocks_[thread].memory), thread);
  ++block_count_;
}

void Scheduled_Component_Manager_Base::enqueue(Object_Block& block, int thread) {
  Thread_Queue& queue = thread_blocks_[thread];
  queue.blocks.push_back(&block);
  block.owner_thread_ = thread;
  if (block.allocated_ == 0) ++queue.free_blocks;
}

// The queued blocks all go to the last queue, that of the initialising thread.
void Scheduled_Component_Manager_Base::regroup_queues(int threads) {
  // `enqueue` counts the empty blocks afresh. No lock is taken, so no other thread may allocate or
  // free meanwhile. Full blocks are in no queue and stay so.
  for (const Thread_Queue& queue : std::exchange(thread_blocks_, std::vector<Thread_Queue>(threads)))
    for (Object_Block* block : queue.blocks) enqueue(*block, threads - 1);
}

void Scheduled_Component_Manager_Base::activate() {
  // Several threads may build their first block at once; the exchange lets one of them through.
  if (!activated_.exchange(true)) World::simulation_engine().Activate_Type(this);
}

void Scheduled_Component_Manager_Base::note_use(Object_Block& block, bool in_use) {
  ScopedLock lock(schedule_lock_);
  block.in_use_ = in_use;
  note_change(block);
}

void Scheduled_Component_Manager_Base::note_change(Object_Block& block) {
  // The flag keeps a block from being listed twice and tells `is_spare` that the list still points
  // to it.
  if (!std::exchange(block.changed_, true)) changed_blocks_.push_back(&block);
  has_changes_.store(true, std::memory_order_relaxed);
}

void Scheduled_Component_Manager_Base::apply_changes() {
  ScopedLock lock(schedule_lock_);
  for (Object_Block* block : changed_blocks_) apply_change(*block);
  changed_blocks_.clear();
  has_changes_.store(false, std::memory_order_relaxed);
  // Of 10 places with 5 gaps nothing moves; with 6, the four blocks left are renumbered 0 to 3.
  if (gaps_ > active_blocks_.size() / 2) compact_active_blocks();
}

void Scheduled_Component_Manager_Base::apply_change(Object_Block& block) {
  block.changed_ = false;
  // Only the state at the update counts: a block emptied and refilled since the last one keeps its
  // place, and one filled and emptied again never gets one.
  if (block.in_use_) {
    if (block.position_ == Object_Block::no_slot) {
      block.position_ = static_cast<std::uint32_t>(active_blocks_.size());
      active_blocks_.push_back(&block);
    }
    agenda_.set(block.position_, block.next_revision());
  } else if (block.position_ != Object_Block::no_slot) {
    // The gap must not come up as due, or the pass would follow the null pointer left there.
    agenda_.set(block.position_, __revision_omega);
    active_blocks_[std::exchange(block.position_, Object_Block::no_slot)] = nullptr;
    ++gaps_;
  }
}

void Scheduled_Component_Manager_Base::compact_active_blocks() {
  std::erase(active_blocks_, nullptr);
  std::vector<Revision> revisions;
  for (Object_Block* block : active_blocks_) {
    block->position_ = static_cast<std::uint32_t>(revisions.size());
    revisions.push_back(block->next_revision());
  }
  agenda_.assign(std::move(revisions));
  gaps_ = 0;
}

void Scheduled_Component_Manager_Base::Clean_Up_Thread_Memory(Thread_Queue& queue) {
  // Two limits keep blocks from being deleted and rebuilt in turn: with a maximum of 10 and a
  // buffer of 4, ten empty blocks stay, while at eleven up to seven go.
  if (queue.free_blocks <= max_free_blocks_) return;
  ScopedLock lock(queue.lock);
  std::erase_if(queue.blocks, [&](Object_Block* block) {
    if (queue.free_blocks <= num_free_blocks_buffer_ || !is_spare(*block)) return false;
    delete block;
    --queue.free_blocks;
    --block_count_;
    return true;
  });
}

bool Scheduled_Component_Manager_Base::is_spare(Object_Block& block) {
  // An empty block without a pending change is neither listed as changed nor active, so deleting
  // it leaves no pointer behind. The caller's lock on the queue keeps others from allocating in it
  // meanwhile.
  ScopedLock block_lock(block.lock_);
  if (block.allocated_ > 0) return false;
  ScopedLock lock(schedule_lock_);
  return !block.changed_;
}

std::ostream& Scheduled_Component_Manager_Base::write_diagnostics(std::ostream& stream) const {
  auto blocks = active_blocks_ | held;
  stream << '"' << short_name() << "\"," << component_id_ << ',' << active_blocks_.size() - gaps_ << ','
         << (blocks.empty() ? 0 : blocks.front()->slot_size_) << '\n';
  for (const Object_Block* block : blocks) {
    // With slots of 64 bytes and 25 of 100 taken, 4800 bytes are free.
    const std::int64_t free_bytes = std::int64_t{block->slot_size_} * (block->capacity_ - block->allocated_);
    stream << block->owner_thread_ << ',' << block->allocated_ << ',' << block->capacity_ << ',' << free_bytes << '\n';
  }
  return stream;
}

}  // namespace velmora
