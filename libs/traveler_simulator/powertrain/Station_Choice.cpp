/*
 * Picks a charging station for one electric vehicle by listing the nearest few, giving each a cost
 * and taking the lowest. Both public searches first take the generator's lock, then have it build
 * a station if a needed kind is lacking, and only then list candidates. The winner goes back to
 * the generator, which may replace it with a new station. Household vehicles and others that
 * choose on the way weigh minutes by the configured strategy, while `for_fleet` has a cost of its
 * own. Travel times come from the zone skims at the current time.
 */
#include "traveler_simulator/powertrain/Station_Choice.h"

#include <array>
#include <limits>
#include <mutex>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Electricity.h"
#include "traffic_simulator/places/charging/Charging_Network.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"
#include "traffic_simulator/skims/Network_Skimmer.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

// Per place, so a search around both origin and destination compares up to ten stations.
constexpr std::size_t stations_near_a_place = 5;
constexpr float no_choice = std::numeric_limits<float>::max();

// What counts besides the drive to the station, for each value of "EV_station_selection_strategy".
struct Strategy {
  bool detour = false;  // the drive on from it, less the direct one
  bool wait = false;
  bool price = false;
};
// The position in this table is the setting's value: 0 counts the drive alone, 3 adds detour and
// wait, 5 counts everything. Reordering the rows changes what existing scenarios mean.
constexpr std::array<Strategy, 6> strategies = {{
    {},
    {.wait = true},
    {.detour = true},
    {.detour = true, .wait = true},
    {.detour = true, .price = true},
    {.detour = true, .wait = true, .price = true},
}};

Strategy strategy_of(Vehicle_Use use) {
  // Freight returns before the setting is read, so an invalid number goes unnoticed for it.
  if (use == Vehicle_Use::freight) return {};
  const int number = the_scenario().EV_station_selection_strategy;
  if (number < 0 || number >= std::ssize(strategies))
    THROW_FATAL_ERROR(
        "Station selection strategy is not selected properly! \"EV_station_selection_strategy\" goes from 0 to "
        << std::ssize(strategies) - 1 << ", but is " << number << '.');
  return strategies[number];
}

// Whether fleets may also use the stations of the public, or the others those of fleets.
bool has_access_to_all(Vehicle_Use use) {
  const Scenario& scenario = the_scenario();
  return use == Vehicle_Use::fleet ? scenario.Public_Charger_Access_For_Fleets
                                   : scenario.Private_Charger_Access_For_PVs;
}

// Access to all stations comes first, so freight with that access searches the full index rather
// than its own.
Station_Index index_for(Vehicle_Use use) {
  if (has_access_to_all(use)) return Station_Index::all;
  if (use == Vehicle_Use::fleet) return Station_Index::private_fleet;
  return use == Vehicle_Use::freight ? Station_Index::freight : Station_Index::open_to_public;
}

Auto_LOS drive(const Zone* origin, const Zone* destination) {
  return the_network()._skimming_faculty->_Get_LOS(origin, destination, now());
}

float minutes_between(const Zone* origin, const Zone* destination) {
  return drive(origin, destination)._auto_ttime / 60;
}

Station_Generator* generator() { return the_network()._charging->_evcs_generator.get(); }

// Where the generator may build stations, vehicles choose one after the other; else any number do at once.
std::unique_lock<std::mutex> turn_at_the_generator() {
  // Without a generator the lock is empty and holds nothing. Callers keep it until they return,
  // since stations may be built both before the listing and after the choice. The mutex is not
  // recursive, so the cost methods that the generator calls back must not take it.
  return generator() ? std::unique_lock(generator()->generator_lock) : std::unique_lock<std::mutex>();
}

// The first of the cheapest; null if none costs less than `no_choice`.
EV_Charging_Station* cheapest(const std::vector<EV_Charging_Station*>& stations, const auto& cost_of) {
  EV_Charging_Station* best = nullptr;
  float lowest = no_choice;
  for (EV_Charging_Station* station : stations) {
    const float cost = cost_of(*station);
    // Written as a negation so that a cost that is not a number is passed over too, as are
    // `no_choice` and infinity. Equal costs keep the earlier station.
    if (!(cost < lowest)) continue;
    lowest = cost;
    best = station;
  }
  return best;
}

}  // namespace

Station_Choice::Station_Choice(const Vehicle& vehicle, Activity_Location& origin)
    : vehicle_(vehicle), battery_(vehicle.powertrain->battery), origin_(origin) {}

// Asks as a household, because freight would skip the range check.
void Station_Choice::check_strategy() { strategy_of(Vehicle_Use::household); }

EV_Charging_Station& Station_Choice::on_the_way_to(const Activity_Location& destination) const {
  const std::unique_lock turn = turn_at_the_generator();
  _check_for_no_evcs();
  std::vector<EV_Charging_Station*> candidates;
  _get_container_of_nearby_evcs(origin_, candidates);
  // Freight takes the first station listed near its origin, without weighing costs or reach.
  if (vehicle_.use == Vehicle_Use::freight) return or_generated(*candidates.front());
  // Appended behind those near the origin, so `front()` below still is a station near the origin.
  // One near both places is listed twice, and an equal cost leaves the first in place.
  _get_container_of_nearby_evcs(destination, candidates);

  EV_Charging_Station* const best = cheapest(candidates, [&](const EV_Charging_Station& station) {
    // A station that would be reached with less than the reserve gets `no_choice`, which
    // `cheapest` never picks.
    return energy_at(station) < battery_.reserve_energy() ? no_choice : _get_evcs_cost(station, destination, 0);
  });
  return or_generated(best ? *best : *candidates.front());
}

EV_Charging_Station& Station_Choice::for_fleet() const {
  const std::unique_lock turn = turn_at_the_generator();
  _check_for_no_evcs();
  std::vector<EV_Charging_Station*> candidates;
  _get_container_of_nearby_evcs(origin_, candidates);

  EV_Charging_Station* const best =
      cheapest(candidates, [&](const EV_Charging_Station& station) { return _get_fleet_veh_cost_to_evcs(station, 0); });
  // Null when no cost was below `no_choice`, for instance when none of the stations charges a
  // fleet vehicle fast.
  if (best) return or_generated(*best);
  Log::warn("Costs for nearest EVCS seems absurd. Suggesting nearest EVCS by distance");
  Log::error("Please check if there are DCFC plugs in the Supply for fleet charging");
  return or_generated(*candidates.front());
}

float Station_Choice::_get_evcs_cost(const EV_Charging_Station& station, const Activity_Location& destination,
                                     std::int32_t extra_plugs) const {
  const Strategy strategy = strategy_of(vehicle_.use);
  float minutes = minutes_between(origin_._zone, station.zone);
  // Only the extra driving counts: 12 minutes to the station and 10 on from it, against 15
  // directly, make 7.
  if (strategy.detour)
    minutes =
        minutes + minutes_between(station.zone, destination._zone) - minutes_between(origin_._zone, destination._zone);
  if (strategy.wait) minutes += station._get_wait_time(extra_plugs) / 60;
  // Dollars become minutes through the value of time per hour: 6 dollars at 15 an hour are 24
  // minutes.
  if (strategy.price) minutes += _estimate_charge_price(station) / the_routing_parameters().VOT_sov * 60;
  return minutes;
}

float Station_Choice::_estimate_charge_price(const EV_Charging_Station& station) const {
  const float arrival = now() + drive(origin_._zone, station.zone)._auto_ttime;
  // Watt-hours times a price per kilowatt-hour, hence the 1000. From 20,000 on arrival to a target
  // of 60,000 at 0.30 costs 12 dollars. The price is that of the arrival time, not of now.
  return (battery_.target_energy() - energy_at(station)) * station.unit_price_at(arrival) / 1000;
}

float Station_Choice::_get_fleet_veh_cost_to_evcs(const EV_Charging_Station& station, std::int32_t extra_plugs) const {
  const float wait = station._get_wait_time(extra_plugs) / 60;
  const float miles_there =
      meters_to_miles(static_cast<float>(distance(origin_.position(), station.location->position())));
  // The drive there uses up range that has to be charged again. With a full range of 200 miles, 50
  // left and 10 to go, 160 are charged; at 4 miles a minute that takes 40 minutes, and the price
  // is for 160 / 200 of the capacity.
  const float miles_to_charge = battery_.full_charge_range - battery_.remaining_range() + miles_there;
  const float miles_per_minute = station.fast_miles_per_minute();
  const float charging =
      miles_per_minute > 0 ? miles_to_charge / miles_per_minute : std::numeric_limits<float>::infinity();
  const float price = electricity_cost(*station.zone, miles_to_charge / battery_.full_charge_range * battery_.capacity);
  // Freight counts the wait alone, so a station without fast charging is not infinite for it.
  const float cost = vehicle_.use == Vehicle_Use::freight
                         ? wait
                         : charging + wait + price + miles_there * vehicle_.characteristics().operating_cost_per_mile;

  Log::debugStream() << "Current EVCS ID: " << station._uuid;
  Log::debugStream() << "Number of vehicles waiting at evcs: "
                     << station._get_number_of_vehicles_at_charger() - station.plug_count();
  Log::debugStream() << "Wait time in minutes at evcs: " << wait << " mins";
  Log::debugStream() << "Calculated tradeoff cost: " << cost << " dollars";
  return cost;
}

bool Station_Choice::is_fleet_vehicle() const { return vehicle_.use == Vehicle_Use::fleet; }

float Station_Choice::energy_at(const EV_Charging_Station& station) const {
  // Drops below 0 when the station is out of reach.
  return battery_.energy - vehicle_.powertrain->consumption_rate() * drive(origin_._zone, station.zone)._auto_distance;
}

void Station_Choice::_check_for_no_evcs() const {
  if (!generator()) return;
  const bool for_fleets = generator()->private_evcs_available();
  const bool for_public = generator()->public_evcs_available();
  const bool has_its_own = is_fleet_vehicle() ? for_fleets : for_public;
  // A vehicle with access to all needs both kinds to exist; otherwise its own kind is enough, and
  // freight counts as public.
  const bool suffices = has_access_to_all(vehicle_.use) ? for_fleets && for_public : has_its_own;
  if (!suffices) generator()->_generate_evcs(origin_, nullptr, battery_, {});
}

void Station_Choice::_get_container_of_nearby_evcs(const Activity_Location& place,
                                                   std::vector<EV_Charging_Station*>& out) const {
  const auto nearby =
      the_network()._charging->nearest(index_for(vehicle_.use), place.position(), stations_near_a_place);
  out.insert(out.end(), nearby.begin(), nearby.end());
  // Ends the run on an empty list, so callers may use `front()` without a check.
  if (out.empty())
    THROW_FATAL_ERROR(
        "No private charging network AND no public_charger_access. A car has to charge: \"EV_Charging_Stations\" has "
        "no row whose \"Station_Type\" is 0 (public).");
}

EV_Charging_Station& Station_Choice::or_generated(EV_Charging_Station& chosen) const {
  if (!generator()) return chosen;
  // The callback lets the generator ask what the chosen station would cost with more plugs. A null
  // result means that the choice stands.
  EV_Charging_Station* const built =
      generator()->_generate_evcs(origin_, &chosen, battery_, [&](std::int32_t extra_plugs) {
        return is_fleet_vehicle() ? _get_fleet_veh_cost_to_evcs(chosen, extra_plugs)
                                  : _get_evcs_cost(chosen, origin_, extra_plugs);
      });
  return built ? *built : chosen;
}

}  // namespace velmora
