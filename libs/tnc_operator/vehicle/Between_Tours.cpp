// What a ride-hailing car does when it has no stop left.
#include <utility>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/World.h"
#include "tnc_operator/Opening_Hours.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/powertrain/Visit_Records.h"

namespace Vehicle_Components::Implementations {

namespace step = sub_iteration;

// At a station a car keeps its status until the visit ends.
void TNC_Vehicle::_tnc_idle_stay() {
  // Ends a tour by making the car available. Outside the end of the day it must arrive with the
  // status of its last trip, not as idle already. A car at a station can be matched too, but
  // decides nothing until visit_ended().
  const bool day_is_over = _check_for_end_of_simulation();
  if (_tnc_status == Status::IDLE && !day_is_over) {
    Log::errorStream() << "Status should be idle (0), but is: " << static_cast<int>(_tnc_status);
    THROW_FATAL_ERROR("Shouldn't come here in the current control flow.");
  }
  if (!station_) _tnc_status = Status::IDLE;
  artificial_trip = velmora::Artificial_Trip::no;
  _drs_enabled = true;
  _operator._fleet_map._insert_tnc_into_idle_structure(_fleet_index);
  if (!station_ && !day_is_over) _decisions_at_end_of_trip();
}

// The first need that applies wins: service, cleaning, charging, parking, and then the driver's
// own wishes. A car that only waits for its charging delay counts as decided, so it neither parks
// nor moves on. One without driver settings stays where it is.
void TNC_Vehicle::_decisions_at_end_of_trip() {
  if (_service_hour_check()) return _tnc_schedule_service_trip();
  if (is_due_for_service(/*cleaning=*/true)) return _tnc_schedule_clean_service_trip();
  if (decides_to_charge() || decides_to_park() || !_driver_settings) return;

  // Takings of 340 with 200 at the start of the shift make 140.
  const float earned = total_of(_revenue_by_zone) - earned_before_shift_;
  _driver_settings->ends_shift(clock_hour(), earned) ? end_shift() : _driver_reposition_decision();
}

void TNC_Vehicle::end_shift() {
  _tnc_status = Status::OUT_OF_SERVICE;
  // Off duty, the car must not be found by the matching.
  _operator._fleet_map._remove_tnc_from_idle_structure(_fleet_index);
  // With a start hour of 8 and an end at 17:30, 9.5 hours have passed, so it wakes up after 14.5
  // hours, or 52200 seconds.
  go_on_after(3600 * (24 - hours_since(_driver_settings->start_hour)), step::tnc_idle_stay);
}

void TNC_Vehicle::start_shift() {
  // The takings are not reset between shifts, so the new one is measured from here.
  earned_before_shift_ = total_of(_revenue_by_zone);
  _tnc_status = Status::IDLE;
  _operator._fleet_map._insert_tnc_into_idle_structure(_fleet_index);
  if (!decides_to_charge()) _driver_reposition_decision();
}

// They start anew with each service hour, so that the car is serviced every day.
unsigned& TNC_Vehicle::service_stops() {
  // With a service hour of 3, a call at 10:00 clears the count and sets the next reset 17 hours
  // ahead, at 3:00. Callers get a reference, so that enter_facility() counts in the new period.
  if (now() >= next_service_hour_) {
    counts_._num_service_stops = 0;
    next_service_hour_ = now() + 3600 * (24 - hours_since(_service_hour));
  }
  return counts_._num_service_stops;
}

bool TNC_Vehicle::is_due_for_service(bool cleaning) {
  return _operator._strategies.service->is_due(cleaning, counts_._num_tours_completed, service_stops());
}

bool TNC_Vehicle::_service_hour_check() {
  const float hours = hours_since(_service_hour);
  // Both bounds are strict: with a service hour of 3, a tour that ends between 3:00 and 4:00
  // qualifies, one that ends at 3:00 sharp doesn't.
  return _operator._strategies.service->_fixed_service_hour && hours > 0 && hours < 1 &&
         is_due_for_service(/*cleaning=*/false);
}

// Seconds until it sets out to charge; nothing if it needn't.
std::optional<float> TNC_Vehicle::time_until_charging() const {
  if (!powertrain || !EV_Powertrain::charges_at_stations()) return std::nullopt;
  const auto& charging = *_operator._strategies.charging;
  const float charge = powertrain->battery.state_of_charge();
  // With Threshold_Charging and the default delay, 15 percent gives 0, 35 percent gives 600
  // seconds and 70 percent nothing.
  if (charging.charges_at_once(charge)) return 0;
  if (charging.charges_when_idle(charge)) return 60 * charging._delay_minutes;
  return std::nullopt;
}

bool TNC_Vehicle::decides_to_charge() {
  const std::optional<float> time = time_until_charging();
  // An empty value doesn't equal 0, so a car that needn't charge gets past both branches and
  // returns false.
  if (time == 0)
    _tnc_schedule_charging_trip();
  else if (time)
    go_on_after(*time, step::tnc_charging_decision);
  return time.has_value();
}

bool TNC_Vehicle::decides_to_park() {
  const auto& parking = *_operator._strategies.parking;
  // A car that is parked already doesn't look for another facility.
  Parking* const facility = parking._enabled && !_parking ? parking.choose_facility(*this) : nullptr;
  if (!facility) return false;
  start_leg(Action::PARKING_TRIP, {.link = facility->_links.front()});
  // If no route is found, _tnc_goes_to_xxx() clears this again.
  _parking = facility;
  return true;
}

// A car that wakes up at intervals to decide this does so again if it stays.
void TNC_Vehicle::_driver_reposition_decision() {
  if (!_driver_settings || _driver_settings->_reposition_model == Reposition_Model::none) return;
  const float interval = _driver_settings->_reposition_interval;
  // Less than an interval after its last move the car stays. The time is noted only when a
  // location was drawn, so an empty draw doesn't delay the next attempt.
  if (now() - _last_reposition_time > interval) {
    const Zone& here = *the_network()._zones_by_index[_operator._fleet_map.zone_of(_fleet_index)];
    const auto weights = reposition_weights(_driver_settings->_reposition_model, here, _revenue_by_zone);
    if (Activity_Location* const location = draw_location(weights, _random_engine)) {
      _last_reposition_time = now();
      return start_leg(Action::REPOSITION_TRIP, Place::at(*location));
    }
  }
  // In another sub-iteration, as after a tour, no wake-up is set here.
  if (World::Instance().sub_iteration() == step::tnc_reposition_decision)
    go_on_after(interval, step::tnc_reposition_decision);
}

void TNC_Vehicle::_tnc_schedule_charging_trip() {
  if (!powertrain || !EV_Powertrain::charges_at_stations()) return;
  const auto [x, y] = current_.point();
  const Network_Components::Implementations::XYZone here = {x, y};
  // The search for a station starts from a location, so a car on a bare link takes the nearest
  // one.
  Activity_Location& from = current_.location ? *current_.location : *the_network().get_nearest_location(&here);
  go_to_station(Action::CHARGING_TRIP, powertrain->_find_nearest_charging_station_fleet(from));
}

void TNC_Vehicle::_tnc_schedule_service_trip() {
  go_to_station(Action::SERVICE_TRIP, _operator._find_nearest_service_station(current_.point()));
}

void TNC_Vehicle::_tnc_schedule_clean_service_trip() {
  go_to_station(Action::CLEANING_TRIP, _operator._find_nearest_service_station(current_.point()));
}

void TNC_Vehicle::go_to_station(Action action, EV_Charging_Station& station) {
  start_leg(action, Place::at(*station.location));
  station_ = &station;
}

// Sets out for a station, a parking facility or another zone. Without a route it stays where it is, idle.
void TNC_Vehicle::_tnc_goes_to_xxx() {
  if (drive_off()) return;
  // Read before the status is reset below.
  const bool was_to_charge = _tnc_status == Status::CHARGING;
  const Movement_Plan& plan = *tour_.last().plan;
  Log::errorStream() << "Car " << vehicle_id << " finds no route from link " << plan.origin_link->dbid << " to link "
                     << plan.destination_link->dbid << ", and stays.";
  tour_.drop_last();
  progress_ = Progress::ended;
  // With a station left here, _tnc_idle_stay() would take the car for one that is visiting it.
  station_ = nullptr;
  _parking = nullptr;
  _tnc_status = Status::IDLE;
  _operator._fleet_map._insert_tnc_into_idle_structure(_fleet_index);
  constexpr float until_next_try = 900;
  // After a failed charging trip the delay could be 0, and the same search would be repeated at
  // once; hence 900 seconds. After another trip the usual delay holds.
  if (const std::optional<float> time = time_until_charging())
    go_on_after(was_to_charge ? until_next_try : *time, step::tnc_charging_decision);
}

// The status set for the trip tells what the car came for. Stops are counted on arrival, so under
// Regular_Service a car isn't due for service again while it is still being serviced.
void TNC_Vehicle::enter_facility() {
  constexpr float until_charged = -1;
  const auto& service = *_operator._strategies.service;
  if (_tnc_status == Status::CHARGING) {
    ++counts_._num_charging_stops;
    station_->_add_to_charging_queue(*this, until_charged,
                                     EV_Charging_Station_Components::Types::Charging_Fleet_Type_Keys::TNC);
  } else if (_tnc_status == Status::SERVICING) {
    // By way of the method, which first clears the count if a new service hour has begun.
    ++service_stops();
    station_->_add_TNC_to_service_queue(*this, service._service_duration, /*is_cleaning_only=*/false);
  } else if (_tnc_status == Status::CLEANING) {
    ++counts_._num_cleaning_stops;
    station_->_add_TNC_to_service_queue(*this, service._cleaning_duration, /*is_cleaning_only=*/true);
  } else if (_tnc_status == Status::PARKING) {
    ++counts_._num_parking_stops;
    park_at(*_parking);
  }
}

Battery* TNC_Vehicle::battery_to_charge() { return powertrain ? &powertrain->battery : nullptr; }

// The car waits there for its next request. If it hasn't charged, as at a depot without a plug, it still has to decide
// whether to, unless it was called away.
void TNC_Vehicle::visit_ended(const Ended_Visit& visit) {
  velmora::record_visit(*this, visit);
  // A station that is already cleared means that the car left for something else before the visit
  // ended.
  const bool is_called_away = !std::exchange(station_, nullptr);
  _tnc_status = Status::IDLE;
  // The powertrain may be null, but it is read only after a visit with charging.
  if (is_called_away || (visit.charging && powertrain->battery.holds_target())) return;
  if (const std::optional<float> time = time_until_charging()) go_on_after(*time, step::tnc_charging_decision);
}

}  // namespace Vehicle_Components::Implementations
