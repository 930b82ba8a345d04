/*
 * Keeps the reservations and parked vehicles of one facility and turns each finished stay into a
 * priced record. A vehicle may reserve first; parking then swaps its reservation for an entry
 * among the parked, and leaving prices the stay, stores the record and drops the entry. One lock
 * guards both lists and the e-scooter count, and the private helpers that read or change them
 * expect the caller to hold it. A change to either list must be preceded by begin_change, because
 * that saves the count which readers get for the rest of the step.
 */
#include "traffic_simulator/places/Parking.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/Clock.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "database_schema/demand/Parking_Events.h"
#include "io/Demand_Records.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"

using namespace velmora;

namespace {

// The limit is exclusive, so a stay that costs exactly 1000 can't be reserved. A stay that the
// rules don't offer costs the largest float and fails the same test.
constexpr float unaffordable = 1000;
constexpr float overstay_tolerance = 1.2f;
constexpr float empty_cell = std::numeric_limits<float>::quiet_NaN();  // the database stores it as NULL

void report_overstay(const Parking_Info& stay, float now, float hours) {
  if (!(stay.anticipated_duration > -1 && stay.anticipated_duration * overstay_tolerance / 3600.0f < hours)) return;
  Log::debugStream() << "Vehicle " << stay.guest.vehicle << " overstaying parking reservation";
  Log::debugStream() << "\tenter time: " << stay.time_in / 3600.0f << " hr";
  Log::debugStream() << "\texit time: " << now / 3600.0f << " hr";
  Log::debugStream() << "\tanticipated duration: " << stay.anticipated_duration << " s";
  Log::debugStream() << "\tactual duration: " << hours << " hr";
}

}  // namespace

// The start of the event is held at step 0 or later, for runs that last less than the three
// seconds of lead.
Parking::Parking_Implementation() {
  const std::int64_t end = World::Instance().num_iterations();
  const std::int64_t lead = Time_To_Timestep(Seconds(3));
  Load_Event(&unpark_at_end, static_cast<int>(std::max<std::int64_t>(end - lead, 0)), sub_iteration::end_of_parking);
}

// One direction with a lane left is enough to reach the facility. Without any links this is true,
// so such a facility never has room.
bool Parking::is_cut_off() const {
  return std::ranges::all_of(_links, [](const Link* road) { return road->num_lanes == 0; });
}

bool Parking::has_room() const {
  if (is_cut_off()) return false;
  const ScopedLock guard(_parking_lock);
  return spaces_in_use() < _capacity;
}

// Without capacity the answer is 1, which also avoids a division by zero. The result can exceed 1,
// since vehicles are taken in even when the facility is full: 5 vehicles on 4 spaces give 1.25.
float Parking::occupancy() const {
  const ScopedLock guard(_parking_lock);
  if (_capacity <= 0) return 1;
  return static_cast<float>(spaces_in_use()) / static_cast<float>(_capacity);
}

bool Parking::has_escooters() const {
  const ScopedLock guard(_parking_lock);
  return _num_escooters != 0;
}

bool Parking::_Reserve_Parking(std::int64_t vehicle, float start_time, float hours) {
  if (is_cut_off() || !(_get_cost(start_time, hours) < unaffordable)) return false;
  const ScopedLock guard(_parking_lock);
  // Both counts are needed. With 10 spaces, all in use before the step, a departure leaves 9 but
  // the earlier count still says 10, so the space is offered only from the next step on. With 9
  // before the step and one reserved during it, the current count of 10 is what prevents
  // overbooking.
  if (std::max(spaces_in_use(), taken_or_reserved()) >= _capacity) return false;
  begin_change();
  _reservations.push_back({vehicle, hours * 3600.0f});
  return true;
}

void Parking::cancel_reservation(std::int64_t vehicle) {
  const ScopedLock guard(_parking_lock);
  begin_change();
  std::erase_if(_reservations, [&](const Reservation& kept) { return kept.vehicle == vehicle; });
}

// Capacity isn't checked here. A vehicle with a reservation leaves the total as it was, because
// one entry replaces the other; without one the total grows by one.
void Parking::_Park_Vehicle(Parking_Guest guest, const std::function<bool()>& borrows_escooter) {
  Parking_Info stay = {std::move(guest), now()};
  const ScopedLock guard(_parking_lock);
  begin_change();
  if (const auto reserved = std::ranges::find(_reservations, stay.guest.vehicle, &Reservation::vehicle);
      reserved != _reservations.end()) {
    // The duration has to be copied before the erase, which invalidates the iterator.
    stay.anticipated_duration = reserved->anticipated_duration;
    _reservations.erase(reserved);
  }
  // The order of the tests matters: nobody is asked when there is no e-scooter to lend, and an
  // empty function, which would throw if called, is never called.
  stay.escooter_borrowed = _num_escooters > 0 && borrows_escooter && borrows_escooter();
  if (stay.escooter_borrowed) --_num_escooters;
  _parked_vehicles.push_back(std::move(stay));
}

std::optional<float> Parking::_Unpark_Vehicle(std::int64_t vehicle) {
  const ScopedLock guard(_parking_lock);
  const auto stay =
      std::ranges::find(_parked_vehicles, vehicle, [](const Parking_Info& info) { return info.guest.vehicle; });
  if (stay == _parked_vehicles.end()) {
    if (!has_closed_) Log::errorStream() << "Vehicle id=" << vehicle << " not found at the parking lot=" << _uuid;
    return std::nullopt;
  }
  begin_change();
  // end_stay reads the entry through the iterator, so the erase must come after it.
  const float cost = end_stay(*stay);
  _parked_vehicles.erase(stay);
  return cost;
}

void Parking::unpark_all() {
  const ScopedLock guard(_parking_lock);
  begin_change();
  for (const Parking_Info& stay : _parked_vehicles) end_stay(stay);
  _parked_vehicles.clear();
}

int Parking::taken_or_reserved() const { return static_cast<int>(_reservations.size() + _parked_vehicles.size()); }

int Parking::spaces_in_use() const {
  const World& world = World::Instance();
  if (world.is_running() && changed_at_ == world.revision()) return in_use_before_;
  return taken_or_reserved();
}

// Repeated calls within a step keep the first count, since spaces_in_use then returns the saved
// value itself. With 5 in use and two arrivals in one step, readers see 5 until the revision
// advances, then 7. Outside a running world the count is live.
void Parking::begin_change() {
  in_use_before_ = spaces_in_use();
  const World& world = World::Instance();
  changed_at_ = world.is_running() ? world.revision() : __revision_omega;
}

// Prices the time actually spent, not the time reserved: in at 28800 s and out at 34200 s makes
// 1.5 hours. The entry stays in the list, so the caller has to remove it or the stay would be
// recorded again.
float Parking::end_stay(const Parking_Info& stay) {
  const float now = velmora::now();
  const float hours = (now - stay.time_in) / 3600.0f;
  report_overstay(stay, now, hours);
  if (stay.escooter_borrowed) ++_num_escooters;

  const float cost = _get_cost(stay.time_in, hours);
  // A stay that no rules cover is stored with an empty cost, while the caller still receives
  // unavailable_cost. The record names the first link, so the facility needs at least one.
  the_demand_records().add(io::Parking_Records{.Parking_ID = _uuid,
                                               .Link_ID = _links.front()->dbid,
                                               .vehicle = stay.guest.vehicle_record,
                                               .person = stay.guest.person_record,
                                               .Time_In = static_cast<int>(stay.time_in),
                                               .Time_Out = static_cast<int>(now),
                                               .Is_TNC_Vehicle = stay.guest.is_tnc_vehicle,
                                               .Cost = cost >= unavailable_cost ? empty_cell : cost,
                                               .Choice_ID = stay.guest.choice_id,
                                               .Escooter_Borrowed = stay.escooter_borrowed});
  return cost;
}

void Parking::unpark_at_end(Parking* parking, Event_Response& response) {
  // unpark_all takes the lock itself, so the guard below is acquired only after it has returned.
  parking->unpark_all();
  const ScopedLock guard(parking->_parking_lock);
  parking->has_closed_ = true;
  if (!parking->_reservations.empty())
    Log::warnStream() << "Parking ID: " << parking->_uuid
                      << " Num of reserved but unused spots: " << parking->_reservations.size()
                      << ", whose drivers hadn't come by the end of the run.";
  response.next_revision = __revision_omega;
}

// Needs at least one link. The facility's offset along the link isn't counted in.
Point Parking::position() const {
  const Intersection& start = *_links.front()->upstream_intersection;
  return {start.x, start.y};
}
