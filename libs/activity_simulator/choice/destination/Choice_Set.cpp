#include "activity_simulator/choice/destination/Choice_Set.h"

#include <algorithm>
#include <numeric>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/mode/Reach.h"
#include "activity_simulator/persons/Person.h"
#include "core/Prefetch.h"
#include "repository/Keyed_Random.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace velmora {
namespace {

using RNG_Components::Implementations::RandomEngine;
using Zone_Components::Implementations::getNextLocation;
using Jobs = Zone_Sizes::Jobs;

constexpr double most_workers_a_job = 1.33;
constexpr std::uint64_t zone_set_key = 0x5A4F4E45;  // sets these draws apart from the person's other keyed ones

// Memory that all choices of a thread use again.
struct Scratch {
  std::vector<std::int32_t> shuffled;
  std::vector<bool> is_known;  // by zone index
  std::vector<std::int32_t> considered;
  std::vector<std::int32_t> many_jobs;
  std::vector<std::int32_t> few_jobs;
  std::vector<Sampled_Zone> sampled;
  std::vector<int> excluded_links;
};
thread_local Scratch scratch;

// Marks the share "zone_sample_fraction" of the zones, one at least: always the same for a person and a type.
void Get_Person_Specific_Zone_Set(const Person& person, ACTIVITY_TYPES type, std::vector<bool>& is_known) {
  const std::size_t zones = the_network()._zones_by_index.size();
  const float count = the_scenario().zone_sample_fraction * static_cast<float>(zones);
  const std::size_t kept = count > 1 ? std::min(static_cast<std::size_t>(count), zones) : 1;

  std::vector<std::int32_t>& order = scratch.shuffled;
  order.resize(zones);
  std::iota(order.begin(), order.end(), 0);
  is_known.assign(zones, false);
  Keyed_Random random(the_scenario().seed, zone_set_key, person._id, type);
  for (std::size_t i = 0; i < kept; ++i) {
    std::swap(order[i], order[i + random() % (zones - i)]);
    is_known[order[i]] = true;
  }
}

std::size_t position_at(double share, std::size_t size) {
  return std::min(static_cast<std::size_t>(share * static_cast<double>(size)), size - 1);
}

// Calls `take(position, sampling_weight)` for all of `size` things if they are no more than `draws`, and else for that
// many of them, drawn with replacement.
template <class Take>
void sample(std::size_t size, std::size_t draws, RandomEngine& engine, Take take) {
  if (size <= draws) {
    for (std::size_t position = 0; position < size; ++position) take(position, 1.0f);
    return;
  }
  for (std::size_t draw = 0; draw < draws; ++draw)
    take(position_at(engine.get_rand(), size), 1 / (static_cast<float>(draws) / static_cast<float>(size)));
}

// The way from a zone to a location's road takes four reads, one after the other. Going it step by step for all zones
// lets the waits for memory overlap.
void prefetch_locations(std::span<const Sampled_Zone> zones) {
  const auto likely = [](const Sampled_Zone& sampled) {
    const std::vector<Activity_Location*>& locations = sampled.zone->_all_locations();
    return &locations[position_at(sampled.location_draw, locations.size())];
  };
  for (const Sampled_Zone& sampled : zones) prefetch(likely(sampled));
  for (const Sampled_Zone& sampled : zones) prefetch(&(*likely(sampled))->_drive_links);
  for (const Sampled_Zone& sampled : zones) prefetch((*likely(sampled))->_drive_links.data());
  for (const Sampled_Zone& sampled : zones)
    if (const std::span roads = (*likely(sampled))->_origin_links(); !roads.empty()) prefetch(&roads.front()->uuid);
}

}  // namespace

Choice_Set_Sampler::Choice_Set_Sampler(Person& person, const Activity_Plan& plan, const Destination_Seeker& seeker,
                                       const Search_Area& area,
                                       std::vector<::QUELTA_Destination_Choice_Option>& options)
    : person_(person), plan_(plan), seeker_(seeker), area_(area), options_(options) {
  options_.clear();
}

void Choice_Set_Sampler::fill_stratified_choice_set() {
  // Nobody travels to the street where the trip starts, or to that of the next one's end.
  scratch.excluded_links.clear();
  for (const Activity_Location* end : {area_.origin, area_.next_location})
    if (!end->_origin_links().empty()) scratch.excluded_links.push_back(end->_origin_links().front()->uuid);
  if (the_scenario().zone_sample_fraction < 1)
    Get_Person_Specific_Zone_Set(person_, seeker_.activity_type, scratch.is_known);

  scratch.sampled.clear();
  sample_by_jobs(zones_to_consider(0, area_.near_limit), true);
  sample_by_jobs(zones_to_consider(area_.near_limit, area_.far_limit), false);
  if (std::ranges::count(scratch.sampled, area_.origin->_zone, &Sampled_Zone::zone) == 0)
    add_zone(area_.origin->_zone, 1);
  prefetch_locations(scratch.sampled);
  for (const Sampled_Zone& sampled : scratch.sampled) Create_New_Choice_Option(sampled);
}

void Choice_Set_Sampler::fill_from(std::span<Activity_Location* const> places) {
  sample(places.size(), std::max(the_choice_parameters().destination._choice_set_size, 1), person_._random_engine,
         [&](std::size_t position, float weight) {
           options_.push_back({{}, places[position], weight});
         });
}

// Those from `low` to `high` minutes away, the nearest first. Pupils know all zones with a school for them, and
// consider these alone.
std::span<const std::int32_t> Choice_Set_Sampler::zones_to_consider(float low, float high) const {
  const Network& network = the_network();
  const std::span zones =
      network._skimming_faculty->zones_within_range(area_.origin, area_.time, low, high, area_.mode);
  const bool knows_all = !(the_scenario().zone_sample_fraction < 1);
  const bool hails = plan_._Mode_Is_Planned() && area_.mode == Vehicle_Type_Keys::TAXI && the_scenario().use_tnc_system;
  const bool scoots = plan_._Mode_Is_Planned() && area_.mode == Vehicle_Type_Keys::MICROM_NODOCK;
  const bool learns = seeker_.activity_type == ACTIVITY_TYPES::SCHOOL;
  if (knows_all && !hails && !scoots && !learns) return zones;

  const Zone_Sizes& sizes = the_choice_parameters().zone_sizes;
  scratch.considered.clear();
  std::ranges::copy_if(zones, std::back_inserter(scratch.considered), [&](std::int32_t zone) {
    return (learns ? sizes.enrolment(zone, seeker_.school_type) >= 1 : knows_all || scratch.is_known[zone]) &&
           (!hails || first_service_between(area_.origin->_zone, network._zones_by_index[zone])) &&
           (!scoots || is_in_reach(area_.mode, *area_.origin->_zone, *network._zones_by_index[zone], area_.time));
  });
  return scratch.considered;
}

// Near zones count from the nearest on, and only with jobs, but for pupils. Far ones count from the farthest.
void Choice_Set_Sampler::sample_by_jobs(std::span<const std::int32_t> zones, bool near) {
  const Choice_Parameters& parameters = the_choice_parameters();
  const std::vector<Zone*>& all_zones = the_network()._zones_by_index;
  scratch.many_jobs.resize(all_zones.size());
  scratch.few_jobs.resize(all_zones.size());

  // This is the one loop over all zones in reach, so it has no branch to mispredict.
  std::int32_t* many_end = scratch.many_jobs.data();
  std::int32_t* few_end = scratch.few_jobs.data();
  const Jobs least = near && seeker_.activity_type != ACTIVITY_TYPES::SCHOOL ? Jobs::few : Jobs::none;
  for (const std::int32_t zone : zones) {
    const Jobs jobs = parameters.zone_sizes.jobs(zone);
    *many_end = *few_end = zone;
    many_end += jobs == Jobs::many;
    few_end += (jobs == Jobs::few) | (jobs == least);
  }

  for (const std::span stratum :
       {std::span(scratch.many_jobs.data(), many_end), std::span(scratch.few_jobs.data(), few_end)})
    sample(stratum.size(), parameters.destination._choice_set_size / Destination_Coefficients::_num_strata,
           person_._random_engine, [&](std::size_t position, float weight) {
             add_zone(all_zones[stratum[near ? position : stratum.size() - 1 - position]], weight);
           });
}

void Choice_Set_Sampler::add_zone(const Zone* zone, float sampling_weight) {
  prefetch(&zone->_all_locations());
  scratch.sampled.push_back({zone, sampling_weight, person_._random_engine.get_rand()});
}

void Choice_Set_Sampler::Create_New_Choice_Option(const Sampled_Zone& sampled) {
  const Zone& zone = *sampled.zone;
  const bool works = is_work(seeker_.activity_type);
  if (works && zone._assigned_workers >= most_workers_a_job * zone._employment_total) return;
  Activity_Location* const location = seeker_.activity_type == ACTIVITY_TYPES::SCHOOL
                                          ? school_in(zone, sampled.location_draw)
                                          : getNextLocation(works ? zone._work_locations : zone._all_locations(),
                                                            &scratch.excluded_links, sampled.location_draw);
  if (location) options_.push_back({{}, location, sampled.sampling_weight});
}

// The school at this share of the zone's pupils.
Activity_Location* Choice_Set_Sampler::school_in(const Zone& zone, double share) const {
  if (the_choice_parameters().zone_sizes.enrolment(zone._internal_id, seeker_.school_type) < 1) return nullptr;
  const auto& shares = zone._school_location_cumulative_weights[static_cast<std::size_t>(seeker_.school_type)];
  return zone._School_Locations(seeker_.school_type)[std::ranges::upper_bound(shares, share) - shares.begin()];
}

}  // namespace velmora
