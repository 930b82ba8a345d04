#include "Interruption.h"

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdint>

#include "core/Clock.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"

namespace day {
namespace {

constexpr float seconds_between_looks = 10;

// A signal handler may do little more than write this.
std::atomic<int> received = 0;

void note(int signal) {
  received = signal;
  std::signal(signal, SIG_DFL);
}

velmora::Revision next_look() {
  return velmora::Revision::raw(velmora::iteration_after(seconds_between_looks), velmora::sub_iteration::host);
}

}  // namespace

Interruption::Interruption() {
  for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, note);
  Load_Event(&Watch_Conditional, next_look());
}

void Interruption::Watch_Conditional(Interruption* watch, velmora::Event_Response& response) {
  watch->signal_ = received;
  if (watch->signal_ != 0)
    velmora::World::Instance().Stop_Mid_Simulation();
  else
    response.next_revision = next_look();
}

}  // namespace day
