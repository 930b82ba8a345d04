#include "core/engine/Scheduled_Component_Manager.h"

#include <algorithm>
#include <deque>
#include <ostream>
#include <string_view>
#include <utility>

#include "core/World.h"
#include "core/engine/Object_Block.h"
#include "core/engine/Simulation_Engine.h"

namespace velmora {
namespace {

std::string replace_all(std::string text, std::string_view from, std::string_view to) {
  for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
  return text;
}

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
  if (block_count_ > 0) activate();
}

void Scheduled_Component_Manager_Base::Terminate() {
  max_free_blocks_ = num_free_blocks_buffer_ = 0;
  Update();
  regroup_queues(1);
  Clean_Up_Thread_Memory(thread_blocks_.front());
  for (Object_Block* block : active_blocks_) block->cancel_events();
  next_revision_ = __revision_omega;
  activated_ = false;
}

void Scheduled_Component_Manager_Base::Free_World_Objects() {
  Update();
  std::vector<Scheduled_Object*> objects;
  for (const Object_Block* block : active_blocks_) block->collect_world_objects(objects);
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
    if (block.allocated_ == block.capacity_) enqueue(block, thread);
    block.privFree(slot.index);
    if (block.allocated_ > 0) return;
    owner = block.owner_thread_;
    ++thread_blocks_[owner].free_blocks;
    note_use(block, false);
  }
  // A world that doesn't turn has no updates, and no passes that one could disturb.
  if (World::Instance().is_running()) return;
  apply_changes();
  Clean_Up_Thread_Memory(thread_blocks_[owner]);
}

void Scheduled_Component_Manager_Base::abandon(Slot slot) {
  slot.block->retire(slot.index);
  privFree(slot);
}

void* Scheduled_Component_Manager_Base::address(Slot slot) { return slot.block->address(slot.index); }

void Scheduled_Component_Manager_Base::Update_Schedule(Revision revision) {
  Revision known = next_revision_;
  while (revision < known && !next_revision_.compare_exchange_weak(known, revision)) {
  }
}

void Scheduled_Component_Manager_Base::Update() {
  if (apply_changes())
    for (Thread_Queue& queue : thread_blocks_) Clean_Up_Thread_Memory(queue);
  ScopedLock lock(schedule_lock_);
  if (gaps_ > 0) compact_active_blocks();
}

void Scheduled_Component_Manager_Base::Begin_Pass() {
  const World& world = World::Instance();
  const std::size_t chunks = std::size_t{1} * world.num_threads() * world.execution_blocks_per_thread();
  chunk_size_ = std::max<std::size_t>(active_blocks_.size() / chunks, 1);
  next_chunk_ = 0;
  next_revision_ = __revision_omega;
}

void Scheduled_Component_Manager_Base::Step(Revision now) {
  Revision next = __revision_omega;
  for (std::size_t first; (first = next_chunk_.fetch_add(chunk_size_)) < active_blocks_.size();)
    next = std::min(next, step_chunk(first, now));
  Update_Schedule(next);
}

Revision Scheduled_Component_Manager_Base::step_chunk(std::size_t first, Revision now) {
  const std::size_t end = std::min(first + chunk_size_, active_blocks_.size());
  Revision next = __revision_omega;
  for (std::size_t position = first; position < end; ++position) {
    prefetch_ahead_of(position, now);
    Object_Block& block = *active_blocks_[position];
    // A request for an earlier revision may hide that the block is due now as well.
    if (block.next_revision() <= now) block.Step(now);
    next = std::min(next, block.next_revision());
  }
  return next;
}

// Where few objects of a block are due, its step is mostly waiting for memory: first for the header, then for what the
// header points to. So both are fetched some blocks ahead.
void Scheduled_Component_Manager_Base::prefetch_ahead_of(std::size_t position, Revision now) const {
  constexpr std::size_t distance = 6;
  if (position + 2 * distance >= active_blocks_.size()) return;
  const auto* header = reinterpret_cast<const std::byte*>(active_blocks_[position + 2 * distance]);
  __builtin_prefetch(header);
  __builtin_prefetch(header + __cache_line_size);
  if (const Object_Block& block = *active_blocks_[position + distance]; block.next_revision() <= now) block.prefetch();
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
  for (const Thread_Queue& queue : std::exchange(thread_blocks_, std::vector<Thread_Queue>(threads)))
    for (Object_Block* block : queue.blocks) enqueue(*block, threads - 1);
}

void Scheduled_Component_Manager_Base::activate() {
  if (!activated_.exchange(true)) World::simulation_engine().Activate_Type(this);
}

void Scheduled_Component_Manager_Base::note_use(Object_Block& block, bool in_use) {
  ScopedLock lock(schedule_lock_);
  if (!block.changed_) changed_blocks_.push_back(&block);
  block.changed_ = true;
  block.in_use_ = in_use;
}

bool Scheduled_Component_Manager_Base::apply_changes() {
  ScopedLock lock(schedule_lock_);
  if (changed_blocks_.empty()) return false;
  for (Object_Block* block : changed_blocks_) {
    const bool active = block->position_ != Object_Block::no_slot;
    if (block->in_use_ && !active) {
      active_blocks_.push_back(block);
      block->position_ = static_cast<std::uint32_t>(active_blocks_.size() - 1);
    } else if (!block->in_use_ && active) {
      active_blocks_[std::exchange(block->position_, Object_Block::no_slot)] = nullptr;
      ++gaps_;
    }
    block->changed_ = false;
  }
  changed_blocks_.clear();
  if (gaps_ > active_blocks_.size() / 2) compact_active_blocks();
  return true;
}

void Scheduled_Component_Manager_Base::compact_active_blocks() {
  std::erase(active_blocks_, nullptr);
  for (std::uint32_t position = 0; Object_Block * block : active_blocks_) block->position_ = position++;
  gaps_ = 0;
}

void Scheduled_Component_Manager_Base::Clean_Up_Thread_Memory(Thread_Queue& queue) {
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
  ScopedLock block_lock(block.lock_);
  if (block.allocated_ > 0) return false;
  ScopedLock lock(schedule_lock_);
  return !block.changed_;
}

std::ostream& Scheduled_Component_Manager_Base::write_diagnostics(std::ostream& stream) const {
  stream << '"' << short_name() << "\"," << component_id_ << ',' << active_blocks_.size() << ','
         << (active_blocks_.empty() ? 0 : active_blocks_.front()->slot_size_) << '\n';
  for (const Object_Block* block : active_blocks_) {
    const std::int64_t free_bytes = std::int64_t{block->slot_size_} * (block->capacity_ - block->allocated_);
    stream << block->owner_thread_ << ',' << block->allocated_ << ',' << block->capacity_ << ',' << free_bytes << '\n';
  }
  return stream;
}

}  // namespace velmora
