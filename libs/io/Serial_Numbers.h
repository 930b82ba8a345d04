#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace velmora::io {

// Numbers what the workers record from 0 on, in an order that doesn't depend on which worker had it: by the moment, and
// by who it was for. Since that order is only known afterwards, everything has a preliminary number at first.
class Serial_Numbers {
 public:
  // For the threads whose `__thread_id` is below `threads`.
  explicit Serial_Numbers(std::size_t threads);
  ~Serial_Numbers();

  // A preliminary number; for any thread.
  int draw(std::int64_t who);

  // The next two are for one thread at a time.
  // Settles the numbers of all that has been drawn by now.
  void settle();
  // The number of what was drawn before the last `settle`. One below 0 stands for nothing, and stays as it is.
  int operator[](int preliminary) const { return preliminary < 0 ? preliminary : numbers_[preliminary]; }

 private:
  struct Draws;

  std::vector<Draws> draws_;  // by thread
  std::atomic<int> drawn_ = 0;
  std::vector<int> numbers_;  // by preliminary number
  int settled_ = 0;
};

}  // namespace velmora::io
