/*
 * Weighs three answers to a vehicle's need for a charge, all in dollars a day: leave the nearest
 * station as it is, give it one more plug, or build a new one. The settings come from a file and
 * are checked once, on reading. `_generate_evcs` gets the first two prices from the caller's cost
 * function and the third from `cost_of_new_station`, then acts on the lowest. A new station is
 * handed to the charging network, which owns it from then on. Callers have to hold
 * `generator_lock` around the whole decision, because nothing in here takes it.
 */
#include "traffic_simulator/places/charging/Station_Generator.h"

#include <algorithm>
#include <limits>
#include <string>
#include <utility>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Options_File.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Electricity.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/places/charging/Charging_Network.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"

namespace velmora {
namespace {

// Added to a choice that is ruled out. It stays finite, so two such choices can still be compared
// with each other.
constexpr float prohibitive = 100'000'000;
// The index of the plug type by which the time at a new station is estimated.
constexpr std::size_t reference_plug = 1;

// A value equal to `least` passes. The least of 1 for `lifetime_years` keeps `per_day` from
// dividing by zero.
template <class Number>
Number at_least(Options_File& file, const char* key, Number least) {
  const auto value = file.get_parameter<Number>(key);
  if (value < least) THROW_FATAL_ERROR('"' << key << "\" has to be at least " << least << ", not " << value << '.');
  return value;
}

}  // namespace

Generator_Settings Generator_Settings::read(const std::filesystem::path& path) {
  Options_File file(path, "evcs_generator_file_name", Options_File::OUTER_LEVEL);
  if (file.get_parameter<std::string>("strategy") != "default") THROW_FATAL_ERROR("Unknown EVCS Generator strategy.");
  return {.wait_threshold_minutes = at_least(file, "wait_threshold_minutes", 0.0f),
          .max_plugs_per_type = at_least(file, "max_plugs_per_type", 0),
          .plugs_per_new_station = at_least(file, "plugs_per_new_station", 0),
          .max_queue_excess = file.get_parameter<int>("max_queue_excess"),
          .new_station_unit_price = file.get_parameter<float>("new_station_unit_price"),
          .plug_capital_cost = file.get_parameter<float>("plug_capital_cost"),
          .lifetime_years = at_least(file, "lifetime_years", 1),
          .added_plug_cost = file.get_parameter<float>("added_plug_cost"),
          .land_cost_by_area_type = file.get_parameter<std::vector<float>>("land_cost_by_area_type")};
}

}  // namespace velmora

namespace EV_Charging_Station_Components::Implementations {

// Keeps a reference to the network, which therefore has to outlive the generator.
Station_Generator::EV_Charging_Station_Generator_Implementation(Charging_Network& stations,
                                                                Generator_Settings generator_settings)
    : settings(std::move(generator_settings)), stations_(stations) {}

// A station built here goes into both indexes, so it counts for fleets and for the public alike.
bool Station_Generator::private_evcs_available() const { return stations_.size(Station_Index::private_fleet) > 0; }
bool Station_Generator::public_evcs_available() const { return stations_.size(Station_Index::open_to_public) > 0; }

EV_Charging_Station* Station_Generator::_generate_evcs(Activity_Location& location, EV_Charging_Station* nearest,
                                                       const Battery& battery, const Station_Cost& cost) {
  // With nothing to compare, `cost` isn't called at all.
  if (!nearest) return &_Create_EVCS_and_add_to_RTree(location);

  const std::int32_t plugs = nearest->plug_count();
  // With 4 plugs and a `max_queue_excess` of 2, 6 vehicles are still accepted and 7 make it
  // crowded.
  const bool is_crowded = nearest->_get_number_of_vehicles_at_charger() - plugs > settings.max_queue_excess;
  const float as_it_is = cost(0) + (is_crowded ? prohibitive : 0);
  // Asks for the vehicle's cost as if one more fast plug stood there, and adds that plug's own
  // price for a day.
  const float with_plug =
      cost(1) + per_day(settings.added_plug_cost) + (plugs >= settings.max_plugs_per_type ? prohibitive : 0);
  const float with_station = cost_of_new_station(*location._zone, battery);
  Log::debugStream() << "Daily cost to an existing EVCS: " << as_it_is;
  Log::debugStream() << "Daily cost to an existing EVCS + added plug: " << with_plug;
  Log::debugStream() << "Daily cost if creating a new EVCS: " << with_station;

  // On a tie a new station goes before a plug, and a plug before no change. The largest float
  // marks a station that can't be priced; without the first test it could win a tie against
  // choices that are just as hopeless.
  if (with_station < std::numeric_limits<float>::max() && with_station <= std::min(as_it_is, with_plug))
    return &_Create_EVCS_and_add_to_RTree(location);
  if (with_plug <= as_it_is) {
    Log::debug("Additional plug added at nearest EVCS");
    nearest->add_fast_plug(settings.max_plugs_per_type);
  }
  // Null stands both for a plug added to `nearest` and for no change.
  return nullptr;
}

// Spreads the price evenly over the lifetime: 36,524.25 dollars over 10 years are 10 dollars a
// day.
float Station_Generator::per_day(float capital_cost) const {
  return static_cast<float>(capital_cost / (settings.lifetime_years * 365.2425));
}

// Minutes count as dollars here, as they do in the cost of a station that stands.
float Station_Generator::cost_of_new_station(const Zone& zone, const Battery& battery) const {
  // The time is that of filling the battery to its capacity, not to its target, on the reference
  // plug: 50,000 Wh at 10,000 W take 300 minutes and so count as 300 dollars. Without a usable
  // reference plug the result is the largest float, which `_generate_evcs` reads as impossible.
  const std::vector<Plug_Type>& types = stations_._ev_plug_types;
  if (reference_plug >= types.size() || types[reference_plug].power <= 0) return std::numeric_limits<float>::max();
  if (zone._area_type < 1 || zone._area_type > std::ssize(settings.land_cost_by_area_type))
    THROW_FATAL_ERROR("\"land_cost_by_area_type\" has no entry for the area type " << zone._area_type << " of zone "
                                                                                   << zone._uuid << '.');
  const float energy = battery.capacity - battery.energy;
  const float minutes = 60 * energy / types[reference_plug].power;
  // Area types count from 1 and the list from 0, so type 3 reads entry 2. Land is priced by the
  // year, hence the division by 365.
  return electricity_cost(zone, energy) + minutes +
         per_day(settings.plug_capital_cost) * static_cast<float>(settings.plugs_per_new_station) +
         settings.land_cost_by_area_type[zone._area_type - 1] / 365;
}

EV_Charging_Station& Station_Generator::_Create_EVCS_and_add_to_RTree(Activity_Location& location) {
  if (location._destination_links().empty()) {
    const Error_Context context("location " + std::to_string(location._uuid));
    THROW_FATAL_ERROR("Why are we allowing this station location or was it a threading issue?");
  }
  Log::debug("EVCS Generated");
  const std::vector<Plug_Type>& types = stations_._ev_plug_types;
  // The station keeps a view of the network's plug types and no copy, so that list has to stay in
  // place as long as the station does.
  auto station = Make_Owned<EV_Charging_Station>(types);
  station->_uuid = stations_.new_id();
  station->station_type = EV_Charging_Station_Components::Types::Charging_Station_Type_Keys::PUBLIC;
  station->location = &location;
  station->zone = location._zone;
  station->hourly_unit_price.fill(settings.new_station_unit_price);
  // Equipping takes no lock, so it has to be finished before `add` lets other threads find the
  // station. Types that aren't fast get their power but no plugs.
  for (std::size_t type = 0; type < types.size(); ++type)
    station->set_plugs(type, types[type].is_fast() ? settings.plugs_per_new_station : 0);
  // Whoever had it built has to find it, a fleet vehicle too.
  return stations_.add(std::move(station),
                       {Station_Index::open_to_public, Station_Index::private_fleet, Station_Index::all});
}

}  // namespace EV_Charging_Station_Components::Implementations
