/*
 * Decides how a person travels to an activity and what an hour of travel is worth to them. The
 * trip's context is built from the plan and cut down to the modes that the caller allows. Children
 * then get a mode from fixed shares, while adults draw from a logit model over the modes on offer,
 * after which a series of rules may replace the result. Draws come from the person's engine, so
 * their number and order affect the person's later choices.
 */
#include "activity_simulator/choice/Mode_Chooser.h"

#include <sstream>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/choice/mode/Fixed_Shares.h"
#include "activity_simulator/choice/mode/Reach.h"
#include "activity_simulator/choice/mode/Travel_Context.h"
#include "activity_simulator/choice/mode/Value_Of_Time.h"
#include "activity_simulator/persons/Person.h"
#include "core/Logging.h"
#include "repository/Logit_Model.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"

namespace Person_Components::Implementations {
namespace {

using namespace Choice_Model_Components::Implementations;
using namespace TNC_Operator_Components::Implementations;
using enum Vehicle_Type_Keys;

constexpr float shortest_motorised_trip = 0.1553428f;  // miles: 250 m

// A utility outside these is logged.
constexpr float lowest_sound_utility = -999999;
constexpr float highest_sound_utility = 100;

struct New_QUELTA_Mode_Choice_Option : Choice_Option_Base {
  Vehicle_Type_Keys mode;
};

// Only takes modes away: what the context rules out stays ruled out. A hailed ride to transit
// needs its own permission and also that of transit or taxi. Shared rides in a car aren't
// restricted here.
void restrict(Available_Modes& available, Allowed_Modes allowed) {
  available.sov &= allowed.sov;
  available.taxi &= allowed.taxi;
  available.bike &= allowed.bike;
  available.transit &= allowed.transit;
  available.drive_to_transit &= allowed.park_and_ride;
  available.tnc_and_ride &= allowed.tnc_and_ride && (allowed.transit || allowed.taxi);
}

// One choice of one person.
class Mode_Choice {
 public:
  Mode_Choice(Person& person, const Activity_Plan& plan, Allowed_Modes allowed)
      : person_(person), plan_(plan), trip_(Define_Travel_Context(plan)) {
    // Done before either way of choosing can look at what is available.
    restrict(trip_.available, allowed);
  }

  Vehicle_Type_Keys of_a_child() {
    const Child_Trip trip = {.age = person_._static_properties.age,
                             .suburban_home = is_suburban(person_.home()->_zone->_area_type),
                             .to_or_from_school = trip_.destination_mandatory || trip_.previous_mandatory,
                             .kilometres = kilometres_of_miles(trip_.los._auto_distance),
                             .walk_access_distance = trip_.walk_access_distance,
                             .longest_walk = longest_walk_to_transit()};
    // What a child falls back on, both if the shares give no mode and if they give one that can't
    // be used.
    const Vehicle_Type_Keys ride = school_bus_runs() ? SCHOOLBUS : HOV;
    Vehicle_Type_Keys mode = mode_of_child(trip, uniform_draw(person_._random_engine)).value_or(ride);
    // The fixed shares don't take into account whether a bus runs, or whether there is a bicycle.
    if ((mode == BUS && !(trip_.available.transit && has_service(BUS))) || (mode == BIKE && !trip_.available.bike))
      mode = ride;
    // Walking, cycling and the school bus stand as they are. A ride or a bus trip becomes a taxi
    // where private cars are excluded.
    if (mode != HOV && mode != BUS) return mode;
    return must_hail(first_service_between(trip_.origin->_zone, trip_.next_location->_zone)) ? TAXI : mode;
  }

  Vehicle_Type_Keys of_an_adult() {
    // The rules below run in order, and a later one overrides an earlier one. A taxi drawn for a
    // trip of 0.1 miles becomes a bicycle or a walk, may then become an e-scooter, and ends as SOV
    // if the car is along. A failed draw is replaced in the same way, so FAIL_MODE is returned
    // only if none of them applies.
    Vehicle_Type_Keys mode = draw_from_the_logit();
    const auto& services = services_of(TNC_Operator_Delivery_Types::mixed);
    if ((mode == SOV || mode == HOV) && !services.empty() && must_hail(services.front())) mode = TAXI;
    if (trip_.los._auto_distance < shortest_motorised_trip) mode = trip_.available.bike ? BIKE : WALK;
    // The test draws a random number, and only if e-scooters are available.
    if (trip_.available.micromobility && takes_an_escooter(mode)) mode = MICROM_NODOCK;
    // Leaving here doesn't skip the record below: this needs an origin other than home, the record
    // needs home.
    if (has_the_car_along()) return SOV;
    // After a failed draw the person keeps the earlier commute mode.
    if (mode != FAIL_MODE && trip_.origin_is_home && trip_.destination_mandatory)
      person_._static_properties.journey_to_work_mode = commute_code(mode);
    return mode;
  }

 private:
  // Between home and school only.
  bool school_bus_runs() const {
    // The way to school has to begin at home, and the way home has to begin at school. A trip to
    // school from elsewhere gets no school bus.
    if (plan_._activity_type == ACTIVITY_TYPES::SCHOOL) return trip_.origin_is_home && !trip_.previous_mandatory;
    return plan_._activity_type == ACTIVITY_TYPES::HOME && trip_.previous &&
           trip_.previous->_activity_type == ACTIVITY_TYPES::SCHOOL;
  }

  bool must_hail(const Ride_Hailing_Service* service) const {
    // If taxis aren't available or there is no service, the mode stays, even where private cars
    // are excluded.
    return trip_.available.taxi && service && service->_excludes_private_cars;
  }

  bool takes_an_escooter(Vehicle_Type_Keys mode) {
    int use_level = person_._properties.escooter_use_level;
    const auto& escooters = the_network()._zone_hourly_tables.escooters;
    if (the_scenario().tnc_feedback && !escooters.empty()) {
      const auto hour = hour_of_run(trip_.start_time);
      // The table takes precedence over the person's own level: any e-scooter in the origin's zone
      // in that hour gives the highest level, none gives 0.
      use_level = escooters[trip_.origin->_zone->_internal_id][hour] != 0 ? highest_escooter_use_level : 0;
    }
    return uniform_draw(person_._random_engine) < escooter_share(mode, use_level);
  }

  // Only at home, at work and at school does a driver leave the car behind.
  bool has_the_car_along() const {
    const bool may_have_left_it = trip_.origin_is_home || trip_.origin == person_._properties.work_location() ||
                                  trip_.origin == person_._properties.school_location();
    // Who drove from work to a shop drives on from there, whatever was drawn. At work itself the
    // draw stands. If the caller doesn't allow SOV, or it isn't available, the car isn't forced on
    // the trip.
    return trip_.available.sov && trip_.previous && trip_.previous->mode() == SOV && !may_have_left_it;
  }

  void offer_modes(std::vector<New_QUELTA_Mode_Choice_Option>& options) const {
    const Available_Modes& available = trip_.available;
    const auto& limits = the_routing_parameters();
    // The options are those of the thread's previous choice until they are cleared.
    options.clear();
    for (const auto& [mode, possible] : {std::pair(SOV, available.sov),
                                         {TAXI, available.taxi},
                                         {HOV, available.hov},
                                         {household_ride, available.household_ride},
                                         {TNC_AND_RIDE, available.tnc_and_ride && the_scenario().multimodal_routing},
                                         {BUS, available.transit},
                                         {RAIL, available.transit},
                                         {PARK_AND_RIDE, available.drive_to_transit},
                                         {PARK_AND_RAIL, available.drive_to_transit},
                                         {BIKE, available.bike && limits.bikeThreshold > trip_.bike_distance},
                                         {WALK, limits.walkThreshold > trip_.walk_distance}})
      if (possible && has_service(mode)) options.push_back({{}, mode});
  }

  bool has_service(Vehicle_Type_Keys mode) const {
    // Active modes need no service. The others have one if their skimmed time is below
    // `unavailable`: the time in the vehicle for transit, the time by car for the rest. So bus and
    // rail share a flag in the list above but are told apart here.
    return is_active(mode) || (is_transit(mode) ? trip_.los._ivttime(mode) : trip_.los._auto_ttime) < unavailable;
  }

  Vehicle_Type_Keys draw_from_the_logit() {
    // Shared by the choices of a thread, so `chosen` below points to storage that the next choice
    // overwrites.
    thread_local MNL_Model_Implementation<New_QUELTA_Mode_Choice_Option> model;
    offer_modes(model.choice_options);

    const Trip_Variables variables = trip_variables(plan_, trip_);
    const Drawn_Mode_Parameters& drawn = person_._chooser_state.mode_parameters();
    const float log_sum = model._Evaluate_Utilities(
        [&](const auto& option) {
          const float utility = mode_utility(option.mode, variables, drawn, the_choice_parameters().mode);
          // Written as a negation so that NaN is reported too, as it fails every comparison. The
          // utility is only logged, not corrected.
          if (!(utility >= lowest_sound_utility && utility <= highest_sound_utility))
            print_utility(option.mode, utility, variables);
          return utility;
        },
        [&](const auto& option) { print_utility(option.mode, option.choice_utility, variables); });
    model._Evaluate_Probabilities();
    // Added before the draw, so it counts even if no mode is chosen.
    person_._chooser_state.add_log_sum(trip_.origin->_zone->_internal_id, log_sum);

    const auto* const chosen = model._Choose(uniform_draw(person_._random_engine));
    if (!chosen) return FAIL_MODE;
    // A ride with the household competes as an option of its own, but callers see it as HOV.
    return chosen->mode == household_ride ? HOV : chosen->mode;
  }

  void print_utility(Vehicle_Type_Keys mode, float utility, const Trip_Variables& variables) const {
    Log::debugStream() << " # Person=" << person_._id << ", mode=" << static_cast<int>(mode) << ", u=" << utility;
    std::ostringstream line;
    line << " # Person=" << person_._id << ", auto_dist=" << trip_.los._auto_distance
         << " mi, auto_ttime=" << trip_.los._auto_ttime << ", auto_cost=" << trip_.los._auto_cost
         << ", home_based=" << trip_.origin_is_home << ", to_work_school=" << trip_.destination_mandatory
         << ", from_work_school=" << trip_.previous_mandatory << ", O=" << trip_.origin->_zone->_uuid
         << ", D=" << trip_.destination->_zone->_uuid;
    // The terms are printed from the same variables and parameters as the utility, so the two can
    // be compared.
    print_terms(line, variables, person_._chooser_state.mode_parameters(), the_choice_parameters().mode);
    Log::debug(line.str());
  }

  Person& person_;
  const Activity_Plan& plan_;
  Travel_Context trip_;
};

}  // namespace

Vehicle_Type_Keys Mode_Chooser::_Choose_Mode(const Activity_Plan& plan, Allowed_Modes allowed) {
  Mode_Choice choice(person_, plan, allowed);
  // Either way the context has been built and restricted by now.
  return person_._static_properties.is_child() ? choice.of_a_child() : choice.of_an_adult();
}

float Mode_Chooser::_Value_of_Travel_Time(Vehicle_Type_Keys mode, ACTIVITY_TYPES type) const {
  // The cost coefficient depends on the type of activity and the household's income, so one person
  // can value the same mode differently from one activity to the next.
  const float cost = cost_coefficient(type, person_._household._static_properties.income, the_choice_parameters().mode);
  const auto& routing = the_routing_parameters();
  // If the choice model gives no value for the mode, the routing parameters do, with one value for
  // freight vehicles and another for all else.
  return value_of_time(mode, cost, person_._chooser_state.mode_parameters())
      .value_or(is_freight_vehicle(mode) ? routing.VOT_freight : routing.VOT_sov);
}

}  // namespace Person_Components::Implementations
