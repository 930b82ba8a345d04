#include "core/Between_Steps.h"

#include "core/World.h"
#include "core/engine/Step_Gate.h"

namespace velmora {

Between_Steps::Between_Steps() : is_guest_(!may_look_at_world), thread_id_(__thread_id) {
  if (!is_guest_) return;
  step_gate.lock();
  may_look_at_world = true;
  __thread_id = World::Instance().num_threads();
}

Between_Steps::~Between_Steps() {
  if (!is_guest_) return;
  __thread_id = thread_id_;
  may_look_at_world = false;
  step_gate.unlock();
}

}  // namespace velmora
