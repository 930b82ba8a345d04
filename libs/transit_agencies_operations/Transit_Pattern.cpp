/*
 * Sorts a pattern's trips, builds their timetable and hands each trip its views. These point into
 * the vectors of `_timetable`, so they hold only until it is replaced.
 */
#include "transit_agencies_operations/Transit_Pattern.h"

#include <algorithm>

#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace Transit_Pattern_Components::Implementations {

void Transit_Pattern::set_trips(std::vector<Run> runs) {
  // Sorting comes first because the order fixes each trip's number in both `_timetable` and
  // `_trips`. Each run needs at least one stop.
  std::ranges::stable_sort(runs, {}, [](const Run& run) { return run.times.front().departure; });
  std::vector<std::span<const Stop_Time>> times(runs.size());
  std::ranges::transform(runs, times.begin(), &Run::times);
  _timetable = Timetable(times);

  _trips.resize(runs.size());
  for (std::size_t i = 0; i < runs.size(); ++i) {
    Transit_Vehicle_Trip* const trip = _trips[i] = runs[i].trip;
    trip->_number_of_stops = static_cast<int>(times[i].size());
    trip->_scheduled_arrival_times = _timetable.arrivals_of(i);
    trip->_scheduled_departure_times = _timetable.departures_of(i);
    trip->_expected_loads = _timetable.expected_loads_of(i);
  }
}

}  // namespace Transit_Pattern_Components::Implementations
