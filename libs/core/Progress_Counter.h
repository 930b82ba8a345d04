#pragma once

#include <atomic>

// Counts items, from any thread, and logs the count about ten times for each power of ten.
class LogarithmicCountingLogger {
 public:
  // The first messages come every `interval` items, at least 1. A `count` of -1 numbers the items from 0.
  explicit LogarithmicCountingLogger(int interval = 1, int count = 0) : interval_(interval), count_(count) {}

  // Counts one item and returns the new count.
  int increment() {
    const int count = ++count_;
    if (count >= 1 && count % interval_ == 0) report(count);
    return count;
  }

  int count() const { return count_; }
  int interval() const { return interval_; }

 private:
  void report(int count);

  std::atomic<int> interval_;
  std::atomic<int> count_;
};
