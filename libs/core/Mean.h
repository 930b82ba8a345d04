#pragma once

namespace velmora {

// The mean of values that come one by one, summed in the precision of `Sum`.
template <class Sum>
struct Mean {
  void add(Sum value) { add(Mean{value, 1}); }
  void add(const Mean& others) {
    sum += others.sum;
    count += others.count;
  }
  // 0 without values.
  float value() const { return count > 0 ? static_cast<float>(sum / static_cast<Sum>(count)) : 0; }

  Sum sum = 0;
  int count = 0;
};

}  // namespace velmora
