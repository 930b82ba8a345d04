// Waiting for a transit vehicle, getting on and getting off.
#include <utility>

#include "activity_simulator/mover/Experience.h"
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/mover/Multimodal_Movement.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip_Event.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {
namespace {

// Seconds beyond the scheduled departure.
constexpr int longest_wait = 600;

}  // namespace

// Puts the person in the queue of the trip's event at this stop. If the event doesn't take them,
// they reroute at once; otherwise a rerouting is set for the last moment they would wait.
void Multimodal_Movement::_person_waiting_at_beginning_of_link() {
  const Link& link = *current_unit().link;
  const Transit_Vehicle_Trip& trip = *current_unit().multimodal->transit_vehicle_trip;
  // The link's index is used below to look up the trip's own departure times, which is only right
  // if both follow the same pattern.
  if (link.pattern != trip._pattern)
    THROW_FATAL_ERROR("Link pattern: " << link.pattern->_uuid
                                       << " does not equal trip pattern: " << trip._pattern->_uuid);
  if (!trip._event->wait_at(link.index_along_pattern, journey_)) return _person_rerouting(Cause::MISSED_TRIP);

  // The cause is set in advance, for the case that nothing happens before the last moment. A
  // refusal replaces it in be_refused.
  awaited_ = &trip;
  reason_to_reroute_ = Cause::EXCESSIVE_WAIT;
  stamp(Status::WAITING);
  // With a scheduled departure at 28800 the person gives up at 29400.
  const int last_moment = trip._scheduled_departure_times[link.index_along_pattern] + longest_wait;
  journey_.go_on_at(static_cast<float>(last_moment), sub_iteration::multimodal_rerouting);
}

void Multimodal_Movement::board_transit_vehicle(Place_On_Board place) {
  Trajectory_Unit& unit = current_unit();
  // Needs a trip that is awaited. Clearing `awaited_` here keeps leave_transit from withdrawing a
  // person who is already on board. The price is worked out from the previous boarding, so
  // `last_boarding_` is replaced only afterwards.
  const Fare_Ledger::Boarding boarding = fares_.price(last_boarding_, *std::exchange(awaited_, nullptr), *unit.link);
  last_boarding_ = fares_.add(boarding);
  // Alighting finds its trip and link through this index, so it is kept before the person moves on
  // to the next link.
  last_ridden_ = plan_.current_trajectory_index;
  note_boarding(unit);
  charge(plan_, unit, boarding.fare);
  stamp(place == Place_On_Board::transit_seat ? Status::SEATED : Status::STANDING);
  _move_multimodal_person_to_next_link();
}

void Multimodal_Movement::be_refused() {
  // Only someone who was still waiting gets this cause; otherwise the earlier one stands.
  if (std::exchange(awaited_, nullptr)) reason_to_reroute_ = Cause::REJECTED_TO_BOARD;
  journey_.go_on_at(now(), sub_iteration::multimodal_rerouting);
}

void Multimodal_Movement::leave_transit() {
  // The person is either still in the queue, and is taken out of it, or on board, and alights.
  // With neither, nothing happens.
  if (awaited_) std::exchange(awaited_, nullptr)->_event->stop_waiting(journey_);
  if (is_on_board()) _person_alighting_transit_vehicle();
}

void Multimodal_Movement::_person_alighting_transit_vehicle() {
  Trajectory_Unit& last = plan_.trajectory_container[last_ridden_];
  // The status tells which kind of place to give back to the vehicle, so it may change to walking
  // only after this.
  const Place_On_Board place =
      status_ == Status::SEATED ? Place_On_Board::transit_seat : Place_On_Board::transit_standing_room;
  last.multimodal->transit_vehicle_trip->_event->alight(place);
  charge(plan_, last, fares_.alighting_fare(last_boarding_, *last.link));
  status_ = Status::WALKING;
}

}  // namespace velmora
