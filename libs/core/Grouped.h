#pragma once

#include <cstddef>
#include <cstdint>
#include <numeric>
#include <span>
#include <utility>
#include <vector>

namespace velmora {

// The turns, stop times or trips of one thing after the other, in a single array.
// Views are valid until something is added.
template <class Value>
class Grouped {
 public:
  // `count` groups, with `value_of(item)` of each item in group `group_of(item)`, in the order of `items`.
  template <class Items, class Group_Of, class Value_Of>
  static Grouped sorted_from(std::size_t count, const Items& items, Group_Of group_of, Value_Of value_of) {
    Grouped result;
    result.first_.assign(count + 1, 0);
    for (const auto& item : items) ++result.first_[group_of(item) + 1];
    std::partial_sum(result.first_.begin(), result.first_.end(), result.first_.begin());
    result.values_.resize(result.first_.back());
    std::vector<std::uint32_t> next = result.first_;
    for (const auto& item : items) result.values_[next[group_of(item)]++] = value_of(item);
    return result;
  }

  void reserve(std::size_t groups, std::size_t values) {
    first_.reserve(groups + 1);
    values_.reserve(values);
  }

  // Adds a group, by default an empty one.
  void add(std::span<const Value> group = {}) {
    values_.insert(values_.end(), group.begin(), group.end());
    first_.push_back(static_cast<std::uint32_t>(values_.size()));
  }

  // Appends to the group that was added last.
  void append(Value value) {
    values_.push_back(std::move(value));
    ++first_.back();
  }

  // The number of groups.
  std::size_t size() const { return first_.size() - 1; }
  std::span<const Value> group(std::uint32_t i) const { return values().subspan(first_[i], first_[i + 1] - first_[i]); }
  std::span<Value> group(std::uint32_t i) { return values().subspan(first_[i], first_[i + 1] - first_[i]); }

  // The values of all groups, and where among them group `i` starts.
  std::span<const Value> values() const { return values_; }
  std::span<Value> values() { return values_; }
  std::uint32_t first(std::uint32_t i) const { return first_[i]; }

 private:
  std::vector<std::uint32_t> first_ = {0};
  std::vector<Value> values_;
};

}  // namespace velmora
