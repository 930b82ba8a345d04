/*
 * Holds requests in a map sorted by the iteration of their next attempt, and matches those that
 * are due. _assign_request() enters a request and loads an event. match_requests() then takes all
 * due ones out, in an order of their own, and passes them one by one to match(), which ends with a
 * car, a refusal or a return to the map. The lock guards the map and the counter, and is free
 * while requests are matched.
 */
#include "tnc_operator/dispatch/TNC_Strategy_Worker.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "tnc_operator/Opening_Hours.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/TNC_Request.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_simulator/Link.h"

namespace TNC_Operator_Components::Implementations {
namespace {

using sub_iteration::tnc_matching;

// During or after the matching of iteration 100 this is 101, before it 100. So a request that
// match() queues again waits for a later matching.
std::uint32_t next_matching() {
  const Revision revision = World::Instance().revision();
  return revision.iteration + (revision.sub_iteration >= tnc_matching);
}

// Rounds up: an iteration that begins before the time gives way to the next. For a time past the
// closing iteration this may be the one after it, which queue() cuts back.
std::uint32_t first_iteration_from(float time) {
  const std::uint32_t iteration = std::min(Time_To_Timestep(Seconds(time)), closing_iteration());
  return iteration + (Timestep_To_Time(iteration).value() < time);
}

auto rank_of(const Owned<TNC_Request>& request) {
  return std::tuple(request->_reserve_time, request->_passenger_id, request->_origin_link->uuid,
                    request->_destination_link->uuid, request->_request_id);
}

}  // namespace

TNC_Strategy_Worker::TNC_Strategy_Worker_Implementation(TNC_Operator& owner) : operator_(owner) {}

TNC_Strategy_Worker::~TNC_Strategy_Worker_Implementation() = default;

// A ride that is booked ahead also goes to the next matching, which gives it its id.
void TNC_Strategy_Worker::_assign_request(Owned<TNC_Request> request) { queue(std::move(request), 0); }

void TNC_Strategy_Worker::refuse_all() {
  for (auto& request : take_due_by(UINT32_MAX)) TNC_Operator::refuse(std::move(request));
}

// No request waits beyond the closing iteration: a passenger without a car is refused while the world still turns.
void TNC_Strategy_Worker::queue(Owned<TNC_Request> request, std::uint32_t iteration) {
  const ScopedLock guard(lock_);
  _pending_requests.emplace(std::min(iteration, closing_iteration()), std::move(request));
  schedule();
}

// Without the maximum, the key 0 of a new request would ask for a matching that is long past.
void TNC_Strategy_Worker::schedule() {
  if (_pending_requests.empty()) return;
  const std::uint32_t due = std::max(_pending_requests.begin()->first, next_matching());
  Load_Event(match_requests, Revision::raw(due, tnc_matching));
}

void TNC_Strategy_Worker::match_requests(TNC_Strategy_Worker* worker, Event_Response&) {
  for (auto& request : worker->take_due_by(World::Instance().iteration())) worker->match(std::move(request));

  // match() takes the lock itself when it queues a request, so it is taken here only after the
  // loop. This call covers requests that weren't due yet, when none was queued again.
  const ScopedLock guard(worker->lock_);
  worker->schedule();
}

TNC_Strategy_Worker::Requests TNC_Strategy_Worker::take_due_by(std::uint32_t iteration) {
  Requests due;
  const ScopedLock guard(lock_);
  while (!_pending_requests.empty() && _pending_requests.begin()->first <= iteration)
    due.push_back(std::move(_pending_requests.extract(_pending_requests.begin()).mapped()));
  // The earliest reserve time gets the first choice of cars.
  std::ranges::stable_sort(due, {}, rank_of);
  // Numbered only here, so that an id doesn't tell which thread was faster.
  for (const auto& request : due)
    if (request->_request_id < 0) request->_request_id = ++_request_counter;
  return due;
}

void TNC_Strategy_Worker::match(Owned<TNC_Request> request) {
  // A ride booked ahead ends its first matching here, with an id but without an attempt.
  if (const std::uint32_t due = first_iteration_from(request->_reserve_time); due > World::Instance().iteration())
    return queue(std::move(request), due);
  if (is_too_late(World::Instance().iteration())) return TNC_Operator::refuse(std::move(request));

  Assignment_Strategy& strategy = *operator_._strategies.assignment;
  ++request->_number_of_attempts;
  const std::vector<TNC_Vehicle*> offers = offers_for(*request);
  if (TNC_Vehicle* const car = strategy._choose_vehicle(*request, offers)) {
    // Only the offers have passed can_take().
    if (std::ranges::find(offers, car) == offers.end())
      THROW_FATAL_ERROR("The assignment of " << operator_._name << " chose car " << car->vehicle_id
                                             << ", which wasn't on offer.");
    car->take(std::move(request));
  } else if (velmora::now() - request->_reserve_time >= strategy._max_assignment_wait) {
    TNC_Operator::refuse(std::move(request));
  } else {
    // With the default settings, a request for second 1000 is tried again after 30 seconds at a
    // time, and refused at the first failed attempt from second 2800 on.
    queue(std::move(request), velmora::iteration_after(strategy._retry_interval));
  }
}

// In the order of the fleet, whatever the order in which the cars came to their zones.
std::vector<TNC_Vehicle*> TNC_Strategy_Worker::offers_for(const TNC_Request& request) const {
  const auto fleet = operator_.vehicles();
  const Point point = request.pickup().point();
  const Fleet_Map::Test can_take = [&](Fleet_Map::Car car) { return fleet[car]->can_take(request); };
  std::vector<Fleet_Map::Car> cars = operator_._fleet_map.idle_near(point, request._origin_zone, can_take);
  for (const Fleet_Map::Car car : operator_._fleet_map.busy_near(point, request._origin_zone, can_take))
    cars.push_back(car);
  // Least_Detour_Assignment keeps the first of equally good cars, so the lower index wins a tie.
  std::ranges::sort(cars);

  std::vector<TNC_Vehicle*> offers;
  for (const Fleet_Map::Car car : cars) offers.push_back(fleet[car].get());
  return offers;
}

}  // namespace TNC_Operator_Components::Implementations
