// What a stay at a parking facility costs.
#pragma once

#include <cstdint>
#include <limits>
#include <span>

namespace velmora {

// The cost of a stay that the facility doesn't offer.
inline constexpr float unavailable_cost = std::numeric_limits<float>::max();

// The price for those who enter from `start` until before `end`, in seconds.
struct Price_Window {
  float start;
  float end;
  float price;
};

// One way to pay for a stay, or for a stretch of it.
struct Parking_Rule {
  // What the price is for. A month's or a year's price is spread over its days.
  enum Type : std::int32_t { flat, entry, minute, hour, day, month, year };

  std::int32_t id;
  Type rule_type;
  std::int32_t rule_priority;
  float min_cost;
  float min_duration;  // hours
  float max_duration;
  std::span<const Price_Window> prices;  // the first window that holds a time gives its price
};

// Covers `hours` from `start_time` (seconds) stretch by stretch, each with the cheapest of the rules not yet used; of
// equally cheap ones the first. `unavailable_cost` when that leaves hours that no rule covers.
float cost_of_stay(std::span<const Parking_Rule> rules, float start_time, float hours);

}  // namespace velmora
