/*
 * Turns the transit trips of a run into demand records. The one public function walks the
 * network's trips and passes those with a boarding to `trip_record`, which fills a row for the
 * whole trip and has `stop_record` append one for each stop. Both read the schedule from the trip
 * and what really happened from its event's calls, which run parallel by stop index. The helpers
 * at the top shift seconds of the run by the scenario's start time, and deal with calls that
 * haven't taken place.
 */
#include "traveler_simulator/Transit_Records.h"

#include <algorithm>
#include <span>

#include "database_schema/demand/Trips.h"
#include "io/Demand_Records.h"
#include "routing/multimodal/Mode_Rules.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip_Event.h"

namespace velmora {
namespace {

int planned(int seconds) { return seconds + static_cast<int>(the_scenario().start_time_in_seconds); }
// The marker for a missing call must pass through unshifted, or it would look like a real time.
int actual(int seconds) { return seconds == Stop_Call::not_yet ? seconds : planned(seconds); }
// A span needs both ends. With one missing it is 0, not a difference from the marker.
int actual_span(int from, int to) { return from == Stop_Call::not_yet || to == Stop_Call::not_yet ? 0 : to - from; }

// A stop with the link that leaves it. The last has the link that reaches it, and no way ahead.
io::Transit_Vehicle_Links stop_record(const Transit_Vehicle_Trip& trip, std::span<const Stop_Call> calls, int stop) {
  const Stop_Call& call = calls[stop];
  const bool is_last = stop + 1 == trip._number_of_stops;
  // `is_last` counts as 1, so with four stops and three links, stop 2 takes link 2 and stop 3
  // takes link 2 again. The pattern must have at least one link.
  const Link& link = *trip._pattern->_pattern_links[stop - is_last];
  const int arrival = trip._scheduled_arrival_times[stop];
  const int departure = trip._scheduled_departure_times[stop];
  io::Transit_Vehicle_Links row = {
      .transit_vehicle_trip = trip._uuid,
      .transit_vehicle_stop_sequence = stop,
      .link = link.dbid,
      .dir = link.direction != 0,
      .link_type = link.link_type,
      .Est_Arrival_Time = planned(arrival),
      .Act_Arrival_Time = actual(call.actual_arrival),
      .Est_Departure_Time = planned(departure),
      .Act_Departure_Time = actual(call.actual_departure),
      .Est_Dwell_Time = static_cast<float>(departure - arrival),
      .Act_Dwell_Time = static_cast<float>(actual_span(call.actual_arrival, call.actual_departure)),
      .Boardings = call.boardings,
      .Alightings = call.alightings,
      .Seated_Load = call.seated_load,
      .Seated_Capacity = trip._seated_capacity,
      .Standing_Load = call.standing_load,
      .Standing_Capacity = trip._standing_capacity};
  // The fields for the way ahead keep their defaults at the last stop; reading `stop + 1` there
  // would run past the arrays.
  if (is_last) return row;
  row.Est_Travel_Time = static_cast<float>(trip._scheduled_arrival_times[stop + 1] - departure);
  row.Act_Travel_Time = static_cast<float>(actual_span(call.actual_departure, calls[stop + 1].actual_arrival));
  row.exit_position = row.length = link.length;
  // A travel time of 0 also stands for a missing call, so the speed then keeps its default. A link
  // of 500 m in 50 s gives 10.
  if (row.Act_Travel_Time > 0) row.speed = link.length / row.Act_Travel_Time;
  return row;
}

io::Transit_Vehicle trip_record(const Transit_Vehicle_Trip& trip, std::span<const Stop_Call> calls) {
  // The first link decides the mode for the whole trip.
  const bool on_rails = runs_on_rails(trip._pattern->_pattern_links.front()->link_type);
  const int departure = trip._scheduled_departure_times[0];
  const int arrival = trip._scheduled_arrival_times[trip._number_of_stops - 1];
  io::Transit_Vehicle row = {
      .transit_vehicle_trip = trip._uuid,
      .mode = static_cast<int>(on_rails ? Vehicle_Type_Keys::RAIL : Vehicle_Type_Keys::BUS),
      .Est_Departure_Time = planned(departure),
      .Act_Departure_Time = actual(calls.front().actual_departure),
      .Est_Arrival_Time = planned(arrival),
      .Act_Arrival_Time = actual(calls.back().actual_arrival),
      .Est_Travel_Time = arrival - departure,
      .Act_Travel_Time = actual_span(calls.front().actual_departure, calls.back().actual_arrival),
      .Seated_Capacity = trip._seated_capacity,
      .Standing_Capacity = trip._standing_capacity};
  for (int stop = 0; stop < trip._number_of_stops; ++stop) row.links.push_back(stop_record(trip, calls, stop));
  return row;
}

}  // namespace

void record_transit_vehicle_trips() {
  if (!the_demand_records().is_open()) return;
  for (const Transit_Vehicle_Trip* trip : the_network()._transit_vehicle_trips_container) {
    // Without an event there are no calls to read.
    if (!trip->_event) continue;
    const std::span<const Stop_Call> calls = trip->_event->calls();
    // The member pointer serves as the test: a count other than 0 is true.
    if (std::ranges::any_of(calls, &Stop_Call::boardings)) the_demand_records().add(trip_record(*trip, calls));
  }
}

}  // namespace velmora
