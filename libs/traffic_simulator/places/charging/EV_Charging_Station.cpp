// A station's equipment, and what it tells those who think of coming.
#include "traffic_simulator/places/charging/EV_Charging_Station.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "core/Clock.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/places/Electricity.h"

using namespace velmora;

namespace {

// Large but finite, so it still sorts behind any real time when the earliest release is picked.
constexpr float never = std::numeric_limits<float>::max();

// For how many seconds the visit would hold a plug of `power` watts.
float charge_time(const Charging_and_Servicing_Info& visit, float power, float now) {
  // Watt-hours over watts give hours: 10,000 Wh at 50,000 W are 0.2 hours, or 720 seconds. A
  // vehicle outside the fleet leaves at `time_leave` even if it lacks energy. The final clamp
  // covers a battery above its target and a leave time that has passed.
  const float missing = visit.battery->target_energy() - visit.battery->energy;
  float seconds = power > 0 ? missing / power * 3600 : never;
  if (!visit.is_fleet_vehicle()) seconds = std::min(seconds, visit.time_leave - now);
  return std::max(seconds, 0.0f);
}

}  // namespace

EV_Charging_Station::EV_Charging_Station_Implementation(std::span<const Plug_Type> plug_types)
    : plug_types_(plug_types), plugs_(plug_types.size()) {}

void EV_Charging_Station::set_plugs(std::size_t type, std::int32_t count) {
  // `available` is set back to the full count, which would forget plugs in use; hence no visits
  // may exist yet.
  plugs_[type] = {.count = count, .available = count, .power = plug_types_[type].power};
}

std::int32_t EV_Charging_Station::_get_number_of_vehicles_at_charger() const {
  const ScopedLock lock(queue_lock);
  // The queue also holds those in bays, so the occupied bays are subtracted: 7 in the queue with 1
  // of 3 bays free makes 5. Whoever still waits for a bay is counted.
  return static_cast<std::int32_t>(charging_queue.size()) - (num_service_bays - num_available_service_bays);
}

// Plays the queue forward. Each visit appends the moment at which it lets go of its plug, and each
// waiting one first uses up an earlier release, so past `next` one release per plug is left. With
// one plug, a vehicle on it for 600 more seconds and a waiting one that needs 900, the releases
// are 600 and 1500, and the answer is 1500.
float EV_Charging_Station::_get_wait_time(std::int32_t extra_plugs) const {
  struct Release {
    float after;  // seconds from now
    float power;
  };
  const float now = velmora::now();
  std::vector<Release> releases;
  if (fast_plug < plug_types_.size()) releases.assign(extra_plugs, {0, plug_types_[fast_plug].power});

  const ScopedLock lock(queue_lock);
  auto visits = charging_queue | std::views::filter([](const Visit& visit) { return !visit.needs_bay(); });
  std::ptrdiff_t places = std::ssize(releases);
  for (const Plugs& plugs : plugs_) places += plugs.count;
  if (std::ranges::distance(visits) < places) return 0;
  if (places == 0) return never;

  // Those at a plug stand before those who wait, who take the plugs in turn.
  std::size_t next = 0;
  for (const Visit& visit : visits) {
    const Release plug = visit.is_waiting() ? releases[next++] : Release{0, plugs_[*visit.charger_type].power};
    releases.push_back({plug.after + charge_time(visit, plug.power, now), plug.power});
  }
  return std::ranges::min(releases | std::views::drop(next), {}, &Release::after).after;
}

std::int32_t EV_Charging_Station::plug_count() const {
  const ScopedLock lock(queue_lock);
  std::int32_t count = 0;
  for (const Plugs& plugs : plugs_) count += plugs.count;
  return count;
}

bool EV_Charging_Station::has_fast_charging() const {
  const ScopedLock lock(queue_lock);
  return std::ranges::any_of(plugs_,
                             [](const Plugs& plugs) { return plugs.count > 0 && Plug_Type{plugs.power}.is_fast(); });
}

std::optional<float> EV_Charging_Station::best_plug_power() const {
  const ScopedLock lock(queue_lock);
  for (const Plugs& plugs : plugs_ | std::views::reverse)
    if (plugs.count > 0) return plugs.power;
  return std::nullopt;
}

float EV_Charging_Station::fast_miles_per_minute() const {
  const ScopedLock lock(queue_lock);
  if (fast_plug >= plugs_.size()) return 0;
  // At 150,000 W and 300 Wh per mile this is 150,000 / 18,000, or about 8.3 miles a minute.
  return static_cast<float>(plugs_[fast_plug].power / (the_scenario().EV_default_Wh_per_mile.value() * 60.0));
}

// Takes no lock, so the billing in a charging step can call it while `queue_lock` is held.
float EV_Charging_Station::unit_price_at(float time) const { return hourly_unit_price[pricing_hour(time)]; }
