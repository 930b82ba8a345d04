// A station's visits: joining, getting a plug or bay, charging, leaving.
#include <algorithm>
#include <iterator>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/charging/Charging_Network.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"

using namespace velmora;

using namespace EV_Charging_Station_Components::Implementations;
using EV_Charging_Station_Components::Types::Charging_Fleet_Type_Keys;
using Purpose = Charging_and_Servicing_Info::Purpose;

namespace {

// `update_charge_level` treats any other sub-iteration as fatal, so both the first step and the
// later ones are scheduled through here.
Revision step_after(float seconds) {
  return Revision::raw(Future_Step(Seconds(seconds)), sub_iteration::charging_station);
}

// In a bay only the time since it was given counts, whatever the battery holds. A charging visit
// ends once it has a plug and holds its target. All but fleet vehicles also leave, plugged in or
// not, when the next step would come at or after `time_leave`: with 1000 as the limit, a step at
// 700 ends the visit and one at 699 doesn't.
bool is_finished(const Charging_and_Servicing_Info& visit) {
  if (visit.needs_bay()) return !visit.is_waiting() && now() - *visit.time_start >= visit.service_duration;
  if (!visit.is_waiting() && visit.battery->holds_target()) return true;
  return !visit.is_fleet_vehicle() && now() + EV_Charging_Station::update_interval >= visit.time_leave;
}

// What the visit itself knows of its record.
EV_Charging_Record charging_record_of(const Charging_and_Servicing_Info& visit) {
  EV_Charging_Record record;
  record.fleet_type = visit.fleet_type;
  record.time_in = visit.time_in;
  // Whoever never got a plug is recorded as starting on departure, so the whole stay counts as
  // waiting.
  record.time_start = visit.time_start.value_or(now());
  record.time_out = now();
  record.energy_in_wh = visit.battery_in.energy;
  record.energy_out_wh = visit.battery->energy;
  record.battery_in = visit.battery_in.state_of_charge();
  record.battery_out = visit.battery->state_of_charge();
  record.charged_money = visit.charged_money;
  record.is_negative_battery = visit.battery_in.energy < 0;
  if (visit.is_fleet_vehicle()) {
    // A battery below zero would give a negative range; `is_negative_battery` keeps that fact
    // instead.
    record.miles_in = std::max(visit.battery_in.remaining_range(), 0.0f);
    record.miles_out = std::max(visit.battery->remaining_range(), 0.0f);
  }
  return record;
}

}  // namespace

void EV_Charging_Station::_add_to_charging_queue(Charging_Customer& vehicle, float leave_time,
                                                 Charging_Fleet_Type_Keys fleet_type) {
  // Charging visits use their battery without a null check later on, so this has to come before
  // `join`.
  if (!vehicle.battery_to_charge()) THROW_FATAL_ERROR("Do not add non-EVs to charging queue");
  join({.customer = &vehicle,
        .battery = vehicle.battery_to_charge(),
        .purpose = Purpose::charging,
        .fleet_type = fleet_type,
        .time_leave = leave_time});
}

void EV_Charging_Station::_add_TNC_to_service_queue(Charging_Customer& vehicle, float duration, bool is_cleaning_only) {
  // The battery may be null here, as a bay also takes vehicles that aren't electric. `time_leave`
  // stays 0, which does no harm because `is_finished` doesn't look at it for bay visits.
  join({.customer = &vehicle,
        .battery = vehicle.battery_to_charge(),
        .purpose = is_cleaning_only ? Purpose::cleaning : Purpose::service,
        .fleet_type = Charging_Fleet_Type_Keys::TNC,
        .service_duration = duration});
}

void EV_Charging_Station::join(Visit visit) {
  visit.time_in = now();
  if (visit.battery) visit.battery_in = *visit.battery;

  const ScopedLock lock(queue_lock);
  // The first to arrive starts the steps; `update_charge_level` then keeps them going while
  // somebody is here.
  if (charging_queue.empty()) Load_Event(&update_charge_level, step_after(1));
  // Of those who come at the same moment the lowest id is served first, whichever thread was faster.
  const auto comes_after = [&](const Visit& other) {
    return other.time_in == visit.time_in && other.customer->customer_id() > visit.customer->customer_id();
  };
  // Steps back over those who came at this same moment with a higher id and takes their plugs or
  // bays away, then lets `serve_waiting` deal them out again in queue order. If 5 got the last
  // plug and 3 joins at the same second, 3 ends up with it and 5 waits. Nobody loses energy by
  // this, since their charging began at this very moment.
  auto place = charging_queue.end();
  while (place != charging_queue.begin() && comes_after(*std::prev(place))) take_back(*--place);
  charging_queue.insert(place, visit);
  serve_waiting();
}

void EV_Charging_Station::_remove_from_charging_queue(Charging_Customer& vehicle) {
  std::optional<Visit> ended;
  float input_power = -1;
  {
    const ScopedLock lock(queue_lock);
    const auto visit = std::ranges::find(charging_queue, &vehicle, &Visit::customer);
    // Another thread may have ended the visit since `step` listed it as finished.
    if (visit == charging_queue.end()) return;
    // Copied before `take_back`, which clears the start time and the charger that the records
    // need.
    ended = *visit;
    if (visit->charger_type) input_power = plugs_[*visit->charger_type].power;
    take_back(*visit);
    charging_queue.erase(visit);
    serve_waiting();
  }
  // Called after the lock is released, so `visit_ended` doesn't run while the queue is locked.
  hand_back(*ended, input_power);
}

void EV_Charging_Station::end_all_visits() {
  std::vector<Charging_Customer*> customers;
  {
    // The customers are collected first, since each removal takes the lock itself and erases from
    // the queue.
    const ScopedLock lock(queue_lock);
    std::ranges::transform(charging_queue, std::back_inserter(customers), &Visit::customer);
  }
  // From the back, so that nobody gets a plug on the way out.
  std::ranges::reverse(customers);
  for (Charging_Customer* customer : customers) _remove_from_charging_queue(*customer);
}

void EV_Charging_Station::add_fast_plug(std::int32_t limit) {
  const ScopedLock lock(queue_lock);
  grow(limit);
}

void EV_Charging_Station::update_charge_level(EV_Charging_Station* station, Event_Response& response) {
  if (World::Instance().sub_iteration() != sub_iteration::charging_station) THROW_FATAL_ERROR("Unexpected behavior");
  // `step` has let go of the lock by the time it returns, as each removal takes it again.
  for (Charging_Customer* customer : station->step()) station->_remove_from_charging_queue(*customer);

  const ScopedLock lock(station->queue_lock);
  // With an empty queue no further step is set, and the next `join` loads the event anew.
  if (!station->charging_queue.empty()) response.next_revision = step_after(update_interval);
}

std::vector<Charging_Customer*> EV_Charging_Station::step() {
  const Station_Generator* const generator = the_network()._charging->_evcs_generator.get();
  std::vector<Charging_Customer*> finished;

  const ScopedLock lock(queue_lock);
  // `grow` may hand out plugs in the middle of this loop, but it neither adds nor removes visits,
  // so `visit` stays valid. Those who are finished are just listed, because erasing them here
  // would upset the loop.
  for (Visit& visit : charging_queue) {
    if (generator && visit.is_waiting() && !visit.needs_bay() && generator->_update_plugs((now() - visit.time_in) / 60))
      grow(generator->settings.max_plugs_per_type);
    if (visit.charger_type) _update_battery_level_and_cost(visit);
    if (is_finished(visit)) finished.push_back(visit.customer);
  }
  return finished;
}

void EV_Charging_Station::hand_back(const Visit& visit, float input_power) const {
  std::optional<EV_Charging_Record> charging;
  // A bay visit without a charger, such as a cleaning, yields a service record alone. Someone who
  // came to charge gets a charging record even without ever having had a plug, with an
  // `input_power` of -1.
  if (!visit.needs_bay() || visit.charger_type) {
    charging = charging_record_of(visit);
    charging->station_id = _uuid;
    charging->location_id = location->_uuid;
    charging->station_type = station_type;
    charging->input_power = input_power;
  }
  const Service_Record service = {.station_id = _uuid,
                                  .time_in = visit.time_in,
                                  .time_start = visit.time_start.value_or(now()),
                                  .time_out = now(),
                                  .is_cleaning_only = visit.purpose == Purpose::cleaning,
                                  .is_negative_battery = visit.battery_in.energy < 0};
  // Both records live on this stack frame, so the pointers are good only during the call.
  visit.customer->visit_ended(
      {.charging = charging ? &*charging : nullptr, .service = visit.needs_bay() ? &service : nullptr});
}

// Has to follow whatever frees or adds a plug or bay. It goes on past those who get nothing,
// because someone waiting for a bay mustn't hold up someone waiting for a plug.
void EV_Charging_Station::serve_waiting() {
  for (Visit& visit : charging_queue) {
    if (!visit.is_waiting()) continue;
    if (visit.needs_bay())
      give_bay(visit);
    else
      give_plug(visit);
  }
}

void EV_Charging_Station::give_plug(Visit& visit) {
  // Starts at the last type, as `best_plug_power` does. If no plug is free the visit is left
  // unchanged and goes on waiting.
  for (std::size_t type = plugs_.size(); type-- > 0;) {
    if (plugs_[type].available == 0) continue;
    --plugs_[type].available;
    visit.charger_type = type;
    visit.time_start = now();
    return;
  }
}

// A bay has a charger of its own, and takes no plug.
void EV_Charging_Station::give_bay(Visit& visit) {
  if (num_available_service_bays == 0) return;
  --num_available_service_bays;
  visit.time_start = now();
  // Serves just to look up the power and price the energy; `available` isn't lowered for it.
  if (visit.battery && visit.purpose == Purpose::service && fast_plug < plugs_.size()) visit.charger_type = fast_plug;
}

void EV_Charging_Station::take_back(Visit& visit) {
  if (visit.is_waiting()) return;
  // The bay is asked about first, because a bay visit can have a `charger_type` without having
  // taken a plug.
  ++(visit.needs_bay() ? num_available_service_bays : plugs_[*visit.charger_type].available);
  visit.time_start.reset();
  visit.charger_type.reset();
}

void EV_Charging_Station::grow(std::int32_t limit) {
  if (fast_plug >= plugs_.size() || plugs_[fast_plug].count >= limit) return;
  Plugs& plugs = plugs_[fast_plug];
  // The power is set again because the station may not have been equipped for this type so far.
  plugs = {.count = plugs.count + 1, .available = plugs.available + 1, .power = plug_types_[fast_plug].power};
  serve_waiting();
}

// The whole step is billed, also where the battery is full before its end. A car that stays in its bay after that
// takes, and pays, no more.
void EV_Charging_Station::_update_battery_level_and_cost(Visit& visit) const {
  if (visit.battery->is_full()) return;
  // Someone who got a plug between two steps pays for the time since then, not for a full
  // interval. A full one at 50,000 W gives about 4,167 Wh, which at 0.30 per kWh costs 1.25. The
  // price is that of the hour in which the step ends.
  const float seconds = std::min(update_interval, now() - *visit.time_start);
  const float energy = plugs_[*visit.charger_type].power * seconds / 3600;
  visit.charged_money += unit_price_at(now()) * energy / 1000;
  visit.battery->charge(energy);
}
