// From a trip's context to the terms of its utilities.
#include <algorithm>
#include <cmath>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/choice/mode/Travel_Context.h"
#include "activity_simulator/choice/mode/Value_Of_Time.h"
#include "activity_simulator/persons/Person.h"
#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;

// Miles an hour.
constexpr float walking_speed = 2.8f;
constexpr float cycling_speed = 13;
constexpr float speed_to_the_station = 20;

constexpr float station_parking_fee = 1.5;
constexpr float minutes_of_a_hopeless_ride = 1000;
// Inclusive: 34 counts as under 35.
constexpr int oldest_young_adult = 34;

// 625 / 16764 is 60 / 1609.344, the minutes of an hour over the metres of a mile. A mile on foot,
// 1609.344 m at 2.8 miles an hour, takes 21.4 minutes.
float minutes_for(float metres, float miles_per_hour) { return metres / miles_per_hour * 625 / 16764; }

void refuse_negative_start(const Activity_Plan& plan, float start_time) {
  const float minutes = start_time / seconds_per_minute;
  if (!(minutes < 0)) return;
  plan.Display_Activity("negative ");
  THROW_FATAL_ERROR("ModeChoice: start time for activity is less than 0.0: " << minutes << " mins, "
                                                                             << std::floor(minutes / minutes_per_hour));
}

// The origin decides first: a trip from elsewhere is NHB even if its destination is mandatory.
Trip_Purpose purpose_of(const Travel_Context& trip) {
  if (!trip.origin_is_home) return NHB;
  return trip.destination_mandatory ? HBW : HBO;
}

float cost_per_mile(const Person& person) {
  // The vehicle held by the person's mover sets the cost. Without one it is the scenario's fuel
  // price over its efficiency: 3 / 25 gives 0.12 a mile.
  if (person._mover._car.vehicle()) return person._mover._car.vehicle()->characteristics().operating_cost_per_mile;
  return the_scenario().fuel_price / the_scenario().fuel_efficiency;
}

float minutes_until_pick_up(const Zone& zone, float time) {
  const auto& tables = the_network()._tnc_wait_tables;
  if (!the_scenario().tnc_feedback || tables.empty()) return zone._tnc_wait_time / seconds_per_minute;
  // The longer of the hour's two waits counts. The tables' entries are used as they stand, while
  // the zone's own wait is converted from seconds.
  const auto& [first, second] = tables[zone._internal_id];
  return std::max(first[hour_of_run(time)], second[hour_of_run(time)]);
}

// Whether too many have asked in vain for a ride to or from transit at this hour.
bool rides_to_transit_fail(const Travel_Context& trip) {
  const Scenario& scenario = the_scenario();
  if (!scenario.tnc_feedback) return false;
  const auto fail_in = [&](const auto& table, const Zone& zone) {
    if (table.empty()) return false;
    const Ride_Success& rides = table[zone._internal_id][hour_of_run(trip.start_time)];
    // Both limits are strict, and a few failed requests don't condemn a zone: with cutoffs of 0.5
    // and 10, a share of 0.4 is a failure after 11 attempts but not after 10.
    return rides.share < scenario.fmlm_success_prop_cutoff && rides.attempts > scenario.fmlm_min_attempts_cutoff;
  };
  const auto& tables = the_network()._zone_hourly_tables;
  // One bad end is enough. The origin's zone is looked up for the first mile, the destination's
  // for the last. Even then it counts only if a service is found between the zones and has
  // _log_tnc_and_ride set.
  if (!fail_in(tables.first_mile, *trip.origin->_zone) && !fail_in(tables.last_mile, *trip.destination->_zone))
    return false;
  const Ride_Hailing_Service* const service = first_service_between(trip.origin->_zone, trip.destination->_zone);
  return service && service->_log_tnc_and_ride;
}

float activity_density(const Zone& zone) {
  const float acres =
      acres_of(zone._entertainment_area + zone._industrial_area + zone._institutional_area + zone._mixed_use_area +
               zone._office_area + zone._residential_area + zone._retail_area + zone._school_area);
  // The floor of one acre keeps a zone without such land from dividing by zero. Counts of 6000 in
  // sum on 30 acres give 6 / 10 = 0.6.
  return static_cast<float>(zone._pop_households + zone._employment_total) / 1000 / (std::max(acres, 1.0f) / 3);
}

float road_density(const Zone& zone) {
  const float square_miles = zone.area_in_square_miles();
  // Road miles count twice: 10 miles in 2 square miles give 20 / 2 / 100 = 0.1. A zone without
  // area gets 0 instead of a division by zero.
  return square_miles > 0 ? 2 * meters_to_miles(zone._road_length) / square_miles / 100 : 0;
}

void describe_car_trip(const Activity_Plan& plan, const Travel_Context& trip, Trip_Variables& x) {
  const Scenario& scenario = the_scenario();
  const float minutes = trip.los._auto_ttime / seconds_per_minute;
  const float miles = trip.los._auto_distance;
  x.auto_time = minutes * _Value_of_Travel_Time_Adjustment(SOV, trip.start_time, plan, *trip.origin, *trip.destination);
  x.parking_cost = trip.parking_cost;
  x.toll = trip.los._auto_cost;
  x.operating_cost = cost_per_mile(plan._person) * miles;
  x.taxi_time = minutes * scenario.rideshare_vott_adjustment;
  x.taxi_wait = minutes_until_pick_up(*trip.origin->_zone, trip.start_time);
  // The toll is part of the fare, so x.toll has to be set before this. The fare is charged on the
  // plain minutes, not on those weighted by an adjustment.
  x.taxi_fare = miles * scenario.rideshare_cost_per_mile + scenario.rideshare_base_fare +
                scenario.rideshare_cost_per_minute * minutes + x.toll;
}

void describe_transit_trips(const Activity_Plan& plan, const Travel_Context& trip, Trip_Variables& x) {
  const LOS_Value& los = trip.los;
  // The factor for BUS serves all five transit modes, and touches only the minutes in the vehicle,
  // not those of walking, waiting or driving.
  const float adjustment =
      _Value_of_Travel_Time_Adjustment(BUS, trip.start_time, plan, *trip.origin, *trip.destination);
  const auto by = [&](Vehicle_Type_Keys mode) {
    Transit_Variables ride = {.in_vehicle = los._ivttime(mode) * adjustment / seconds_per_minute,
                              .walk = los._walk_acc_egr_time(mode) / seconds_per_minute,
                              .wait = los._wait_time(mode) / seconds_per_minute,
                              .drive = los._auto_acc_egr_time(mode) / seconds_per_minute,
                              .transfers = transfer_minutes(los._transfers(mode)),
                              .cost = los._fare(mode)};
    // 12 minutes of driving at 20 miles an hour are 4 miles; at 0.2 dollars a mile they add 0.80
    // to the fare, and the parking fee adds another 1.50.
    if (is_drive_to_transit(mode))
      ride.cost = ride.cost + station_parking_fee +
                  ride.drive * speed_to_the_station * cost_per_mile(plan._person) / minutes_per_hour;
    return ride;
  };
  x.bus = by(BUS);
  x.rail = by(RAIL);
  x.park_and_ride = by(PARK_AND_RIDE);
  x.park_and_rail = by(PARK_AND_RAIL);
  x.tnc_and_ride = by(TNC_AND_RIDE);
  x.tnc_and_ride.cost += los._auto_cost;
  // The 1000 minutes replace the drive only after by() has set the cost, so they burden the time
  // of the ride and not its price.
  x.tnc_and_ride.drive = rides_to_transit_fail(trip) ? minutes_of_a_hopeless_ride
                                                     : x.tnc_and_ride.drive * the_scenario().tncandride_vott_adjustment;
}

}  // namespace

// Origin and destination mustn't be null; while the destination is open, home has to stand in for
// it. The start time is checked before anything is worked out. The terms of person, zone, walking
// and cycling are set in place, then the two helpers add those of car, taxi and transit.
Trip_Variables trip_variables(const Activity_Plan& plan, const Travel_Context& trip) {
  refuse_negative_start(plan, trip.start_time);
  const Person_Static_Properties& who = plan._person._static_properties;
  const auto& household = plan._person._household._static_properties;
  Trip_Variables x = {
      .purpose = purpose_of(trip),
      .in_suburbs = trip.suburban_end,
      .cost_coefficient = cost_coefficient(plan._activity_type, household.income, the_choice_parameters().mode),
      .walk_time = minutes_for(trip.walk_distance, walking_speed),
      .bike_time = minutes_for(trip.bike_distance, cycling_speed),
      .activity_density = activity_density(*trip.destination->_zone),
      .road_density = road_density(*trip.destination->_zone),
      .has_degree = who.education >= who.bachelors_degree,
      .female = !who.is_male(),
      .under_35 = who.age <= oldest_young_adult,
      .has_household_vehicle = household.vehicles > 0,
  };
  describe_car_trip(plan, trip, x);
  describe_transit_trips(plan, trip, x);
  return x;
}

}  // namespace velmora
