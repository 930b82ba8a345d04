/*
 * Turns fixed tables into travel modes, shares and codes. For a child's trip, the shares are
 * chosen by purpose, length, age and home, corrected for what is within walking reach, and then
 * matched with a number that the caller has drawn. The e-scooter shares and commute codes are
 * plain lookups with a fallback for modes that aren't listed.
 */
#include "activity_simulator/choice/mode/Fixed_Shares.h"

#include <iterator>
#include <utility>

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;

// The tables fill these by position, so the order of the fields mustn't change.
struct Child_Shares {
  float bus;
  float walk;
  float bike;
  float hov;
};

// Kilometres.
constexpr float short_trip = 0.5;
constexpr float long_school_trip = 1;
constexpr float long_other_trip = 2;

// By length: short, middling and long.
constexpr Child_Shares school_shares[] = {
    {0.008f, 0.708f, 0.01f, 0.262f}, {0.015f, 0.274f, 0.026f, 0.557f}, {0.0384f, 0.0155f, 0.0115f, 0.6086f}};

constexpr Child_Shares short_trip_shares = {0, 1, 0, 0};

// The shares of other trips that aren't short. The first row that fits counts.
constexpr struct {
  bool is_long;
  // This age is included. Rows of equal length class have to ascend by it, because the first that
  // fits counts.
  int oldest;
  Child_Shares urban;
  Child_Shares suburban;
} other_shares[] = {
    {false, 4, {2.6077e-08f, 0.02f, 0.08f, 0.9f}, {2.6077e-08f, 0.02f, 0.08f, 0.9f}},
    {false, 10, {2.98023e-08f, 0.13f, 0.16f, 0.71f}, {2.98023e-08f, 0.13f, 0.16f, 0.71f}},
    {false, 15, {0.076f, 0.14f, 0.264f, 0.52f}, {1.49012e-08f, 0.14f, 0.34f, 0.52f}},
    {true, 4, {0, 0, 0, 1}, {0, 0, 0, 1}},
    {true, 10, {0.07f, 0.1f, 0.01f, 0.82f}, {7.45058e-09f, 0.1f, 0.08f, 0.82f}},
    {true, 15, {0.242f, 0.004f, 0.034f, 0.72f}, {0, 0.004f, 0.276f, 0.72f}},
};

// An adult walks this many times as far as a child.
constexpr float adult_range = 2.5;

Child_Shares listed_shares(const Child_Trip& trip) {
  if (trip.kilometres < short_trip) return short_trip_shares;
  // Written as a negation so that a NaN length counts as long; exactly 2 km doesn't.
  const bool is_long = !(trip.kilometres <= long_other_trip);
  const auto* row = other_shares;
  while (row + 1 != std::end(other_shares) && (row->is_long != is_long || trip.age > row->oldest)) ++row;
  return trip.suburban_home ? row->suburban : row->urban;
}

Child_Shares shares_of(const Child_Trip& trip) {
  // School shares are used as listed, without the corrections for walking below.
  if (trip.to_or_from_school)
    return school_shares[trip.kilometres < short_trip ? 0 : trip.kilometres < long_school_trip ? 1 : 2];

  Child_Shares shares = listed_shares(trip);
  // In metres: an adult's 2000 become 800 for a child.
  const float longest_walk = trip.longest_walk / adult_range;
  // With the stop out of reach, the bus share is dropped and the others are scaled up to a sum of
  // 1. Shares of 0.14, 0.264 and 0.52 are divided by 0.924.
  if (trip.walk_access_distance >= longest_walk) {
    const float sum = shares.hov + shares.walk + shares.bike;
    shares = {0, shares.walk / sum, shares.bike / sum, shares.hov / sum};
  }
  // Too far to walk: the share moves to HOV, which leaves the sum as it was.
  if (trip.kilometres >= longest_walk / 1000) shares.hov += std::exchange(shares.walk, 0);
  return shares;
}

constexpr struct {
  Vehicle_Type_Keys mode;
  float occasional;  // use levels 1 and 2
  float frequent;
} escooter_shares[] = {{SOV, 0.1f, 0.2f},  {HOV, 0.1f, 0.2f},   {WALK, 0.3f, 0.6f},
                       {BUS, 0.25f, 0.4f}, {RAIL, 0.25f, 0.4f}, {BIKE, 0, 0.15f}};

constexpr std::pair<Vehicle_Type_Keys, std::int16_t> commute_codes[] = {
    {SOV, 1},           {BUS, 2},  {PARK_AND_RIDE, 2}, {TNC_AND_RIDE, 2}, {RAIL, 4},
    {PARK_AND_RAIL, 4}, {TAXI, 7}, {BIKE, 9},          {WALK, 10}};
constexpr std::int16_t other_commute = 12;

}  // namespace

// Picks the first mode at which the running sum exceeds `r`. A school trip of 0.7 km has the sums
// 0.557, 0.831, 0.857 and 0.872, so 0.6 gives WALK, and 0.9 gives no mode.
std::optional<Vehicle_Type_Keys> mode_of_child(const Child_Trip& trip, float r) {
  const Child_Shares shares = shares_of(trip);
  float sum = 0;
  for (const auto& [mode, share] :
       {std::pair(HOV, shares.hov), {WALK, shares.walk}, {BIKE, shares.bike}, {BUS, shares.bus}})
    if ((sum += share) > r) return mode;
  return std::nullopt;
}

float escooter_share(Vehicle_Type_Keys mode, int use_level) {
  // Checked first, because any level but the highest would otherwise read the occasional share.
  if (use_level < 1 || use_level > highest_escooter_use_level) return 0;
  for (const auto& row : escooter_shares)
    if (row.mode == mode) return use_level == highest_escooter_use_level ? row.frequent : row.occasional;
  return 0;
}

std::int16_t commute_code(Vehicle_Type_Keys mode) {
  for (const auto& [listed, code] : commute_codes)
    if (listed == mode) return code;
  return other_commute;
}

}  // namespace velmora
