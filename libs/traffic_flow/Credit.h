#pragma once

#include <algorithm>
#include <cmath>

namespace velmora {

// How many vehicles may pass a place. It grows by the place's capacity in every step, up to one vehicle more than a
// step's worth. Steps may be skipped: `open` makes up for them.
class Credit {
 public:
  // The balance at the start of a step, after `capacity` for each step that was skipped.
  float open(int step, float capacity) {
    if (step > step_) balance_ = capped(balance_ + capacity * static_cast<float>(step - step_), capacity);
    step_ = step;
    return balance_;
  }

  // Ends the step that was opened, in which the place was open for this `share` of the time.
  void close(float capacity, int used, float share = 1) {
    balance_ = capped(balance_ + share * capacity - static_cast<float>(used), capacity);
    ++step_;
  }

  float balance() const { return balance_; }
  void change(float vehicles) { balance_ += vehicles; }

 private:
  static float capped(float balance, float capacity) { return std::min(balance, std::ceil(capacity) + 1); }

  float balance_ = 0;
  int step_ = 0;  // `balance_` is that at the start of this step
};

}  // namespace velmora
