/*
 * Prices a stay greedily: each round takes the unused rule whose stretch costs least in total,
 * adds that cost and moves on to the time at which the stretch ends. Once a rule has been applied
 * it is out for the rest of the stay.
 */
#include "traffic_simulator/places/Parking_Rule.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <optional>
#include <vector>

namespace velmora {
namespace {

struct Stretch {
  std::size_t rule;
  float hours;
  float cost;
};

// Started minutes, hours and days count in full: at a price of 3, a stay of 1.5 hours costs 6 by
// the hour and 3 by the day. Monthly and yearly prices give one day's share however long the
// stretch is.
float charge(Parking_Rule::Type type, float price, float hours) {
  switch (type) {
    case Parking_Rule::minute:
      return price * std::ceil(hours * 60.0f);
    case Parking_Rule::hour:
      return price * std::ceil(hours);
    case Parking_Rule::day:
      return price * std::ceil(hours / 24.0f);
    case Parking_Rule::month:
      return price / 30.0f;
    case Parking_Rule::year:
      return price / 365.0f;
    default:
      return price;
  }
}

// `used` tells which rules are used up; it is empty as long as none is.
std::optional<Stretch> cheapest_stretch(std::span<const Parking_Rule> rules, const std::vector<bool>& used, float time,
                                        float hours_left) {
  std::optional<Stretch> cheapest;
  for (std::size_t i = 0; i < rules.size(); ++i) {
    const Parking_Rule& rule = rules[i];
    const float hours = std::min(hours_left, rule.max_duration);
    if ((!used.empty() && used[i]) || hours < rule.min_duration) continue;
    // Only the moment at which the stretch begins selects the window; its price then holds for the
    // whole stretch, even past the window's end.
    const auto window = std::ranges::find_if(rule.prices, [&](auto& w) { return w.start <= time && time < w.end; });
    if (window == rule.prices.end()) continue;
    // A window without a price gives a cost that is no number, and is never the cheapest.
    const float cost = std::max(charge(rule.rule_type, window->price, hours), rule.min_cost);
    // The strict comparison keeps the earlier rule on a tie.
    if (cost < (cheapest ? cheapest->cost : unavailable_cost)) cheapest = Stretch{i, hours, cost};
  }
  return cheapest;
}

}  // namespace

// Take 5 hours, a flat 3 for up to 2 hours and an hourly 2 for up to 24. The first round compares
// 3 with 10 and picks the flat rule; the second starts 7200 s later and charges 3 hours, 6, for a
// total of 9. Each round uses up a rule, so the loop ends.
float cost_of_stay(std::span<const Parking_Rule> rules, float start_time, float hours) {
  if (!(hours > 0)) return 0;
  std::vector<bool> used;
  float total = 0;
  for (float left = hours;;) {
    const std::optional<Stretch> stretch = cheapest_stretch(rules, used, start_time + (hours - left) * 3600.0f, left);
    if (!stretch || stretch->hours <= 0) return unavailable_cost;
    total += stretch->cost;
    left -= stretch->hours;
    if (!(left > 0)) return total;
    used.resize(rules.size());
    used[stretch->rule] = true;
  }
}

}  // namespace velmora
