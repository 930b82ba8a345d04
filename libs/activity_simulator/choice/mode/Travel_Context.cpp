#include "activity_simulator/choice/mode/Travel_Context.h"

#include <algorithm>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/choice/mode/Fixed_Shares.h"
#include "activity_simulator/choice/mode/Reach.h"
#include "activity_simulator/choice/mode/Trip_LOS.h"
#include "activity_simulator/choice/mode/Value_Of_Time.h"
#include "activity_simulator/mover/Own_Car.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Own_Vehicles.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;

constexpr float longest_access_share = 0.75;   // of the whole drive, beyond which nobody changes to transit
constexpr float seconds_to_give_a_ride = 300;  // for which the driver has to be free at the destination
constexpr float shortest_walk_worth_hailing = 900;

bool is_adult(const Owned<Person>& member) { return member->_static_properties.is_of_age(); }

// How another member has got to where they are at that time, NO_MOVE at home. A car or bicycle is where its rider is.
Vehicle_Type_Keys mode_away_from_home(const Person& member, float time) {
  const Activity_Plan* const activity = member._scheduler._previous_activity_plan_by_time(time, true);
  const bool is_away = activity && activity->end_time() > time && activity->destination() != member.home();
  return is_away ? activity->mode() : NO_MOVE;
}

struct Free_Vehicles {
  int cars;
  int bicycles;
};

// Fills in the context of one trip. Every mode is available until a check takes it away.
class Context_Builder {
 public:
  Context_Builder(const Activity_Plan& plan, Travel_Context& trip) : plan_(plan), trip_(trip) {}

  // The order counts: only modes that are still available are routed, and driving to transit takes a car.
  void build() {
    find_the_ends();
    check_own_vehicles();
    if (plan_._Start_Is_Planned()) check_the_next_trip();
    find_level_of_service(plan_, trip_);
    check_the_other_members();
    check_taxis();
    check_transit();
    check_escooters();
    if (has_destination()) _set_parking_cost();
  }

 private:
  void find_the_ends() {
    trip_.start_time = plan_._Start_Is_Planned() ? plan_.start_time() : assumed_start_time();
    if (plan_._Start_Is_Planned()) trip_.previous = person_._scheduler._previous_activity_plan(&plan_);
    trip_.origin = person_._scheduler._previous_location(&plan_);
    trip_.next_location = person_._scheduler._next_location(&plan_);
    trip_.destination = plan_.destination();

    trip_.origin_is_home = trip_.origin == person_.home();
    trip_.destination_mandatory = is_mandatory(plan_._activity_type);
    trip_.previous_mandatory = trip_.previous && is_mandatory(trip_.previous->_activity_type);
    trip_.suburban_end = is_suburban(trip_.origin->_zone->_area_type) ||
                         (has_destination() && is_suburban(trip_.destination->_zone->_area_type));
  }

  // A car that drives itself comes when it is called.
  void check_own_vehicles() {
    const Own_Vehicles own = own_vehicles_for(plan_, *trip_.origin);
    available_.sov = own.car || has_self_driving_car(household_);
    available_.bike = own.bicycle;
  }

  // Who drives to the next activity can come to this one without the car only if there is time to fetch it from home.
  // Transit that is reached on foot is offered all the same.
  void check_the_next_trip() {
    const Activity_Plan* const next = person_._scheduler._next_activity_plan_by_time(trip_.start_time, true);
    const bool drives_on = next && next->planned_mode_or(HOV) == SOV && next->_Location_Is_Planned() &&
                           next->_activity_type != ACTIVITY_TYPES::HOME;
    if (!drives_on) return;
    const auto can_fetch_the_car = [&](Vehicle_Type_Keys mode) {
      return person_._scheduler._Check_Return_Home_Travel_After_Current_Activity(&plan_, mode, next, SOV);
    };
    available_.taxi = available_.hov = available_.household_ride = can_fetch_the_car(SOV);
    available_.drive_to_transit = can_fetch_the_car(PARK_AND_RIDE);
    available_.tnc_and_ride = can_fetch_the_car(TNC_AND_RIDE);
    available_.bike &= can_fetch_the_car(BIKE);
  }

  void check_the_other_members() {
    const ScopedLock lock(household_._lock);
    const auto [cars, bicycles] = left_by_the_others();
    available_.household_ride = available_.household_ride && cars > 0 && has_free_driver();
    if (!trip_.origin_is_home) return;
    available_.sov &= cars > 0 || has_self_driving_car(household_);
    available_.bike &= bicycles > 0;
  }

  Free_Vehicles left_by_the_others() const {
    Free_Vehicles left = {household_._static_properties.vehicles, household_._static_properties.bikes};
    for (const Owned<Person>& member : household_._persons) {
      if (member.get() == &person_) continue;
      const Vehicle_Type_Keys away_by = mode_away_from_home(*member, trip_.start_time);
      left.cars -= takes_own_car(away_by);
      left.bicycles -= away_by == BIKE;
    }
    return left;
  }

  // Only households with two adults or more give rides.
  bool has_free_driver() const {
    const auto is_free = [&](const Owned<Person>& member) {
      return member.get() != &person_ && is_adult(member) &&
             member->_Is_Free(trip_.start_time, trip_.start_time + seconds_to_give_a_ride, trip_.destination);
    };
    return std::ranges::count_if(household_._persons, is_adult) > 1 &&
           std::ranges::any_of(household_._persons, is_free);
  }

  // Where operators are simulated, these alone decide on taxis, whatever the next trip is.
  void check_taxis() {
    if (!the_scenario().use_tnc_system) return;
    const Ride_Hailing_Service* const service = first_service_between(trip_.origin->_zone, trip_.destination->_zone);
    available_.taxi = service != nullptr;
    if (service && service->_excludes_private_cars) available_.sov = available_.hov = available_.household_ride = false;
  }

  void check_transit() {
    const float walk = std::min(trip_.los._walk_acc_egr_time(BUS), trip_.los._walk_acc_egr_time(RAIL));
    trip_.walk_access_distance = the_routing_parameters().walkSpeed * seconds_per_minute * (walk / seconds_per_minute);
    available_.transit = trip_.walk_access_distance < longest_walk_to_transit();

    const bool is_worth_changing =
        trip_.los._auto_acc_egr_time(PARK_AND_RIDE) < longest_access_share * trip_.los._auto_ttime;
    available_.drive_to_transit &= available_.transit && available_.sov && trip_.origin_is_home && is_worth_changing;
    available_.tnc_and_ride &=
        the_scenario().use_tnc_system && walk >= shortest_walk_worth_hailing && !available_.drive_to_transit;
  }

  void check_escooters() {
    available_.micromobility = are_there_escooters(*trip_.origin->_zone, *trip_.destination->_zone) &&
                               !(has_destination() && is_too_far_to_ride(trip_.los));
  }

  void _set_parking_cost() {
    trip_.parking_cost = the_choice_parameters().parking_costs.expected_at(*trip_.destination, plan_.start_time(),
                                                                           plan_.duration() / seconds_per_hour);
  }

  bool has_destination() const { return plan_.location(); }

  const Activity_Plan& plan_;
  const Person& person_ = plan_._person;
  const Household& household_ = person_._household;
  Travel_Context& trip_;
  Available_Modes& available_ = trip_.available;
};

}  // namespace

Travel_Context Define_Travel_Context(const Activity_Plan& plan) {
  Travel_Context trip;
  Context_Builder(plan, trip).build();
  return trip;
}

}  // namespace velmora
