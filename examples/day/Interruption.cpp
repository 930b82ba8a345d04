#include "Interruption.h"

#include <atomic>
#include <csignal>

#include "core/World.h"

namespace day {
namespace {

// A signal handler may do little more than write this.
std::atomic<int> received = 0;

void note(int signal) {
  received = signal;
  std::signal(signal, SIG_DFL);
}

}  // namespace

Interruption::Interruption() {
  for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, note);
  velmora::World::Instance().while_turning = [this] { look(); };
}

Interruption::~Interruption() {
  velmora::World::Instance().while_turning = [] {};
}

void Interruption::look() {
  if (signal_ != 0 || received == 0) return;
  signal_ = received;
  velmora::World::Instance().Stop_Mid_Simulation();
}

}  // namespace day
