// The way from link to link.
#include "activity_simulator/mover/Multimodal_Movement.h"

#include <algorithm>

#include "activity_simulator/mover/Experience.h"
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {
namespace {

using Status = Multimodal_Movement::Status;

Status status_by_own_means(std::int32_t sequence) {
  if (sequence == seq_on_dockless_vehicle) return Status::ON_DOCKLESS_VEHICLE;
  return sequence == seq_on_docked_vehicle ? Status::ON_DOCKED_VEHICLE : Status::WALKING;
}

}  // namespace

Multimodal_Movement::Multimodal_Movement(Journey& journey) : journey_(journey), plan_(journey.plan()) {}

void Multimodal_Movement::_schedule_person_movements_in_multimodal_network() {
  const Trajectory_Unit* const next = plan_.get_nth_unit(1);
  if (!next) THROW_FATAL_ERROR("multimodal trajectory position is out of range");
  journey_.go_on_at(next->multimodal->est.start_time, sub_iteration::multimodal_link);
}

void Multimodal_Movement::move_persons_in_multimodal_network_conditional(sub_iteration::Step step) {
  switch (step) {
    case sub_iteration::multimodal_link:
      return _person_action_at_beginning_of_link();
    case sub_iteration::multimodal_stop:
      return _person_waiting_at_beginning_of_link();
    case sub_iteration::multimodal_rerouting:
      return _person_rerouting(reason_to_reroute_);
    case sub_iteration::multimodal_move:
      return _move_multimodal_person_to_next_link();
    default:
      THROW_FATAL_ERROR("Should never reach here in transit multimodal person mover conditional!");
  }
}

void Multimodal_Movement::_person_action_at_beginning_of_link() {
  enter_links_passed();
  const Link* const next = plan_._next_link();
  if (!next && !is_tnc_and_transit(plan_.mode()))
    THROW_FATAL_ERROR("Reached end of multi-modal trajectory without determining next action\n"
                      << "Mode: " << static_cast<int>(plan_.mode())
                      << " trajectory_units: " << plan_.current_trajectory_index << '/'
                      << plan_.trajectory_container.size() << " person status:" << static_cast<int>(status_)
                      << " is valid traj?: " << plan_.valid_trajectory);
  if (!next) return end_route();
  if (next->is_road()) return go_on_by_car();
  ++plan_.current_trajectory_index;
  _person_trajectory_update();
  act_on_current_link();
}

void Multimodal_Movement::go_on_by_car() {
  leave_transit();
  if (is_tnc_and_transit(plan_.mode())) {
    status_ = Status::WAITING;
    reason_to_reroute_ = Cause::NO_TNC_TRANSFER;
    if (!journey_.hailed_ride().hail_for_leg()) _person_rerouting(reason_to_reroute_);
    return;
  }
  if (!plan_.vehicle)
    THROW_FATAL_ERROR(
        "No vehicle is assigned for a multimodal with driving trip with mode: " << static_cast<int>(plan_.mode()));
  status_ = Status::DRIVING;
  journey_.person()._mover._car.drive(plan_);
}

void Multimodal_Movement::act_on_current_link() {
  const Trajectory_Unit& unit = current_unit();
  // There is nothing to do on a ride that just goes on.
  const bool ride_is_interrupted = is_on_board() && is_same_ride(unit);
  leave_transit();
  if (ride_is_interrupted) return _person_rerouting(Cause::EMERGENCY_ALIGHTING);
  if (plan_.is_on_last_unit()) return end_route();
  if (unit.link->is_transit()) return _person_waiting_at_beginning_of_link();
  stamp(status_by_own_means(unit.multimodal->sequence));
  _move_multimodal_person_to_next_link();
}

void Multimodal_Movement::_move_multimodal_person_to_next_link() {
  set_out_ = now();
  next_action_ = plan_.current_trajectory_index + 1;
  float time = entry_after(plan_.current_trajectory_index, set_out_);
  while (just_goes_on_to(next_action_, time)) time = entry_after(next_action_++, time);
  journey_.go_on_at(time, sub_iteration::multimodal_link);
}

float Multimodal_Movement::entry_after(std::int64_t index, float time) const {
  const Trajectory_Unit& unit = plan_.trajectory_container.at(index);
  // Not its whole planned time: on the first link of a new route, that holds the wait which was given up.
  const Path_Measures& planned = unit.multimodal->est;
  const float entry = unit.link->is_transit() || unit.link->is_road()
                          ? plan_.trajectory_container.at(index + 1).multimodal->est.start_time
                          : time + planned.walk_time + planned.bike_time;
  return std::max(Timestep_To_Time(Time_To_Timestep(Seconds(entry))).value(), time);
}

bool Multimodal_Movement::just_goes_on_to(std::int64_t index, float time) const {
  if (index + 1 >= std::ssize(plan_.trajectory_container)) return false;
  const Trajectory_Unit& unit = plan_.trajectory_container[index];
  if (!is_on_board()) return !unit.link->is_transit() && !unit.link->is_road();
  return is_same_ride(unit) && !unit.multimodal->transit_vehicle_trip->is_interrupted_at(time);
}

bool Multimodal_Movement::is_same_ride(const Trajectory_Unit& unit) const {
  return unit.multimodal->transit_vehicle_trip ==
         plan_.trajectory_container[last_ridden_].multimodal->transit_vehicle_trip;
}

void Multimodal_Movement::enter_links_passed() {
  float time = set_out_;
  while (plan_.current_trajectory_index + 1 < next_action_) {
    time = entry_after(plan_.current_trajectory_index, time);
    if (time > now()) break;
    ++plan_.current_trajectory_index;
    enter_unit(plan_, ++last_entered_, status_, time);
    if (is_on_board()) last_ridden_ = plan_.current_trajectory_index;
    stamp(is_on_board() ? status_ : status_by_own_means(current_unit().multimodal->sequence));
  }
  next_action_ = 0;
}

void Multimodal_Movement::stop() {
  enter_links_passed();
  leave_transit();
}

void Multimodal_Movement::end_route() {
  if (is_drive_from_transit(plan_.mode())) return _person_unparking();
  stamp(Status::ARRIVED);
  journey_.end();
}

void Multimodal_Movement::_person_switching_to_transit() {
  journey_.go_on_at(now() + current_unit().link->link_fftt, sub_iteration::multimodal_link);
}

void Multimodal_Movement::board_hailed_car() {
  ++plan_.current_trajectory_index;
  _person_trajectory_update();
  stamp(Status::IN_TAXI);
}

void Multimodal_Movement::leave_hailed_car() {
  const std::int64_t boarded_on = plan_.current_trajectory_index;
  skip_to_last_road().multimodal->exp.start_time = now();
  note_hailed_ride(plan_, boarded_on);
  plan_.is_on_last_unit() ? end_route() : _person_switching_to_transit();
}

void Multimodal_Movement::miss_hailed_car() { journey_.go_on_at(now() + 1, sub_iteration::multimodal_rerouting); }

void Multimodal_Movement::bypass_hailed_car() {
  board_hailed_car();
  auto& last = skip_to_last_road().multimodal;
  last->exp.start_time = std::max(last->est.start_time, now());
  journey_.go_on_at(last->exp.start_time, sub_iteration::multimodal_link);
}

Trajectory_Unit& Multimodal_Movement::skip_to_last_road() {
  while (!plan_.is_on_last_road_link()) ++plan_.current_trajectory_index;
  last_entered_ = plan_.current_trajectory_index;
  return current_unit();
}

// A car that was taken out of a jam has passed several links at once.
void Multimodal_Movement::_person_trajectory_update() {
  while (last_entered_ < plan_.current_trajectory_index) enter_unit(plan_, ++last_entered_, status_, now());

  const Trajectory_Unit* const before = plan_.get_nth_unit(-1);
  Link* const link = current_unit().link;
  if (is_drive_to_transit(plan_.mode()) && before && before->link->is_road() &&
      link->link_type == Link_Components::Types::WALK)
    journey_.person()._mover._car.leave_on(before->link, link);
}

void Multimodal_Movement::stamp(Status status) {
  status_ = status;
  if (plan_.get_nth_unit(0)) current_unit().multimodal->exp.status = status;
}

Trajectory_Unit& Multimodal_Movement::current_unit() const {
  return plan_.trajectory_container.at(plan_.current_trajectory_index);
}

}  // namespace velmora
