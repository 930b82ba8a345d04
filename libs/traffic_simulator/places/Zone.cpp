/*
 * Sorts a zone's locations by use, derives the chances of its schools, and gathers speeds and
 * ride-hailing figures while the simulation runs. Locations have to be added before the school
 * weights are updated, because the chances line up by position with the school lists. Link speeds
 * pile up in two sums, which the zone's own recurring event turns into an average and clears; the
 * same event appends the surge factor to its history.
 */
#include "traffic_simulator/places/Zone.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <numeric>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"

using namespace velmora;

namespace {

constexpr Seconds first_event(120);
constexpr Seconds speed_averaging_period(3600);

struct Ride_Hailing_Times {
  float wait;
  float detour;
};

// By area type, from 1 (the city centre) to 5; the last row serves all other types.
constexpr Ride_Hailing_Times ride_hailing_times[] = {{120, 60},  {240, 120}, {480, 180},
                                                     {720, 240}, {900, 300}, {1200, 360}};

std::size_t index_of(Zone::SCHOOL_TYPE type) {
  const auto index = static_cast<std::size_t>(type);
  // A negative type becomes a huge number in the cast, so this one comparison catches it too.
  if (index >= Person_Components::Types::school_type_count)
    THROW_FATAL_ERROR("Unknown school type - should be impossible with switch on enum class");
  return index;
}

// Weights are looked up by the location's `_internal_id`, not by its position in `schools`; a list
// too short for an id throws std::out_of_range. Two schools with weights 1 and 3 get 0.25 and
// 0.75.
std::vector<double> chances_of(const std::vector<Activity_Location*>& schools, const std::vector<float>& weights) {
  std::vector<double> chances;
  for (const Activity_Location* school : schools) {
    const float weight = weights.at(school->_internal_id);
    // A weight that is negative, infinite or NaN counts as 0, since a single NaN would spoil the
    // sum and with it every chance.
    chances.push_back(std::isfinite(weight) && weight > 0 ? weight : 0);
  }
  if (chances.size() < 2) return {};

  const double sum = std::accumulate(chances.begin(), chances.end(), 0.0);
  for (double& chance : chances) chance = sum > 0 ? chance / sum : 1.0 / static_cast<double>(chances.size());
  return chances;
}

// A period of 0 never comes round.
bool is_multiple(double value, double period) { return period > 0 && std::fmod(value, period) == 0; }

}  // namespace

void Zone::set_area_type(std::int32_t area_type) {
  _area_type = area_type;
  // Type 3 reads row 2, thus 480 s and 180 s; types such as 0 or 98 read row 5.
  const auto& [wait, detour] = ride_hailing_times[area_type >= 1 && area_type <= 5 ? area_type - 1 : 5];
  _tnc_wait_time = wait;
  _tnc_detour_time = detour;
}

void Zone::add_location(Activity_Location& location) {
  // Zone and location hold each other's address from here on, so neither may move in memory
  // afterwards.
  location._zone = this;
  _stop_flag = _stop_flag || location._stop_flag;
  _activity_locations.push_back(&location);

  // The roles don't exclude one another: a location is filed in each list whose role it has.
  const auto roles = roles_of(location._land_use);
  if (roles.home) _home_locations.push_back(&location);
  if (roles.work) _work_locations.push_back(&location);
  if (roles.discretionary) _discretionary_locations.push_back(&location);
  if (roles.school) _school_locations[index_of(*roles.school)].push_back(&location);
}

void Zone::Update_School_Weights(const std::vector<float>& weights) {
  for (std::size_t type = 0; type < _school_locations.size(); ++type) {
    _school_location_weights[type] = chances_of(_school_locations[type], weights);
    std::vector<double>& cumulative = _school_location_cumulative_weights[type] = _school_location_weights[type];
    std::partial_sum(cumulative.begin(), cumulative.end(), cumulative.begin());
    // Rounding can leave the total slightly off 1; an exact 1 at the end leaves no gap for a
    // number drawn close to 1.
    if (!cumulative.empty()) cumulative.back() = 1;
  }
}

const std::vector<Activity_Location*>& Zone::_School_Locations(SCHOOL_TYPE type) const {
  return _school_locations[index_of(type)];
}

const std::vector<double>& Zone::_School_Location_Weights(SCHOOL_TYPE type) const {
  return _school_location_weights[index_of(type)];
}

void Zone::add_link_speed(const Link& link, int vehicles, float speed) {
  const float vehicle_miles = meters_to_miles(static_cast<float>(vehicles) * link.length);
  _speed_weight += vehicle_miles;
  _speed_weighted_sum += to_mph(speed) * vehicle_miles;
}

void Zone::_update_zonal_avg_speed() {
  // Without vehicle miles there is nothing to divide by, and the former average stays. Otherwise
  // 10 vehicle miles at 30 mph and 30 at 50 mph give 1800 / 40 = 45 mph.
  if (_speed_weighted_sum != 0 && _speed_weight != 0) {
    _avg_speed = _speed_weighted_sum / _speed_weight;
    if (!std::isfinite(_avg_speed)) THROW_FATAL_ERROR("Speed cannot be nan");
  }
  _speed_weighted_sum = 0;
  _speed_weight = 0;
}

void Zone::_update_TNC_fare(float fare) {
  // The remainder folds later days onto the same 24 entries: 90000 s is hour 25, which adds to
  // entry 1.
  const auto hour = static_cast<std::size_t>(now() / 3600.0f) % _tnc_fare_by_hour.size();
  const ScopedLock guard(_tnc_fare_lock);
  _tnc_fare_by_hour[hour] += fare;
}

void Zone::schedule(float simulation_interval_length) {
  _simulation_interval_length = simulation_interval_length;
  Load_Event(&Default_Zone_Conditional, Revision::raw(Time_To_Timestep(first_event), sub_iteration::first_of_zone));
}

void Zone::Default_Zone_Conditional(Zone* zone, Event_Response& response) {
  // The next call is booked before anything else, and it is this that keeps the event recurring;
  // it uses the interval that `schedule` stored.
  const std::uint32_t next = Future_Step(Seconds(zone->_simulation_interval_length));
  response.next_revision = Revision::raw(next, sub_iteration::zone);

  const Scenario& scenario = the_scenario();
  // Iterations count time steps, so the hour is converted to steps as well. The remainder has to
  // be exactly 0, so the average is renewed only by an event that falls on such a step.
  if (scenario.output_link_moe_for_assignment_interval &&
      is_multiple(World::Instance().iteration(), Time_To_Timestep(speed_averaging_period)))
    zone->_update_zonal_avg_speed();
  if (scenario.use_tnc_system &&
      is_multiple(std::trunc(now()), std::trunc(60.0f * scenario.tnc_surge_change_duration_minutes)))
    zone->_tnc_surge_history.push_back(zone->_tnc_surge_factor);
}

Activity_Location* Zone_Components::Implementations::getNextLocation(std::span<Activity_Location* const> locations,
                                                                     const std::vector<int>* excluded, double u) {
  const std::size_t count = locations.size();
  if (count == 0) return nullptr;
  // Put as a negation so that NaN, which fails both comparisons, is refused as well.
  if (!(u >= 0 && u <= 1)) THROW_FATAL_ERROR("Need standard uniform random to pick location.");

  // A `u` of 1 would give an index past the end, hence the minimum. With 5 locations and `u` = 0.5
  // the search starts at index 2 and tries 2, 3, 4, 0 and 1.
  const std::size_t first = std::min(static_cast<std::size_t>(u * static_cast<double>(count)), count - 1);
  for (std::size_t step = 0; step < count; ++step) {
    Activity_Location* const location = locations[(first + step) % count];
    const std::span roads = location->_origin_links();
    // A location without roads can't be excluded; testing for that first also keeps `front` off an
    // empty span.
    if (!excluded || roads.empty() || std::ranges::find(*excluded, roads.front()->uuid) == excluded->end())
      return location;
  }
  return nullptr;
}
