#include "traffic_simulator/places/Parking.h"

#include <algorithm>

#include "core/Logging.h"
#include "core/World.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"

using Parking_Components::Implementations::Parking_Info;
using velmora::Log;

namespace {

constexpr float unaffordable = 1000;
constexpr float overstay_tolerance = 1.2f;

}  // namespace

Parking::Parking_Implementation() {
  const std::int64_t end = velmora::World::Instance().num_iterations();
  const std::int64_t lead = velmora::Time_To_Timestep(velmora::Seconds(3));
  Load_Event(&unpark_at_end, static_cast<int>(std::max<std::int64_t>(end - lead, 0)), 0);
}

bool Parking::has_room() const {
  const velmora::ScopedLock guard(_parking_lock);
  return !is_full();
}

bool Parking::_Reserve_Parking(std::int64_t vehicle, float start_time, float hours) {
  if (!(_get_cost(start_time, hours) < unaffordable)) return false;
  const velmora::ScopedLock guard(_parking_lock);
  if (is_full()) return false;
  _reservations.push_back({vehicle, -1, velmora::Current_Time_t().value(), hours * 3600.0f});
  return true;
}

void Parking::_Park_Vehicle(std::int64_t vehicle) {
  const float now = velmora::Current_Time_t().value();
  Parking_Info stay = {vehicle, now, now, -1};
  const velmora::ScopedLock guard(_parking_lock);
  if (const auto reserved = std::ranges::find(_reservations, vehicle, &Parking_Info::vehicle);
      reserved != _reservations.end()) {
    stay = *reserved;
    stay.time_in = now;
    _reservations.erase(reserved);
  }
  _parked_vehicles.push_back(stay);
}

std::optional<float> Parking::_Unpark_Vehicle(std::int64_t vehicle) {
  const velmora::ScopedLock guard(_parking_lock);
  const auto stay = std::ranges::find(_parked_vehicles, vehicle, &Parking_Info::vehicle);
  if (stay == _parked_vehicles.end()) {
    Log::errorStream() << "Vehicle id=" << vehicle << " not found at the parking lot=" << _uuid;
    return std::nullopt;
  }

  const float hour_in = stay->time_in / 3600.0f;
  const float hour_out = velmora::Current_Time_t().value() / 3600.0f;
  const float hours = hour_out - hour_in;
  if (stay->anticipated_duration > -1 && stay->anticipated_duration * overstay_tolerance / 3600.0f < hours) {
    Log::debugStream() << "Vehicle " << vehicle << " overstaying parking reservation";
    Log::debugStream() << "\tenter time: " << hour_in << " hr";
    Log::debugStream() << "\texit time: " << hour_out << " hr";
    Log::debugStream() << "\tanticipated duration: " << stay->anticipated_duration << " s";
    Log::debugStream() << "\tactual duration: " << hours << " hr";
  }
  _parked_vehicles.erase(stay);
  return _get_cost(hour_in * 3600.0f, hours);
}

void Parking::unpark_at_end(Parking* parking, velmora::Event_Response& response) {
  const velmora::ScopedLock guard(parking->_parking_lock);
  parking->_parked_vehicles.clear();
  if (!parking->_reservations.empty())
    Log::warnStream() << "Parking ID: " << parking->_uuid
                      << " Num of reserved but unused spots: " << parking->_reservations.size();
  response.next_revision = velmora::__revision_omega;
}

Network_Components::Implementations::Point Parking::position() const {
  const Intersection& start = *_links.front()->upstream_intersection;
  return {start.x, start.y};
}
