/*
 * Fills a trip's times, costs and distances from one of two sources. With a destination it copies
 * the skims for the start time and, if the scenario asks, refreshes them with routes; without one
 * it takes the averages of the origin's zone for the period of the day. Either way the record is
 * reset first, and the modes that park at a station are struck out at the end if the person
 * couldn't get back by them.
 */
#include "activity_simulator/choice/mode/Trip_LOS.h"

#include <cmath>

#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/choice/Zone_Averages.h"
#include "activity_simulator/choice/mode/Reach.h"
#include "activity_simulator/choice/mode/Routed_LOS.h"
#include "activity_simulator/persons/Person.h"
#include "core/Fatal_Error.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;

// Transit to which one drives has to bring one back to the car, too.
bool can_return_by(Vehicle_Type_Keys mode, const Activity_Plan& plan) {
  return plan._person._scheduler._Can_I_Return_Home_By_Mode_From_Current_Tour(&plan, mode);
}

void refresh_from_the_router(const Activity_Plan& plan, Travel_Context& trip) {
  Available_Modes& available = trip.available;
  if (available.sov) available.sov = Update_Auto_LOS_From_Router(trip);
  // The order of the tests spares searches: a mode is routed only if it is wanted and can bring
  // the person home again. One that fails is struck out even where the skims had it, so a trip
  // that starts away from home loses the last three modes.
  for (const auto& [mode, wanted] : {std::pair(BUS, true),
                                     {RAIL, true},
                                     {PARK_AND_RIDE, trip.origin_is_home && available.drive_to_transit},
                                     {PARK_AND_RAIL, trip.origin_is_home && available.drive_to_transit},
                                     {TNC_AND_RIDE, trip.origin_is_home && available.tnc_and_ride}})
    if (!(wanted && can_return_by(mode, plan) && Update_LOS_From_Router(trip, mode)))
      trip.los._set_mode_to_unavailable(mode);
}

void take_the_skims(const Activity_Plan& plan, Travel_Context& trip) {
  trip.los.Copy(the_network()._skimming_faculty->_Get_LOS(trip.origin, trip.destination, trip.start_time));
  if (the_scenario().use_router_on_mode_choice) refresh_from_the_router(plan, trip);
  trip.walk_distance = trip.bike_distance = distance_without_car(trip.los);
}

Day_Period period_at(float time) {
  if (std::isnan(time))
    THROW_FATAL_ERROR(
        "start time for current activity does not fall in any time-periods defined for this run. Please check "
        "definition of 'time_of_day_period_endpoint_hours' in scenario file.");
  const auto is_before = [clock = time_of_day(the_scenario(), time)](int endpoint) {
    return clock < the_scenario().time_of_day_period_endpoint_hours[endpoint].value() * seconds_per_hour;
  };
  // A period includes its first moment but not its endpoint. With endpoints 6, 9, 15 and 19, nine
  // o'clock isn't before 9 but is before 15, so it is offpeak; 5:59 and 19:00 are both night.
  if (is_before(0) || !is_before(3)) return Day_Period::night;
  if (is_before(1)) return Day_Period::ampeak;
  return is_before(2) ? Day_Period::offpeak : Day_Period::pmpeak;
}

void take_the_zone_averages(Travel_Context& trip) {
  const auto record_of = [](const Service_Averages& s) {
    return Transit_LOS{s.ivtt, s.walk_ovtt, s.auto_ovtt, s.wait, s.fare, s.transfers};
  };
  const Zone& zone = *trip.origin->_zone;
  const Period_Averages averages = zone.averages(period_at(trip.start_time));
  for (const Vehicle_Type_Keys mode : {BUS, RAIL, PARK_AND_RIDE, PARK_AND_RAIL})
    trip.los.GetTransitLOS(mode) = record_of(*service_of(averages, mode));
  trip.los.GetTransitLOS(TNC_AND_RIDE) = record_of(averages.pnr);
  trip.los._auto_ttime = averages.ttime_auto;
  trip.los._auto_cost = averages.cost_auto;
  trip.los._auto_distance = meters_to_miles(zone._avg_distance);
  // The averages are times, but the trip holds metres, so the routing speeds turn them back: 600 s
  // at 1.4 m/s make 840 m.
  trip.walk_distance = zone._avg_walk_ttime * the_routing_parameters().walkSpeed;
  trip.bike_distance = zone._avg_bike_ttime * the_routing_parameters().bikeSpeed;
}

}  // namespace

void find_level_of_service(const Activity_Plan& plan, Travel_Context& trip) {
  trip.los._reset();
  plan.location() ? take_the_skims(plan, trip) : take_the_zone_averages(trip);
  // Routed trips have met this test in refresh_from_the_router(); plain skims and zone averages
  // meet it only here.
  for (const Vehicle_Type_Keys mode : {PARK_AND_RIDE, PARK_AND_RAIL})
    if (trip.los.GetTransitLOS(mode) && !can_return_by(mode, plan)) trip.los._set_mode_to_unavailable(mode);
}

}  // namespace velmora
