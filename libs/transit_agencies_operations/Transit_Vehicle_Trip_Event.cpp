/*
 * Drives a trip's vehicle as an event that wakes for two reasons: where an interruption begins or
 * ends it updates `_in_service`, and at each scheduled departure it boards those who wait and
 * moves on to the next stop. After either, it asks for whichever comes first. Passengers may call
 * in from other threads meanwhile, so the waiting list, the current stop and the loads are guarded
 * by `_lock`.
 */
#include "transit_agencies_operations/Transit_Vehicle_Trip_Event.h"

#include <algorithm>
#include <utility>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "traffic_simulator/Network.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {
namespace {

Revision revision_at(int seconds, sub_iteration::Step step) {
  return Revision::raw(Time_To_Timestep(Seconds(static_cast<float>(seconds))), step);
}

Revision change_at(int seconds) { return revision_at(seconds, sub_iteration::transit_interruption); }

// The first begin or end of an interruption after `now`.
Revision next_change(const Transit_Vehicle_Trip& trip, Revision now) {
  // This is the result if no change follows. Only changes strictly after `now` count, or the event
  // would ask again for the revision it is in.
  Revision next = __revision_omega;
  for (const auto& [begin, end] : trip._interruptions)
    for (const Revision change : {change_at(begin), change_at(end)})
      if (change > now) next = std::min(next, change);
  return next;
}

}  // namespace
}  // namespace velmora

namespace Transit_Vehicle_Trip_Components::Implementations {

Transit_Vehicle_Trip_Event::Transit_Vehicle_Trip_Event_Implementation(Transit_Vehicle_Trip& trip)
    : _trip(&trip), next_change_of_service_(next_change(trip, Revision())), calls_(trip._number_of_stops) {
  while (_current_stop < trip._number_of_stops && trip._scheduled_departure_times[_current_stop] < 0) ++_current_stop;
  // The loop above has to run first, since `next_departure()` reads the current stop. Stops passed
  // over there keep `not_yet` in their calls.
  Load_Event(manage_transit_vehicle_events_in_transit_network_conditional,
             std::min(next_change_of_service_, next_departure()));
}

bool Transit_Vehicle_Trip_Event::wait_at(int stop, Passenger& passenger) {
  const ScopedLock guard(_lock);
  // The check and the entry share one hold of the lock. Otherwise the vehicle could leave in
  // between, and the passenger would wait for a departure that is over.
  if (_current_stop > stop) return false;
  waiting_.push_back({stop, World::Instance().iteration(), &passenger});
  return true;
}

void Transit_Vehicle_Trip_Event::stop_waiting(const Passenger& passenger) {
  const ScopedLock guard(_lock);
  // Erases nothing if `leave_stop()` has already taken the passenger off the list.
  std::erase_if(waiting_, [&](const Waiting& waiting) { return waiting.passenger == &passenger; });
}

void Transit_Vehicle_Trip_Event::alight(Place_On_Board place) {
  const ScopedLock guard(_lock);
  --(place == Place_On_Board::transit_seat ? seated_ : standing_);
  // After the last departure `_current_stop` equals the number of stops, so those who get off then
  // count at the last stop: of 5 stops, index 5 becomes 4.
  ++calls_[std::min(_current_stop, _trip->_number_of_stops - 1)].alightings;
}

void Transit_Vehicle_Trip_Event::manage_transit_vehicle_events_in_transit_network_conditional(
    Transit_Vehicle_Trip_Event* event, Event_Response& response) {
  const sub_iteration::Step step = World::Instance().sub_iteration();
  if (step == sub_iteration::transit_interruption)
    event->follow_interruptions();
  else if (step == sub_iteration::transit_departure)
    event->leave_stop();
  else
    THROW_FATAL_ERROR("Should never reach here in transit vehicle event conditional!");
  response.next_revision = std::min(event->next_change_of_service_, event->next_departure());
}

void Transit_Vehicle_Trip_Event::follow_interruptions() {
  // Asks about all interruptions instead of flipping the flag, since they may overlap: with 100 to
  // 200 and 150 to 300, the trip is still interrupted at 200.
  _trip->_in_service = !_trip->is_interrupted_at(now());
  next_change_of_service_ = next_change(*_trip, World::Instance().revision());
}

void Transit_Vehicle_Trip_Event::leave_stop() {
  std::vector<Passenger*> queue;
  int sit = 0;
  int stand = 0;
  {
    const ScopedLock guard(_lock);
    const int stop = _current_stop++;
    // Out of service, the vehicle still moves on and records its call, but the queue stays empty
    // and those who wait remain on the list.
    if (_trip->_in_service) queue = take_queue(stop);
    const int waiting = static_cast<int>(queue.size());
    // With 2 seats and 5 standing places free and 12 waiting, 2 sit, 5 stand and 5 are refused.
    // The lower bound of 0 covers loads above the capacity.
    sit = std::clamp(_trip->_seated_capacity - seated_, 0, waiting);
    stand = std::clamp(_trip->_standing_capacity - standing_, 0, waiting - sit);

    Stop_Call& call = calls_[stop];
    call.actual_departure = static_cast<int>(now());
    call.actual_arrival = std::clamp(_trip->_scheduled_arrival_times[stop], 0, call.actual_departure);
    call.boardings = sit + stand;
    call.seated_load = seated_ += sit;
    call.standing_load = standing_ += stand;
  }
  // Passengers get their answer after the lock is released, so that one who calls back into this
  // vehicle doesn't wait for a lock that this thread holds.
  for (Passenger* passenger : queue) {
    if (sit-- > 0)
      passenger->boarded(Place_On_Board::transit_seat);
    else if (stand-- > 0)
      passenger->boarded(Place_On_Board::transit_standing_room);
    else
      passenger->refused();
  }
}

// Takes those who wait at a stop off the list, in the order in which they board.
std::vector<Passenger*> Transit_Vehicle_Trip_Event::take_queue(int stop) {
  const auto here = std::ranges::partition(waiting_, [stop](const Waiting& waiting) { return waiting.stop != stop; });
  // Partitioning doesn't keep the order, and several passengers may come in one iteration. Their
  // ids break the tie, so the order doesn't depend on which thread was faster.
  std::ranges::sort(here, {}, [](const Waiting& one) { return std::pair(one.since, one.passenger->passenger_id()); });
  std::vector<Passenger*> queue(here.size());
  std::ranges::transform(here, queue.begin(), &Waiting::passenger);
  waiting_.erase(here.begin(), here.end());
  if (waiting_.empty()) waiting_.shrink_to_fit();  // a region has a hundred thousand trips
  return queue;
}

Revision Transit_Vehicle_Trip_Event::next_departure() const {
  // Past the last stop there is no departure left to read.
  if (_current_stop == _trip->_number_of_stops)
    return Revision::raw(World::Instance().num_iterations(), sub_iteration::finished);
  return revision_at(_trip->_scheduled_departure_times[_current_stop], sub_iteration::transit_departure);
}

}  // namespace Transit_Vehicle_Trip_Components::Implementations

namespace velmora {

void start_transit_service(Network& network) {
  // Once `_event` is set, `serves_at()` goes by `_in_service` alone and no longer looks at
  // interruptions to come.
  for (Transit_Vehicle_Trip* trip : network._transit_vehicle_trips_container)
    trip->_event = network.make<Transit_Vehicle_Trip_Event>(*trip);
}

}  // namespace velmora
