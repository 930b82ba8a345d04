/*
 * Lays the times of a pattern's trips out by stop, so that trip t at stop s sits at index s *
 * trips + t. If trips overtake each other, the constructor also keeps a running maximum of
 * departures, since the bisection in `first_trip_from` needs values that never fall along the
 * trips.
 */
#include "transit_agencies_operations/Timetable.h"

#include <algorithm>
#include <numeric>

namespace velmora {

Timetable::Timetable(std::span<const std::span<const Stop_Time>> trips) : trips_(trips.size()) {
  const std::size_t stops = trips.empty() ? 0 : trips.front().size();
  arrivals_.reserve(stops * trips_);
  departures_.reserve(stops * trips_);
  expected_loads_.resize(stops * trips_);

  bool overtaking = false;
  for (std::size_t stop = 0; stop < stops; ++stop) {
    for (const std::span<const Stop_Time> times : trips) {
      arrivals_.push_back(times[stop].arrival);
      departures_.push_back(times[stop].departure);
    }
    overtaking = overtaking || !std::ranges::is_sorted(departures_at(stop));
  }
  if (!overtaking) return;

  latest_departures_ = departures_;
  // At each stop, departures 100, 300, 200 become 100, 300, 300. A search from 250 then gives trip
  // 1, though trip 2 left at 200.
  for (auto first = latest_departures_.begin(); first != latest_departures_.end(); first += trips_)
    std::partial_sum(first, first + trips_, first, [](int a, int b) { return std::max(a, b); });
}

std::size_t Timetable::first_trip_from(std::size_t stop, float time) const {
  const std::span<const int> rising = at(latest_departures_.empty() ? departures_ : latest_departures_, stop);
  const auto has_left = [time](int departure) { return static_cast<float>(departure) < time; };
  return std::ranges::partition_point(rising, has_left) - rising.begin();
}

}  // namespace velmora
