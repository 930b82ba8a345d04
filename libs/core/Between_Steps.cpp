/*
 * A thread for which `gate_` has locked takes `num_threads()` as its id, and gets its own back
 * before `gate_` is destroyed.
 */
#include "core/Between_Steps.h"

#include "core/World.h"

namespace velmora {

Between_Steps::Between_Steps() : thread_id_(__thread_id) {
  if (gate_.has_locked()) __thread_id = World::Instance().num_threads();
}

Between_Steps::~Between_Steps() {
  if (gate_.has_locked()) __thread_id = thread_id_;
}

}  // namespace velmora
