/*
 * Rates each zone by the jobs within reach and by how long trips from and to it take. `Probes`
 * picks the skim tables for a few hours of the day and joins their values into a `Trip` for a pair
 * of zones. `_Update_Zone_Accessibilities` passes each trip to sums that weight it by the people
 * and jobs at its other end and by a decay with time, so near zones count more. The outbound,
 * walking and cycling results are stored once an origin is done, the inbound ones after the last
 * origin.
 */
#include "traffic_simulator/skims/Zone_Accessibility.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <vector>

#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

// Times are minutes here, until they are stored.
namespace velmora {
namespace {

using namespace Zone_Components::Implementations;
using enum Vehicle_Type_Keys;

// Ten minutes leave a trip exp(-1.5), or 0.22, of its weight.
constexpr float impedance = 0.15f;  // a minute
constexpr float longest_usable_trip = 1440;
constexpr float longest_active_average = 7200;
constexpr double detour_factor = 1.414;
constexpr float least_trip_count = 2;  // an average of a service needs more

// By `Day_Period`: the hour whose skims stand for it, and the two hours at which the time by car is taken.
constexpr struct {
  // The first row serves as the morning: the distance, the access to jobs by car and the test
  // whether a drive counts are taken from it.
  float cell, first, second;
} probe_hours[day_period_count] = {{8, 7.5, 6}, {12, 14, 12}, {17, 17.5, 19}, {1, 20, 1}};

// `Probes::trip` unpacks the rides by position as transit, rail, pnr and pnrail, so this order has
// to match.
constexpr struct {
  Vehicle_Type_Keys mode;
  Service_Averages Period_Averages::*averages;
} services[] = {{BUS, &Period_Averages::transit},
                {RAIL, &Period_Averages::rail},
                {PARK_AND_RIDE, &Period_Averages::pnr},
                {PARK_AND_RAIL, &Period_Averages::pnrail}};

constexpr struct {
  std::int32_t Zone::*jobs;
  float Zone::*by_car;
  float Zone::*by_transit;
} sectors[] = {
#define SECTOR(name)                                                    \
  {                                                                     \
    &Zone::_employment_##name, &Zone::_accessibility_employment_##name, \
        &Zone::_transit_accessibility_employment_##name                 \
  }
    SECTOR(government), SECTOR(industrial), SECTOR(manufacturing), SECTOR(other),
    SECTOR(retail),     SECTOR(services)
#undef SECTOR
};

template <class Value>
using By_Period = std::array<Value, day_period_count>;
template <class Value>
using By_Service = std::array<Value, std::size(services)>;

float decay_after(float minutes) { return std::exp(-impedance * minutes); }
bool is_usable(float minutes) { return minutes > 0 && minutes < longest_usable_trip; }

// The time whose decay is the weighted mean of the decays.
float average_minutes(float decays, float weights) {
  // Two trips of equal weight that take 10 and 30 minutes have decays of 0.223 and 0.011. Their
  // mean of 0.117 belongs to 14.3 minutes, well below the plain mean of 20, because short trips
  // count more.
  return static_cast<float>(std::log(decays / weights) * (-1.0 / impedance));
}

float weight_of(const Zone& zone) {
  // The sum is taken in 64 bits, where two 32-bit counts can't overflow.
  return static_cast<float>(std::int64_t{zone._employment_total} + zone._pop_persons);
}

// One service between two zones in one period. Without a record its times are far beyond any use.
struct Ride {
  Ride() = default;
  explicit Ride(const Transit_LOS* record) {
    if (!record) return;
    values = {record->ivttime / 60.0f,
              record->walk_acc_egr_time / 60.0f,
              record->auto_acc_egr_time / 60.0f,
              record->wait_time / 60.0f,
              record->fare,
              record->transfers};
    // Only the time on board sets the weight; walking, driving and waiting are averaged with it
    // but don't change it.
    decay = decay_after(values.ivtt);
  }

  float minutes_without_car() const { return values.walk_ovtt + values.ivtt + values.wait; }
  // Only a trip that is mostly a ride counts as one by transit.
  float minutes_with_car() const {
    const auto& [ivtt, walk, drive, wait, fare, transfers] = values;
    // A ride of 20 minutes with 8 of driving, 2 of walking and 5 of waiting makes 35. With a ride
    // of 15, which isn't longer than the rest together, there is no trip.
    return ivtt > drive + walk + wait ? drive + ivtt + walk + wait : unavailable;
  }

  Service_Averages values = {unavailable / 60.0f, 0, 0, 0, 0, 0};
  float decay = 0;
};

// What the skims say about the trip from one zone to another.
struct Trip {
  struct In_Period {
    float first_decay;
    float second_decay;
    float cost;
    By_Service<Ride> rides;
  };

  float morning_decay() const { return periods.front().first_decay; }

  By_Period<In_Period> periods;
  float morning_minutes;  // by car
  float metres;
  float best_transit_minutes = unavailable;
};

// The tables at the probe hours.
class Probes {
 public:
  // The twelve tables are found once here, so `trip` doesn't search by time for each pair. The
  // pointers are good only while the skimmer keeps these tables.
  explicit Probes(const Network_Skimmer& skimmer) {
    const auto at = [&](float hour) {
      return &skimmer._GetSkimTableForTime(first_time_at(the_scenario(), hour * 3600));
    };
    for (std::size_t period = 0; const auto& [cell, first, second] : probe_hours)
      tables_[period++] = {at(cell), at(first), at(second)};
  }

  Trip trip(std::int32_t origin, std::int32_t destination) const {
    const auto minutes_in = [&](const Skim_Table* table) {
      return table->by_car(origin, destination)._auto_ttime / 60.0f;
    };
    Trip trip;
    trip.morning_minutes = minutes_in(tables_.front().first);
    trip.metres = miles_to_meters(tables_.front().cell->by_car(origin, destination)._auto_distance);
    for (std::size_t period = 0; const auto& [cell, first, second] : tables_) {
      Trip::In_Period& values = trip.periods[period++];
      values.first_decay = decay_after(minutes_in(first));
      values.second_decay = decay_after(minutes_in(second));
      values.cost = cell->by_car(origin, destination)._auto_cost;
      for (std::size_t i = 0; i < std::size(services); ++i)
        values.rides[i] = Ride(cell->by_transit(origin, destination, services[i].mode));

      const auto& [transit, rail, pnr, pnrail] = values.rides;
      const Ride hailed(cell->by_transit(origin, destination, TNC_AND_RIDE));
      // The minimum is carried through the loop, so it is the shortest time in any of the periods,
      // and a service that is fast only at noon still counts.
      trip.best_transit_minutes = std::min({trip.best_transit_minutes, transit.minutes_without_car(),
                                            hailed.minutes_without_car(), pnr.minutes_with_car()});
    }
    return trip;
  }

 private:
  struct Tables {
    const Skim_Table *cell, *first, *second;
  };

  By_Period<Tables> tables_;
};

class Service_Sums {
 public:
  void add(const Ride& ride, float weight) {
    if (!is_usable(ride.values.ivtt)) return;
    const float share = ride.decay * weight;
    ++count_;
    weights_ += weight;
    decays_ += share;
    walk_ += share * ride.values.walk_ovtt;
    drive_ += share * ride.values.auto_ovtt;
    wait_ += share * ride.values.wait;
    fare_ += share * ride.values.fare;
    transfers_ += share * ride.values.transfers;
  }

  float count() const { return count_; }
  // The ride time comes back from its mean decay; the others are means weighted by decay. Times
  // are turned into seconds, while fare and transfers keep their units.
  Service_Averages averages() const {
    return {60 * average_minutes(decays_, weights_),
            60 * walk_ / decays_,
            60 * drive_ / decays_,
            60 * wait_ / decays_,
            fare_ / decays_,
            transfers_ / decays_};
  }

 private:
  float count_ = 0, weights_ = 0, decays_ = 0;
  float walk_ = 0, drive_ = 0, wait_ = 0, fare_ = 0, transfers_ = 0;
};

// Over the trips that leave a zone, or over those that end in it.
class Direction_Sums {
 public:
  // `weight` is that of the zone at the trip's other end.
  void add(const Trip& trip, float weight) {
    for (std::size_t period = 0; period < day_period_count; ++period)
      for (std::size_t i = 0; i < std::size(services); ++i)
        periods_[period].rides[i].add(trip.periods[period].rides[i], weight);
    // The morning decides for the whole day: a drive that isn't usable then adds nothing to the
    // other periods. Services are added all the same.
    if (is_usable(trip.morning_minutes)) add_drive(trip, weight);
  }

  // A service needs more than `least_count` trips.
  void store(Zone& zone, Direction direction, float least_count) const {
    for (std::size_t index = 0; index < day_period_count; ++index) {
      const In_Period& sums = periods_[index];
      const auto period = static_cast<Day_Period>(index);
      // Starts from what the zone already has, so a service with too few trips keeps its former
      // averages.
      Period_Averages averages = zone.averages(period, direction);
      average_drives(sums, averages);
      for (std::size_t i = 0; i < std::size(services); ++i)
        if (sums.rides[i].count() > least_count) averages.*services[i].averages = sums.rides[i].averages();
      zone.set_averages(period, direction, averages);
    }
    (direction == Direction::outbound ? zone._avg_distance : zone._avg_distance_inbound) =
        metres_ / periods_.front().first_decays;
  }

 private:
  struct In_Period {
    float first_decays = 0;
    float second_decays = 0;
    float cost = 0;
    By_Service<Service_Sums> rides;
  };

  void add_drive(const Trip& trip, float weight) {
    weights_ += weight;
    // The same weight goes into the first period's `first_decays`, by which `store` divides the
    // metres.
    metres_ += trip.morning_decay() * weight * trip.metres;
    for (std::size_t period = 0; const Trip::In_Period& values : trip.periods) {
      In_Period& sums = periods_[period++];
      sums.first_decays += values.first_decay * weight;
      sums.second_decays += values.second_decay * weight;
      sums.cost += values.first_decay * weight * values.cost;
    }
  }

  void average_drives(const In_Period& sums, Period_Averages& averages) const {
    const double first = average_minutes(sums.first_decays, weights_);
    const double second = average_minutes(sums.second_decays, weights_);
    averages.ttime_auto = static_cast<float>((first + second) / 2) * 60;
    // Half the gap between the two averages, as a share of their mean: 20 and 30 minutes give
    // 1,500 s and a variation of 0.2.
    averages.ttime_var_auto = static_cast<float>(std::abs(first - second) / 2 / (averages.ttime_auto / 60.0));
    averages.cost_auto = sums.cost / sums.first_decays;
  }

  By_Period<In_Period> periods_;
  float weights_ = 0;
  float metres_ = 0;
};

// Over the trips on foot, or by bicycle, to the zones in range.
class Active_Sums {
 public:
  explicit Active_Sums(Active_Range range) : range_(range) {}

  void add(const Trip& trip, float weight) {
    // The range is compared with the road's length without its detours: 2,121 m by road count as
    // 1,500.
    if (!(range_.metres > static_cast<float>(trip.metres / detour_factor))) return;
    weights_ += weight;
    // The speed is multiplied by the same factor, so the time also fits the shorter distance:
    // 2,121 m at 1.5 m/s take 1,000 s.
    decays_ += decay_after(trip.metres / static_cast<float>(range_.metres_per_second * detour_factor) / 60) * weight;
  }

  void store(float& seconds) const {
    // Without a weighted zone in range the old value stays. Decays so small that they add up to 0
    // give an infinite average, which the limit brings down to 7,200 minutes.
    if (weights_ > 0) seconds = 60 * std::min(average_minutes(decays_, weights_), longest_active_average);
  }

 private:
  Active_Range range_;
  float weights_ = 0;
  float decays_ = 0;
};

// `share` is what one destination counts for.
void add_jobs(Zone& origin, const Zone& destination, const Trip& trip, float share) {
  const float transit_decay = decay_after(trip.best_transit_minutes);
  for (const auto& [jobs, by_car, by_transit] : sectors) {
    const float counted = static_cast<float>(destination.*jobs) * share;
    origin.*by_car += trip.morning_decay() * counted;
    origin.*by_transit += transit_decay * counted;
  }
}

}  // namespace

// A trip is looked up once, for the outbound sums of its origin and the inbound ones of its destination.
void _Update_Zone_Accessibilities(const Network_Skimmer& skimmer, std::span<Zone* const> zones, Active_Range walking,
                                  Active_Range cycling) {
  const Scenario& scenario = the_scenario();
  const auto zone_count = static_cast<float>(zones.size());
  const bool has_others = zones.size() > 1;  // where there is one zone, all trips stay in it
  // Makes the sums of jobs a mean over the other zones: with 5 zones, each of them counts for a
  // quarter.
  const auto share = static_cast<float>(has_others ? 1.0 / (zone_count - 1) : 1.0);
  // With 1,000 zones and a threshold of 0.25, a service needs more than 250 trips; in a small
  // network the floor of 2 holds.
  const float least_count = std::max(least_trip_count, std::trunc(zone_count * scenario.threshold_share_accessibility));
  const Probes probes(skimmer);

  // Indexed by `_internal_id`, which therefore has to be below the number of `zones`.
  std::vector<Direction_Sums> inbound(zones.size());
  for (Zone* origin : zones) {
    Direction_Sums outbound;
    Active_Sums on_foot(walking), by_bicycle(cycling);
    // `add_jobs` only adds, so the results of an earlier update have to go first.
    for (const auto& sector : sectors) origin->*sector.by_car = origin->*sector.by_transit = 0;
    for (const Zone* destination : zones) {
      if (destination == origin && has_others) continue;
      const Trip trip = probes.trip(origin->_internal_id, destination->_internal_id);
      add_jobs(*origin, *destination, trip, share);
      on_foot.add(trip, weight_of(*destination));
      by_bicycle.add(trip, weight_of(*destination));
      outbound.add(trip, weight_of(*destination));
      // Seen from the destination, the other end is the origin, so that zone's weight counts.
      // These sums are complete only after the outer loop.
      inbound[destination->_internal_id].add(trip, weight_of(*origin));
    }
    on_foot.store(origin->_avg_walk_ttime);
    by_bicycle.store(origin->_avg_bike_ttime);
    outbound.store(*origin, Direction::outbound, least_count);
  }
  for (Zone* zone : zones) inbound[zone->_internal_id].store(*zone, Direction::inbound, least_count);

  if (the_run_files().result_db) _Write_Accessibility_to_DB(zones);
}

}  // namespace velmora
