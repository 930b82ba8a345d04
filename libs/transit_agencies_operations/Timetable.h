#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace velmora {

// When a trip is at a stop, in whole seconds from the start of the simulation.
struct Stop_Time {
  int arrival;
  int departure;
};

// One value of a trip at each of its stops: a view into its pattern's timetable.
template <class Value>
class By_Stop {
 public:
  By_Stop() = default;
  By_Stop(Value* first, std::size_t stride) : first_(first), stride_(stride) {}

  Value& operator[](std::size_t stop) const { return first_[stop * stride_]; }

 private:
  Value* first_ = nullptr;
  std::size_t stride_ = 0;
};

// The times and loads of a pattern's trips. All values of one stop lie side by side, in the order of the trips, since
// that is how a search reads them. Link k of the pattern leads from stop k to stop k + 1.
class Timetable {
 public:
  Timetable() = default;

  // Takes the times of each trip at every stop; all trips have as many. Loads start at 0.
  explicit Timetable(std::span<const std::span<const Stop_Time>> trips);

  // The value of each trip at one stop.
  std::span<const int> arrivals_at(std::size_t stop) const { return at(arrivals_, stop); }
  std::span<const int> departures_at(std::size_t stop) const { return at(departures_, stop); }

  // The first trip that leaves `stop` at `time` or later, found by bisection; the number of trips if none does.
  // Where trips overtake each other, some after that one may have left already.
  std::size_t first_trip_from(std::size_t stop, float time) const;

  // The value of one trip at each stop.
  By_Stop<const int> arrivals_of(std::size_t trip) const { return {&arrivals_[trip], trips_}; }
  By_Stop<const int> departures_of(std::size_t trip) const { return {&departures_[trip], trips_}; }
  By_Stop<float> expected_loads_of(std::size_t trip) { return {&expected_loads_[trip], trips_}; }

 private:
  template <class Value>
  std::span<const Value> at(const std::vector<Value>& values, std::size_t stop) const {
    return {values.data() + stop * trips_, trips_};
  }

  std::size_t trips_ = 0;
  std::vector<int> arrivals_;
  std::vector<int> departures_;
  std::vector<int> latest_departures_;  // of a trip and all before it; empty unless trips overtake
  std::vector<float> expected_loads_;
};

}  // namespace velmora
