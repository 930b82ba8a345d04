#pragma once

#include "core/engine/Step_Gate.h"

namespace velmora {

// The right to look at what the steps of the world change, for as long as this lives: to search for a route, for
// instance. A worker has it anyway, by its step, and so has whoever holds another such object.
//
// Any other thread waits for its turn. It comes when the step that runs has ended, and then the world waits in its
// place. So an agent may not wait for such a thread, but for one that runs at `sub_iteration::host`: meanwhile other
// threads are let in at once. They come one at a time, and have the `__thread_id` of the one that controls the world.
class Between_Steps {
 public:
  Between_Steps();
  Between_Steps(const Between_Steps&) = delete;
  Between_Steps& operator=(const Between_Steps&) = delete;
  ~Between_Steps();

 private:
  const Gate_Guard gate_;
  const int thread_id_;
};

}  // namespace velmora
