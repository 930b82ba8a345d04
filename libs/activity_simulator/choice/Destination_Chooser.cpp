/*
 * Picks the place of an activity by a logit choice among sampled locations. A search area is
 * derived from the plan, the sampler fills a model's options from it or from given places, and the
 * appraiser turns each option's detour and zone figures into a utility. Then either the option
 * with the highest utility plus a fixed personal error wins, or one is drawn by probability. If
 * nothing will do, a second search may follow. A successful choice leaves its log-sum with the
 * person.
 */
#include "activity_simulator/choice/Destination_Chooser.h"

#include <cmath>
#include <sstream>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/choice/destination/Choice_Set.h"
#include "activity_simulator/choice/mode/Value_Of_Time.h"
#include "activity_simulator/persons/Person.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Prefetch.h"
#include "repository/Keyed_Random.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace Person_Components::Types {

SCHOOL_TYPE schoolTypeFromGradeLevel(SCHOOL_GRADE_LEVEL level) {
  // The last grade of each school type, in ascending order and in the order of the enum, since the
  // position found becomes the type. Grade 11 is past 1 and 10, so the first entry not below it is
  // 14, at position 2. The range check before the search keeps the position from running off the
  // end.
  constexpr std::array<int, school_type_count> last_grades = {1, 10, 14, 16};
  const int grade = static_cast<int>(level);
  if (grade < 1 || grade > last_grades.back()) THROW_FATAL_ERROR("Invalid grade level " << grade << " for school type");
  return static_cast<SCHOOL_TYPE>(std::ranges::lower_bound(last_grades, grade) - last_grades.begin());
}

}  // namespace Person_Components::Types

namespace Person_Components::Implementations {
namespace {

using namespace Choice_Model_Components::Implementations;
using Option = ::QUELTA_Destination_Choice_Option;

constexpr std::uint64_t zone_taste_key = 0x54415354;  // sets these draws apart from the person's other keyed ones

struct Stay {
  float start;
  float end;
};

// The start and end of the activity, or if they aren't planned yet, those that are usual for its type.
Stay stay_of(const Activity_Plan& plan) {
  if (plan._Start_Is_Planned()) return {plan.start_time(), plan.end_time()};
  // Turns hours of the day into seconds of the run.
  const auto between = [](float start, float end) {
    return Stay{first_time_at(the_scenario(), start * seconds_per_hour),
                first_time_at(the_scenario(), end * seconds_per_hour)};
  };
  if (plan._activity_type == ACTIVITY_TYPES::SCHOOL) return between(8, 15);
  // For other types the stay has no length, so the trips to and from the place are both looked up
  // for five in the afternoon.
  return is_work(plan._activity_type) ? between(9, 17) : between(17, 17);
}

Destination_Seeker seeker_of(const Person& person, const Activity_Plan& plan, Vehicle_Type_Keys mode) {
  const Person_Static_Properties& who = person._static_properties;
  Destination_Seeker seeker = {plan._activity_type, mode, who.income, who.race, who.industry};
  // Only pupils are asked for a grade, because the conversion is fatal for a grade outside its
  // range.
  if (plan._activity_type == ACTIVITY_TYPES::SCHOOL)
    seeker.school_type = Types::schoolTypeFromGradeLevel(who.school_grade_level);
  return seeker;
}

Destination_Candidate figures_of(const Zone& zone) {
  // Braces don't allow an implicit conversion from a count to float, hence the cast. The figures
  // are matched by position here and in the two lists below, so their order has to follow the
  // members of the target types.
  const auto jobs = [](auto... counts) { return By_Sector{static_cast<float>(counts)...}; };
  return {.employment_total = zone._employment_total,
          .employment = jobs(zone._employment_retail, zone._employment_manufacturing, zone._employment_services,
                             zone._employment_government, zone._employment_industrial, zone._employment_other),
          .accessibility = {zone._accessibility_employment_retail, zone._accessibility_employment_manufacturing,
                            zone._accessibility_employment_services, zone._accessibility_employment_government,
                            zone._accessibility_employment_industrial, zone._accessibility_employment_other},
          .areas = {zone._residential_area, zone._other_area, zone._retail_area, zone._entertainment_area,
                    zone._institutional_area, zone._office_area, zone._mixed_use_area, zone._school_area,
                    zone._industrial_area},
          .hh_inc_avg = zone._hh_inc_avg,
          .percent_white = zone._percent_white,
          .percent_black = zone._percent_black};
}

// Values the options of one choice. What they have in common is worked out once.
class Appraiser {
 public:
  // Keeps references to the plan, the seeker and the area, so these have to outlive it.
  Appraiser(Person& person, const Activity_Plan& plan, const Destination_Seeker& seeker, const Search_Area& area)
      : person_(person),
        plan_(plan),
        seeker_(seeker),
        area_(area),
        stay_(stay_of(plan)),
        value_of_time_(Mode_Chooser(person)._Value_of_Travel_Time(area.mode, plan._activity_type)),
        direct_(direct_trip()) {}

  // Asks for what the utilities will read from memory, all at once rather than one option after the other.
  void prefetch(std::span<const Option> options) const {
    // The same two moments as in `detour_by`: the trip to the place is made at the start of the
    // stay, the trip onwards at its end.
    const Skim_Table& out = network_._skimming_faculty->_GetSkimTableForTime(stay_.start);
    const Skim_Table& on = network_._skimming_faculty->_GetSkimTableForTime(stay_.end);
    for (const Option& option : options) {
      const Zone& zone = *option.destination->_zone;
      velmora::prefetch(&zone._employment_total);
      velmora::prefetch(&zone._accessibility_employment_retail);
      out.prefetch_by_car(area_.origin->_zone->_internal_id, zone._internal_id);
      on.prefetch_by_car(zone._internal_id, area_.next_location->_zone->_internal_id);
    }
  }

  float utility(const Option& option) const {
    return destination_utility(seeker_, describe(option), parameters_.destination);
  }

  void print(const Option& option) const {
    std::ostringstream line;
    line << "Utility for zone " << option.destination->_zone->_uuid << " = " << option.choice_utility
         << " from origin zone " << area_.origin->_zone->_uuid << ": ";
    print_terms(line, seeker_, area_.next_mode, describe(option), parameters_.destination);
    Log::debug(line.str());
  }

 private:
  Destination_Candidate describe(const Option& option) const {
    const Zone& zone = *option.destination->_zone;
    Destination_Candidate candidate = figures_of(zone);
    candidate.detour = detour_by(*option.destination);
    candidate.sampling_weight = option.sampling_weight;
    // Zones are compared by address, so any place in the zone of the home counts, not just the
    // home itself.
    candidate.is_home_zone = &zone == person_.home()->_zone;
    if (seeker_.activity_type == ACTIVITY_TYPES::SCHOOL)
      candidate.enrolment = parameters_.zone_sizes.enrolment(zone._internal_id, seeker_.school_type);
    return candidate;
  }

  // The extra generalised minutes of calling at the place instead of going straight on. With 20
  // minutes to get there, 15 onwards and 10 for the direct trip the detour is 25, which is then
  // scaled by the adjustment factor. The two legs may have different modes, so each is converted
  // with its own.
  float detour_by(const Activity_Location& place) const {
    const LOS_Value out = network_._Get_Mode_LOS(area_.origin, &place, area_.mode, stay_.start, true, false);
    const LOS_Value on = network_._Get_Mode_LOS(&place, area_.next_location, area_.next_mode, stay_.end, true,
                                                area_.next_location == person_.home());
    const auto way_out = static_cast<float>(generalised_minutes(out, area_.mode) + transfer_penalty_to(place));
    return (way_out + generalised_minutes(on, area_.next_mode) - direct_) *
           _Value_of_Travel_Time_Adjustment(area_.mode, stay_.start, plan_, *area_.origin, place);
  }

  // The minutes of going straight on to the next place. They are the same for all options: without a service 0 will do.
  float direct_trip() const {
    // If the person comes back to where they started, the whole round trip counts as detour.
    if (area_.origin == area_.next_location) return 0;
    const LOS_Value los =
        network_._Get_Mode_LOS(area_.origin, area_.next_location, area_.next_mode, stay_.start, true, false);
    // The time of a missing service would otherwise be subtracted from each detour and swamp the
    // real differences in travel time.
    return los._travel_time(area_.next_mode) < unavailable ? generalised_minutes(los, area_.next_mode) : 0;
  }

  float generalised_minutes(const LOS_Value& los, Vehicle_Type_Keys mode) const {
    // Time in minutes plus the cost as the minutes it is worth, with the value of time per hour. A
    // trip of 600 seconds that costs 2 at a value of 12 gives 10 + 60 * 2 / 12 = 20.
    return los._travel_time(mode) / seconds_per_minute + minutes_per_hour * los._cost(mode) / value_of_time_;
  }

  double transfer_penalty_to(const Activity_Location& place) const {
    // Transfers are looked up just for these modes, and only on the way to the place: the trip
    // onwards and the direct trip have no such penalty.
    if (!is_walk_and_transit(area_.mode) && !is_drive_to_transit(area_.mode)) return 0;
    return transfer_minutes(network_._skimming_faculty->_Get_LOS<Activity_Location>(area_.origin, &place, stay_.start)
                                ._transfers(area_.mode));
  }

  // Members are initialised in the order of their declaration, whatever the constructor's list
  // says. `direct_` is computed from the network, the area, the stay and the value of time, so it
  // has to stay below them.
  const Network& network_ = the_network();
  const Choice_Parameters& parameters_ = the_choice_parameters();
  const Person& person_;
  const Activity_Plan& plan_;
  const Destination_Seeker& seeker_;
  const Search_Area& area_;
  const Stay stay_;
  const float value_of_time_;
  const float direct_;
};

// The best option once each utility has its Gumbel error, which never changes for a person and a zone.
const Option* favourite_of(const Person& person, std::span<const Option> options) {
  // Null as long as no option has a utility that counts, which is also the result for an empty
  // set.
  const Option* best = nullptr;
  double highest = 0;
  for (const Option& option : options) {
    if (!Exp_Sum::counts(option.choice_utility)) continue;
    // The draw depends on the seed, the person and the zone alone. So it is the same whatever else
    // is in the sample and in whatever order, and it doesn't advance the person's engine.
    const double draw =
        keyed_random(the_scenario().seed, zone_taste_key, person._id, option.destination->_zone->_internal_id);
    // Turns a uniform draw into a standard Gumbel error: 0.5 gives about 0.37, 0.9 about 2.25.
    // Taking the highest sum with such errors, if they are independent, picks options with logit
    // probabilities.
    const double value = option.choice_utility - std::log(-std::log(draw));
    // The test of `best` lets the first option in even if its value is below the initial 0. On a
    // tie the earlier option stays.
    if (best && value <= highest) continue;
    best = &option;
    highest = value;
  }
  return best;
}

const Option* choose(Person& person, MNL_Model_Implementation<Option>& model) {
  if (the_scenario().utility_based_choice)
    return model.has_usable_option() ? favourite_of(person, model.choice_options) : nullptr;
  // The draw below needs the probabilities, and they need the utilities that the caller has
  // evaluated.
  model._Evaluate_Probabilities();
  return model._Choose(uniform_draw(person._random_engine));
}

}  // namespace

Activity_Location* Destination_Chooser::Choose_Destination(const Activity_Plan& plan, std::optional<Places> places) {
  Search_Area area = search_area_for(person_, plan);
  Activity_Location* const place = choose_within(area, plan, places);
  // The second search is made only if the first found no place and `cycle_instead_of_bus` agrees.
  // It uses the same `area` after that call has had access to it, which is why `area` isn't const.
  return place || !cycle_instead_of_bus(plan, area) ? place : choose_within(area, plan, places);
}

Activity_Location* Destination_Chooser::choose_within(const Search_Area& area, const Activity_Plan& plan,
                                                      const std::optional<Places>& places) {
  // One model for each thread, so that the storage of the options is reused from choice to choice.
  // Pointers to its options, such as `chosen` below, are good only until the next choice on the
  // thread.
  thread_local MNL_Model_Implementation<Option> model;
  const Destination_Seeker seeker = seeker_of(person_, plan, area.mode);
  // The sampler writes straight into the model's options, so it has to be done before anything is
  // prefetched or evaluated.
  Choice_Set_Sampler sampler(person_, plan, seeker, area, model.choice_options);
  if (places)
    sampler.fill_from(*places);
  else
    sampler.fill_stratified_choice_set();

  const Appraiser appraiser(person_, plan, seeker, area);
  appraiser.prefetch(model.choice_options);
  const float log_sum = model._Evaluate_Utilities([&](const Option& option) { return appraiser.utility(option); },
                                                  [&](const Option& option) { appraiser.print(option); });
  const Option* const chosen = choose(person_, model);
  if (!chosen) return nullptr;
  // Booked under the zone that was chosen, whereas mode choice books under the origin's zone. A
  // search without a result adds nothing.
  person_._chooser_state.add_log_sum(chosen->destination->_zone->_internal_id, log_sum);
  return chosen->destination;
}

}  // namespace Person_Components::Implementations
