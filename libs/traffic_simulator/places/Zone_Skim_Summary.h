// What the skims say about a zone as a whole.
#pragma once

#include <cstddef>
#include <limits>

// `X(name, value until there is one)` for every value of the summary. The names are those of the columns of the table
// "ZoneAccessibility", such as avg_ampeak_transit_ivtt or avg_cost_auto_night_inbound.
// clang-format off
#define QUENDAR_SERVICE_AVERAGES(X, prefix, suffix) \
  X(prefix##_ivtt##suffix, no_time)                 \
  X(prefix##_walk_ovtt##suffix, no_time)            \
  X(prefix##_auto_ovtt##suffix, no_time)            \
  X(prefix##_wait##suffix, no_time)                 \
  X(prefix##_fare##suffix, no_amount)               \
  X(prefix##_transfers##suffix, no_amount)

#define QUENDAR_PERIOD_AVERAGES(X, period, suffix)            \
  QUENDAR_SERVICE_AVERAGES(X, avg_##period##_transit, suffix) \
  QUENDAR_SERVICE_AVERAGES(X, avg_##period##_rail, suffix)    \
  QUENDAR_SERVICE_AVERAGES(X, avg_##period##_pnr, suffix)     \
  QUENDAR_SERVICE_AVERAGES(X, avg_##period##_pnrail, suffix)  \
  X(avg_ttime_auto_##period##suffix, no_time)                 \
  X(avg_cost_auto_##period##suffix, no_amount)                \
  X(avg_ttime_var_auto_##period##suffix, 0)

#define QUENDAR_DIRECTION_AVERAGES(X, suffix) \
  QUENDAR_PERIOD_AVERAGES(X, ampeak, suffix)  \
  QUENDAR_PERIOD_AVERAGES(X, offpeak, suffix) \
  QUENDAR_PERIOD_AVERAGES(X, pmpeak, suffix)  \
  QUENDAR_PERIOD_AVERAGES(X, night, suffix)   \
  X(avg_distance##suffix, 0)

#define QUENDAR_REACHABLE_EMPLOYMENT(X, prefix) \
  X(prefix##_retail, 0)                         \
  X(prefix##_government, 0)                     \
  X(prefix##_manufacturing, 0)                  \
  X(prefix##_services, 0)                       \
  X(prefix##_industrial, 0)                     \
  X(prefix##_other, 0)

#define QUENDAR_ZONE_SKIM_SUMMARY(X)                        \
  X(avg_walk_ttime, no_time)                                \
  X(avg_bike_ttime, no_time)                                \
  QUENDAR_DIRECTION_AVERAGES(X, )                           \
  QUENDAR_DIRECTION_AVERAGES(X, _inbound)                   \
  QUENDAR_REACHABLE_EMPLOYMENT(X, accessibility_employment) \
  QUENDAR_REACHABLE_EMPLOYMENT(X, transit_accessibility_employment)
// clang-format on

namespace velmora {

enum class Day_Period { ampeak, offpeak, pmpeak, night };
inline constexpr std::size_t day_period_count = 4;

enum class Direction { outbound, inbound };

// The average trip by one transit service. Times are seconds.
struct Service_Averages {
  float ivtt;
  float walk_ovtt;
  float auto_ovtt;
  float wait;
  float fare;
  float transfers;
};

// The average trips of one period and direction.
struct Period_Averages {
  Service_Averages transit;  // BUS
  Service_Averages rail;     // RAIL
  Service_Averages pnr;      // PARK_AND_RIDE
  Service_Averages pnrail;   // PARK_AND_RAIL
  float ttime_auto;          // seconds
  float cost_auto;
  float ttime_var_auto;  // how far two times of the period lie from their mean, as a share of it
};

// Averages over the trips to or from all other zones, in which near and large zones count most, and the jobs within
// reach. Where there is only one zone, these are the trips within it. Times are seconds, distances metres. A zone that
// no car can leave has NaN as its averages by car.
// In a running world they change only at iteration 0, at the end of a skim update.
struct Zone_Skim_Summary {
  static constexpr float no_time = std::numeric_limits<float>::infinity();
  static constexpr float no_amount = std::numeric_limits<float>::max();

  // The members of one period, for those who pick it at run time.
  Period_Averages averages(Day_Period period, Direction direction = Direction::outbound) const;
  void set_averages(Day_Period period, Direction direction, const Period_Averages& averages);

  // A member for each name, with an underscore before it: `_avg_ampeak_transit_ivtt`.
#define QUENDAR_DECLARE(name, initial) float _##name = initial;
  QUENDAR_ZONE_SKIM_SUMMARY(QUENDAR_DECLARE)
#undef QUENDAR_DECLARE
};

}  // namespace velmora
