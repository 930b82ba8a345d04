#include "activity_simulator/choice/mode/Travel_Context.h"

#include <algorithm>
#include <cmath>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/choice/Zone_Averages.h"
#include "activity_simulator/choice/mode/Fixed_Shares.h"
#include "activity_simulator/choice/mode/Routed_LOS.h"
#include "activity_simulator/choice/mode/Value_Of_Time.h"
#include "activity_simulator/mover/Own_Car.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Own_Vehicles.h"
#include "core/Fatal_Error.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;

constexpr float longest_access_share = 0.75;   // of the whole drive, beyond which nobody changes to transit
constexpr float seconds_to_give_a_ride = 300;  // for which the driver has to be free at the destination
constexpr float shortest_walk_worth_hailing = 900;

bool is_adult(const Owned<Person>& member) { return member->_static_properties.is_of_age(); }

// The mode by which another member is away at that time. A car or bicycle stays there too; at home it is free.
Vehicle_Type_Keys mode_away_from_home(const Person& member, float time) {
  const Activity_Plan* const activity = member._scheduler._previous_activity_plan_by_time(time, true);
  const bool is_away = activity && activity->_Start_Is_Planned() && activity->end_time() > time &&
                       activity->destination() != member.home();
  return is_away ? activity->planned_mode_or(HOV) : NO_MOVE;
}

Day_Period period_at(float time) {
  if (std::isnan(time))
    THROW_FATAL_ERROR(
        "start time for current activity does not fall in any time-periods defined for this run. Please check "
        "definition of 'time_of_day_period_endpoint_hours' in scenario file.");
  const auto bound = [](int i) {
    return the_scenario().time_of_day_period_endpoint_hours[i].value() * seconds_per_hour;
  };
  const float clock = time_of_day(the_scenario(), time);
  if (clock < bound(0) || clock >= bound(3)) return Day_Period::night;
  if (clock < bound(1)) return Day_Period::ampeak;
  return clock < bound(2) ? Day_Period::offpeak : Day_Period::pmpeak;
}

Transit_LOS record_of(const Service_Averages& s) {
  return {s.ivtt, s.walk_ovtt, s.auto_ovtt, s.wait, s.fare, s.transfers};
}

bool are_there_escooters(const Zone& from, const Zone& to) {
  const std::vector<bool>& served = the_network()._escooter_service_zones;
  return the_scenario().use_micromobility && !served.empty() && served[from._internal_id] && served[to._internal_id];
}

// The metres of the way on foot or by bicycle, which is more direct than the one by road.
float distance_without_car(const Auto_LOS& road) {
  constexpr double detour_of_roads = 1.414;
  return miles_to_meters(static_cast<float>(road._auto_distance / detour_of_roads));
}

// E-scooters are routed along the roads.
bool is_too_far_to_ride(const Auto_LOS& road) {
  return miles_to_meters(road._auto_distance) > the_routing_parameters().bikeThreshold;
}

// The steps depend on their order: some give back a mode that an earlier one took away.
class Context_Builder {
 public:
  Context_Builder(const Person& person, const Activity_Plan& plan, Travel_Context& context)
      : person_(person), household_(person._household), plan_(plan), trip_(context), available_(context.available) {}

  void build() {
    find_the_ends();
    check_what_is_at_hand();
    if (plan_._Start_Is_Planned()) check_the_next_trip();
    find_level_of_service();
    check_access_to_transit();
    check_the_other_members();
    check_ride_hailing();
    check_escooters();
    _set_parking_cost();
  }

 private:
  void find_the_ends() {
    trip_.start_time = plan_._Start_Is_Planned() ? plan_.start_time() : assumed_start_time();
    if (plan_._Start_Is_Planned()) trip_.previous = person_._scheduler._previous_activity_plan(&plan_);
    trip_.origin = or_home(person_._scheduler._previous_location(&plan_));
    trip_.next_location = or_home(person_._scheduler._next_location(&plan_));
    trip_.destination = plan_.destination();

    trip_.origin_is_home = trip_.origin == person_.home();
    trip_.destination_mandatory = is_mandatory(plan_._activity_type);
    trip_.previous_mandatory = trip_.previous && is_mandatory(trip_.previous->_activity_type);
    trip_.suburban_end = is_suburban(trip_.origin->_zone->_area_type) ||
                         (has_destination() && is_suburban(trip_.destination->_zone->_area_type));
  }

  void check_what_is_at_hand() {
    const Own_Vehicles own = own_vehicles_for(plan_, *trip_.origin);
    available_.sov = own.car;
    available_.bike = own.bicycle;
    available_.household_ride =
        household_._static_properties.vehicles > 0 && std::ranges::count_if(household_._persons, is_adult) > 1;
  }

  // Who drives to the next activity can come by another mode only with time to fetch the car. Transit reached on foot
  // is decided later, and by the walk alone.
  void check_the_next_trip() {
    const Activity_Plan* const next = person_._scheduler._next_activity_plan_by_time(trip_.start_time, true);
    if (!next || next->planned_mode_or(HOV) != SOV || !next->_Location_Is_Planned() ||
        next->_activity_type == ACTIVITY_TYPES::HOME)
      return;
    const auto can_fetch_the_car = [&](Vehicle_Type_Keys mode) {
      return person_._scheduler._Check_Return_Home_Travel_After_Current_Activity(&plan_, mode, next, SOV);
    };
    if (!can_fetch_the_car(SOV)) available_.taxi = available_.hov = available_.household_ride = false;
    available_.drive_to_transit &= can_fetch_the_car(PARK_AND_RIDE);
    available_.tnc_and_ride &= can_fetch_the_car(TNC_AND_RIDE);
    available_.bike &= can_fetch_the_car(BIKE);
  }

  void find_level_of_service() {
    if (has_destination())
      take_the_skims();
    else
      take_the_zone_averages();
    for (const Vehicle_Type_Keys mode : {PARK_AND_RIDE, PARK_AND_RAIL})
      if (trip_.los.GetTransitLOS(mode) && !can_return_by(mode)) trip_.los._set_mode_to_unavailable(mode);
  }

  void take_the_skims() {
    trip_.los.Copy(the_network()._skimming_faculty->_Get_LOS(trip_.origin, trip_.destination, trip_.start_time));
    if (the_scenario().use_router_on_mode_choice) refresh_from_the_router();
    trip_.walk_distance = trip_.bike_distance = distance_without_car(trip_.los);
  }

  void refresh_from_the_router() {
    if (available_.sov) has_road_ = available_.sov = Update_Auto_LOS_From_Router(trip_);
    const auto refresh = [&](Vehicle_Type_Keys mode, bool wanted) {
      if (!(wanted && can_return_by(mode) && Update_LOS_From_Router(trip_, mode)))
        trip_.los._set_mode_to_unavailable(mode);
    };
    refresh(BUS, true);
    refresh(RAIL, true);
    refresh(PARK_AND_RIDE, trip_.origin_is_home && available_.drive_to_transit);
    refresh(PARK_AND_RAIL, trip_.origin_is_home && available_.drive_to_transit);
    refresh(TNC_AND_RIDE, trip_.origin_is_home && available_.tnc_and_ride);
  }

  void take_the_zone_averages() {
    const Zone& zone = *trip_.origin->_zone;
    const Period_Averages averages = zone.averages(period_at(trip_.start_time));
    for (const Vehicle_Type_Keys mode : {BUS, RAIL, PARK_AND_RIDE, PARK_AND_RAIL})
      trip_.los.GetTransitLOS(mode) = record_of(*service_of(averages, mode));
    trip_.los.GetTransitLOS(TNC_AND_RIDE) = record_of(averages.pnr);
    trip_.los._auto_ttime = averages.ttime_auto;
    trip_.los._auto_cost = averages.cost_auto;
    trip_.los._auto_distance = meters_to_miles(zone._avg_distance);
    trip_.walk_distance = zone._avg_walk_ttime * the_routing_parameters().walkSpeed;
    trip_.bike_distance = zone._avg_bike_ttime * the_routing_parameters().bikeSpeed;
  }

  void check_access_to_transit() {
    trip_.walk_access_distance =
        the_routing_parameters().walkSpeed * seconds_per_minute * (shortest_walk_access() / seconds_per_minute);
    available_.transit = trip_.walk_access_distance < longest_walk_to_transit();
    available_.drive_to_transit &=
        available_.transit && trip_.origin_is_home &&
        trip_.los._auto_acc_egr_time(PARK_AND_RIDE) < longest_access_share * trip_.los._auto_ttime;
  }

  void check_the_other_members() {
    int free_cars = household_._static_properties.vehicles;
    int free_bicycles = household_._static_properties.bikes;
    bool driver_is_free = false;
    const ScopedLock lock(household_._lock);
    for (const Owned<Person>& member : household_._persons) {
      if (member.get() == &person_) continue;
      const Vehicle_Type_Keys away_by = mode_away_from_home(*member, trip_.start_time);
      free_cars -= takes_own_car(away_by);
      free_bicycles -= away_by == BIKE;
      if (available_.household_ride && !driver_is_free && is_adult(member))
        driver_is_free =
            member->_Is_Free(trip_.start_time, trip_.start_time + seconds_to_give_a_ride, trip_.destination);
    }
    available_.household_ride &= free_cars > 0 && driver_is_free;
    if (trip_.origin_is_home) {
      available_.sov &= free_cars > 0;
      available_.bike &= free_bicycles > 0;
    }
    // A car that drives itself comes when it is called.
    available_.sov = available_.sov || (has_road_ && has_self_driving_car(household_));
  }

  void check_ride_hailing() {
    const bool are_there_taxis = the_scenario().use_tnc_system;
    const Ride_Hailing_Service* const service =
        are_there_taxis ? first_service_between(trip_.origin->_zone, trip_.destination->_zone) : nullptr;
    available_.taxi = service != nullptr;
    available_.tnc_and_ride &= are_there_taxis;
    if (service && service->_excludes_private_cars) available_.sov = available_.hov = available_.household_ride = false;
    available_.drive_to_transit &= available_.sov;
    if (shortest_walk_access() < shortest_walk_worth_hailing || available_.drive_to_transit)
      available_.tnc_and_ride = false;
  }

  void check_escooters() {
    available_.micromobility = are_there_escooters(*trip_.origin->_zone, *trip_.destination->_zone) &&
                               !(has_destination() && is_too_far_to_ride(trip_.los));
  }

  // Who doesn't know yet where to go can't mind what parking costs there.
  void _set_parking_cost() {
    if (!has_destination()) return;
    trip_.parking_cost = the_choice_parameters().parking_costs.expected_at(*trip_.destination, plan_.start_time(),
                                                                           plan_.duration() / seconds_per_hour);
  }

  bool has_destination() const { return plan_.location(); }
  Activity_Location* or_home(Activity_Location* location) const { return location ? location : person_.home(); }
  bool can_return_by(Vehicle_Type_Keys mode) const {
    return person_._scheduler._Can_I_Return_Home_By_Mode_From_Current_Tour(&plan_, mode);
  }
  float shortest_walk_access() const {
    return std::min(trip_.los._walk_acc_egr_time(BUS), trip_.los._walk_acc_egr_time(RAIL));
  }

  const Person& person_;
  const Household& household_;
  const Activity_Plan& plan_;
  Travel_Context& trip_;
  Available_Modes& available_;
  bool has_road_ = true;  // unless the router has found none
};

}  // namespace

Travel_Context Define_Travel_Context(const Person& person, const Activity_Plan& plan) {
  Travel_Context context;
  context.los._reset();
  Context_Builder(person, plan, context).build();
  return context;
}

bool is_in_reach(Vehicle_Type_Keys mode, const Zone& from, const Zone& to, float time) {
  if (mode != WALK && mode != MICROM_NODOCK) return true;
  const Auto_LOS road =
      the_network()._skimming_faculty->_GetSkimTableForTime(time).by_car(from._internal_id, to._internal_id);
  if (mode == MICROM_NODOCK) return are_there_escooters(from, to) && !is_too_far_to_ride(road);
  return distance_without_car(road) < the_routing_parameters().walkThreshold;
}

float longest_walk_to_transit() {
  return std::max(the_routing_parameters().rail_walkThreshold, the_routing_parameters().walkThreshold);
}

bool is_work_or_school_of(const Person& person, const Activity_Location* location) {
  return location == person._properties.work_location() || location == person._properties.school_location();
}

}  // namespace velmora
