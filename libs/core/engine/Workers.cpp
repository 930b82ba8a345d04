/*
 * Worker 0 runs `lead_` once and numbers the passes that it opens. The other workers spin, then
 * sleep, until `called_to_` moves to another number, and run `help_` if that pass is still open.
 * The controlling thread waits in `run` and calls helpers to a pass that it finds open twice in a
 * row. The handshakes between threads rest on the order of writes and reads of the atomics, so
 * their default sequentially consistent ordering matters.
 */
#include "core/engine/Workers.h"

#include <algorithm>
#include <chrono>
#include <system_error>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Spin_Lock.h"
#include "core/World.h"
#include "core/engine/Step_Gate.h"

namespace velmora {
namespace {

using namespace std::chrono_literals;

using Clock = std::chrono::steady_clock;

// A pass that is still open after this time gets every worker.
constexpr Clock::duration watch_interval = 1ms;

// A worker that has to be woken comes late to its pass. So it first waits awake, for a few times as long as sleeping
// and waking take.
constexpr Clock::duration longest_wait_awake = 250us;

template <class Condition>
bool comes_within(Clock::duration time, Condition condition) {
  const auto until = Clock::now() + time;
  while (!condition()) {
    if (Clock::now() > until) return false;
    pause_briefly();
  }
  return true;
}

}  // namespace

Workers::Workers(int count, std::function<void()> lead, std::function<void()> help, std::function<void()> watch)
    : lead_(std::move(lead)), help_(std::move(help)), watch_(std::move(watch)), helper_count_(count - 1) {
  // A constructor that throws gets no destructor call, and destroying a joinable `std::thread`
  // ends the program, so the threads already started are joined first.
  try {
    for (int index = 0; index < count; ++index) threads_.emplace_back(&Workers::Simulation_Loop, this, index);
  } catch (const std::system_error& error) {
    const std::size_t started = threads_.size();
    join();
    THROW_FATAL_ERROR("The system started only " << started << " of " << count << " worker threads (" << error.what()
                                                 << "). Ask for fewer workers, or raise its limits.");
  } catch (...) {
    join();
    throw;
  }
}

Workers::~Workers() { join(); }

void Workers::run() {
  std::unique_lock lock(mutex_);
  started_ = true;
  leaders_gate_.notify_one();
  const Clock::duration pause = helper_count_ > 0 ? watch_interval : 100 * watch_interval;
  for (Pass_Number seen = no_pass; !all_done_.wait_for(lock, pause, [&] { return done_; });) {
    lock.unlock();
    const Pass_Number open = open_;
    // The first sight of a pass only notes its number; the call goes out when the next look finds
    // the same one. Between passes both are 0, which `call_to` turns away.
    if (std::exchange(seen, open) == open) call_to(open, helper_count_);
    watch_();
    lock.lock();
  }
}

void Workers::open_pass() { open_ = ++passes_; }

void Workers::call(std::size_t helpers) { call_to(passes_, std::min(helpers, helper_count_)); }

void Workers::close_pass() {
  // Closed before `helping_` is read, while a helper counts itself in before it reads `open_`:
  // either it sees the pass closed, or the leader sees it inside.
  open_ = no_pass;
  const auto all_have_left = [&] { return helping_ == 0; };
  if (all_have_left() || comes_within(longest_wait_awake, all_have_left)) return;
  std::unique_lock lock(mutex_);
  leader_sleeps_ = true;
  leaders_gate_.wait(lock, all_have_left);
  leader_sleeps_ = false;
}

void Workers::call_to(Pass_Number pass, std::size_t helpers) {
  Pass_Number last = called_to_;
  // Raises `called_to_` and never lowers it. Of several calls to one pass, the first gets through
  // and the others return.
  do {
    if (last >= pass) return;
  } while (!called_to_.compare_exchange_weak(last, pass));
  const std::size_t awake = helper_count_ - sleepers_;
  if (awake >= helpers) return;
  std::unique_lock sleepers_are_at_the_gate(mutex_);
  still_to_wake_ = helpers - awake;
  wake_two(std::move(sleepers_are_at_the_gate));
}

void Workers::wake_two(std::unique_lock<std::mutex> lock) {
  // Of 5 to wake, the caller wakes 2, the first of those 2 more, and the second the last one;
  // later ones find 0.
  const std::size_t now = std::min<std::size_t>(still_to_wake_, 2);
  still_to_wake_ -= now;
  lock.unlock();
  for (std::size_t woken = 0; woken < now; ++woken) helpers_gate_.notify_one();
}

void Workers::Simulation_Loop(int thread_index) {
  __thread_id = thread_index;
  may_look_at_world = true;
  if (thread_index == 0)
    lead_when_told();
  else
    help_when_called();
}

void Workers::lead_when_told() {
  std::unique_lock lock(mutex_);
  leaders_gate_.wait(lock, [&] { return started_ || leaving_; });
  if (leaving_) return;
  lock.unlock();
  lead_();
  lock.lock();
  done_ = true;
  all_done_.notify_one();
}

// Large passes tend to follow each other, and then it pays to wait for the next one awake.
void Workers::help_when_called() {
  Clock::duration patience = longest_wait_awake;
  for (Pass_Number pass = no_pass;;) {
    const auto start = Clock::now();
    const auto is_called = [&] { return called_to_ != pass; };
    // Spinning doesn't look at `leaving_`: a helper notices the end only once its patience has run
    // out and it holds the lock.
    if (!comes_within(patience, is_called)) {
      std::unique_lock lock(mutex_);
      ++sleepers_;
      helpers_gate_.wait(lock, [&] { return is_called() || leaving_; });
      --sleepers_;
      if (leaving_) return;
      wake_two(std::move(lock));
    }
    // Waits of 250us or more, sleep included, halve the patience to 125us, then 62.5us; one
    // shorter wait restores it.
    patience = Clock::now() - start < longest_wait_awake ? longest_wait_awake : patience / 2;
    pass = called_to_;
    ++helping_;
    if (open_ == pass) help_();
    if (--helping_ == 0 && leader_sleeps_) {
      // Without the lock, the notice could fall between the leader's check and its sleep, and be
      // lost.
      std::lock_guard lock(mutex_);
      leaders_gate_.notify_one();
    }
  }
}

void Workers::join() {
  {
    std::lock_guard lock(mutex_);
    leaving_ = true;
  }
  leaders_gate_.notify_one();
  helpers_gate_.notify_all();
  for (std::thread& thread : threads_) thread.join();
}

}  // namespace velmora
