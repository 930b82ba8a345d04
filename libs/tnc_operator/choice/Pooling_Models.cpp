/*
 * Decides for one request whether its passenger pools. The request is wrapped in a Ride, which
 * gathers the passenger's profile and both zones and converts skims, fares and densities to the
 * units of the coefficients. The model chosen by name then sums a linear utility from it. Three
 * models turn that into a logit share and compare it with a random draw; the willingness model
 * just looks at the sign. The coefficients are only read here, and the one thing that the decision
 * changes in the chooser is an atomic count of warnings.
 */
#include "tnc_operator/choice/Pooling_Models.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/World.h"
#include "repository/Keyed_Random.h"
#include "scenario_manager/Scenario.h"
#include "tnc_operator/Opening_Hours.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/TNC_Request.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace velmora {
namespace {

// Codes of the table "Person" and of the activities.
constexpr int male = 1;
// The models differ in how they use the codes: kx counts only this one as female, while zy counts
// everyone who isn't coded male.
constexpr int female = 2;
constexpr int white = 1;
// Compared by "greater than", so that code 17 itself doesn't count, but 18 does. The same holds
// for the degree below.
constexpr int high_school = 17;
constexpr int associate_degree = 20;
constexpr int unemployed = 3;
constexpr int not_in_labour_force = 6;
constexpr int commutes_alone[] = {1, 7, 8};
constexpr int commutes_without_vehicle[] = {0, 9, 10, 11};
constexpr int no_activity_work_or_school[] = {-1, 2, 3, 4, 22};
constexpr int urgent_activities[] = {2, 3, 4, 8, 9, 22};

constexpr float lowest_income = 1000;  // by which a fare is divided, as in the choice of a mode

bool is_one_of(int code, std::span<const int> codes) { return std::ranges::find(codes, code) != codes.end(); }

// The share of one of two alternatives; `advantage` is its utility less that of the other.
float logit_share(float advantage) { return 1 / (1 + std::exp(-advantage)); }

// A request as the models see it.
struct Ride {
  // Needs a request with a person, as the profile is taken from it; _Calculate_TNC_Pooling_Choice
  // answers the others before. The request and the zones are held by reference and have to outlive
  // the ride.
  explicit Ride(TNC_Request& request)
      : request(request),
        who(request._person->profile()),
        origin(*the_network()._zones_by_index.at(request._origin_zone)),
        destination(*the_network()._zones_by_index.at(request._destination_zone)) {}

  // Endless where the skims know no road.
  float fare(float minutes, float miles) const {
    // The fare strategy takes seconds: 12 minutes are passed as 720. The price is that of the
    // service type already set in the request.
    return request._operator->_strategies.fare->_get_fare(request, request._service_type, 60 * minutes, miles);
  }
  // Looked up for the present moment, so the same zones can give other values later in the run.
  LOS_Value skims() const { return the_network()._skimming_faculty->_Get_LOS(&origin, &destination, velmora::now()); }
  float skimmed_minutes() const { return skims()._travel_time(Vehicle_Type_Keys::SOV) / 60; }
  // A zone without area has a density of 0, which avoids a division by zero.
  float per_square_mile(int count) const { return origin._area == 0 ? 0 : count / origin.area_in_square_miles(); }

  float pooled_extra_minutes() const {
    const auto& table = the_network()._zone_hourly_tables.pooled_extra_time;
    // Without feedback or a table, the detour time of the origin zone stands in, whatever the
    // destination. It is in seconds, whereas the value from the table is used as minutes without
    // conversion.
    if (!the_scenario().tnc_feedback || table.empty()) return origin._tnc_detour_time / 60;
    return table.at(origin._internal_id).at(destination._internal_id)[hour_of_run(now())];
  }

  double draw() const {
    constexpr std::uint64_t apart_from_other_draws = 0x706F6F6C696E67;
    // Keyed by seed, passenger and iteration instead of being taken from a shared sequence, so
    // that the order in which workers handle requests doesn't matter.
    return keyed_random(the_scenario().seed, apart_from_other_draws, request._passenger_id,
                        World::Instance().iteration());
  }

  TNC_Request& request;
  const Passenger_Profile who;
  const Zone& origin;
  const Zone& destination;
};

// The utility is that of riding alone.
bool _Calculate_ZoneBased_Pooling_Choice(const Zone_Based_Coefficients& b, const Ride& ride) {
  const Zone& zone = ride.origin;
  // The routed time of the passenger, not the skimmed one that kx and zy use.
  const float minutes = ride.who.routed_travel_time / 60;
  const double miles = ride.request._od_distance;
  const float hour = clock_hour();
  // A zone without households counts as size 0. Otherwise, 500 persons in 200 households give 2.5.
  const double household_size =
      zone._pop_households == 0 ? 0 : static_cast<double>(zone._pop_persons) / zone._pop_households;
  // In thousands: 5,000 persons per square mile give 5.
  const double density = ride.per_square_mile(zone._pop_persons) / 1000.0;
  // Shares become percentages, as the coefficients expect: 0.08 gives 8. The product of this and
  // `young` is used below as well.
  const double carless = 100.0 * zone._percent_zero_vehicles;
  const double young = 100.0 * zone._percent_age_18_to_34;
  const double utility =
      b._B_CONSTANT + b._B_TRIP_DIST * miles + b._B_TRIP_TT * minutes +
      b._B_TRIP_COST * ride.fare(minutes, ride.request._od_distance) + b._B_PEAK_AM * (hour >= 7 && hour < 10) +
      b._B_PEAK_PM * (hour >= 14 && hour < 18) + b._B_POP_DENS * density + b._B_HH_SIZE * household_size +
      b._B_PCT_NONWHITE * 100.0 * (1 - zone._percent_white) + b._B_PCT_BACHELORS * 100.0 * zone._percent_bachelors +
      b._B_PCT_UNEMPLOYED * 100.0 * zone._percent_unemployed + b._B_PCT_ZEROVEHS * carless +
      b._B_PCT_AGE18TO34 * young + b._B_HH_INC * zone._hh_inc_avg + b._B_PCT_AGE18TO34XZEROVEHS * carless * young +
      b._B_MM_NETWORK_DENSITY * zone._mm_link_density + b._B_PED_NETWORK_DENSITY * zone._ped_link_density +
      b._B_PCT_POPDENSXPEDNTWKDENS * zone._ped_link_density * density;
  // The share is that of riding alone, so pooling takes the draws from it upwards. At a utility of
  // 0 the share is 0.5, and a draw of 0.7 pools. Turning the comparison round would swap the two
  // alternatives.
  return ride.draw() >= logit_share(static_cast<float>(utility));
}

// No draw is taken: the same passenger in the same conditions gets the same answer.
bool is_willing_to_pool(const WTP_Coefficients& b, const Ride& ride) {
  const Passenger_Profile& who = ride.who;
  // The lower bound belongs to the band and the upper one doesn't: 75,000 counts, 125,000 doesn't.
  const bool middle_income = who.household_income >= 75'000 && who.household_income < 125'000;
  const float utility = b._B_WTP_TT_DIFF * ride.pooled_extra_minutes() + b._B_WTP_CONSTANT +
                        b._B_WTP_HH_WORKER_INDICATOR * (who.household_workers > 0) + b._B_WTP_AGE * who.age +
                        b._B_WTP_LICENSE_INDICATOR * (who.age >= 18) + b._B_WTP_HH_INC_INDICATOR * middle_income +
                        b._B_WTP_EDUC_INDICATOR * (who.education > associate_degree) +
                        b._B_WTP_POPDENS * ride.per_square_mile(ride.origin._pop_persons) +
                        b._B_WTP_EMPLYDENS * ride.per_square_mile(ride.origin._employment_total);
  // A utility of exactly 0 means no.
  return utility > 0;
}

bool _Calculate_KX_Pooling_Choice(const KX_Coefficients& b, const Ride& ride) {
  const Passenger_Profile& who = ride.who;
  const bool is_female = who.gender == female;
  const float minutes = ride.skimmed_minutes();
  // One fare, that of the direct ride, goes into both utilities. It moves the choice only as far
  // as the cost weights of the two alternatives differ.
  const double fare = ride.fare(minutes, ride.skims()._auto_distance);
  // Sums an attitude from the traits of the passenger. Number of children counts by the child, the
  // other traits as 0 or 1.
  const auto attitude = [&who](const KX_Coefficients::Attitude& a) -> double {
    return a._ASC + a._AGE_40 * (who.age < 40) + a._BACH * (who.education > associate_degree) +
           a._MINORITY * (who.race != white) + a._NUM_CHILD * who.household_children;
  };
  // The floor keeps the divisor at 1 or more, so that no income or a negative one can't upset the
  // cost term. A fare of 20 at an income of 50,000 gives 20 / 50 = 0.4, and at an income of 0 it
  // gives 20.
  const float income = std::max(who.household_income, lowest_income) / 1000;
  const auto utility_of = [&](const KX_Coefficients::Alternative& a, float ride_minutes) {
    // The terms for automated and unstaffed vehicles have no condition: every ride is taken to be
    // both. Waiting is converted from seconds to minutes.
    return a._TRAVEL_COST_INC * fare / income + a._TRAVEL_COST * fare + a._TRAVEL_TIME_MINUTE * ride_minutes +
           a._WAIT_TIME * ride.origin._tnc_wait_time / 60 + a._AV + a._UNSTAFFED_VEH +
           (a._AV_TECH_SAFETY_AND_AV + a._AV_TECH_SAFETY_AND_UNSTAFFED) * attitude(b._AV_TECH_SAFETY) +
           a._FEMALE_AND_UNSTAFFED * is_female;
  };
  // Pooling takes the direct time plus the extra minutes, and alone carries the constant and the
  // remaining attitudes.
  const double pooled =
      utility_of(b.pooled, ride.pooled_extra_minutes() + minutes) + b._ASC_POOLED + b._FEMALE_POOLED * is_female +
      b._TRIP_PUR_POOLED * is_one_of(who.activity_type, no_activity_work_or_school) +
      b._LV_COVID_SEVERITY_POOLED * attitude(b._COVID_SEVERITY) +
      b._LV_RIDEHAILING_RISK_POOLED * attitude(b._RIDEHAILING_RISK) + b._LV_RESP_PPE_POOLED * attitude(b._RESP_PPE) +
      b._LV_SOCIAL_INTER_POOLED * attitude(b._SOCIAL_INT) + b._LV_SHARING_BEH_POOLED * attitude(b._SHARING_BEH) +
      b._LV_SOCIAL_NORMS_POOLED * attitude(b._SOCIAL_NORMS) + b._LV_PRIVACY_POOLED * attitude(b._PRIVACY);
  // Only the difference of the utilities matters. If pooling is ahead by 1, its share is about
  // 0.73, and draws below that pool.
  return logit_share(static_cast<float>(pooled - utility_of(b.solo, minutes))) > ride.draw();
}

// The age bands overlap, so that two coefficients may count for one person.
float zy_utility_of_person(const ZY_Coefficients& b, const Passenger_Profile& who) {
  // Both ends belong to the band. A passenger of 50 thus gets the weights of 45 to 54 and of 35 to
  // 54 added up.
  const auto aged = [&who](int from, int to) { return who.age >= from && who.age <= to; };
  const bool is_senior = who.age >= 65;
  const bool is_out_of_work = who.employment == not_in_labour_force;
  // A household without adults counts as having one, so that it needs a vehicle to pass. Two
  // adults with one vehicle don't pass.
  const bool has_car_for_each = who.household_vehicles >= std::max(who.household_adults, 1);
  // The education terms add up: a code above 20 is also above 17 and gets both weights. Of the two
  // vehicle terms exactly one counts, and of the three employment terms at most one; the
  // unemployed get none.
  return b._ZY_INCOME * (who.household_income / 1000) + b._ZY_GEN_FEMA * (who.gender != male) +
         b._ZY_AGE_65 * is_senior + b._ZY_AGE_55 * aged(54, 64) + b._ZY_AGE_45 * aged(45, 54) +
         b._ZY_AGE_35 * aged(35, 54) + b._ZY_AGE_25 * aged(25, 34) + b._ZY_EDU_SC * (who.education > high_school) +
         b._ZY_EDU_UNI * (who.education > associate_degree) +
         b._ZY_EMPL_POO * (who.employment != unemployed && !is_out_of_work) +
         b._ZY_EMPL_KX * (is_out_of_work && !is_senior) + b._ZY_EMPL_RET * (is_out_of_work && is_senior) +
         b._ZY_VPA_LESS * !has_car_for_each + b._ZY_VPA_ONE * has_car_for_each +
         b._ZY_CHILD_ONE * (who.household_children == 1) + b._ZY_CHILD_TWO * (who.household_children >= 2) +
         b._ZY_TRANS_SO * is_one_of(who.journey_to_work_mode, commutes_alone) +
         b._ZY_TRANS_NV * is_one_of(who.journey_to_work_mode, commutes_without_vehicle);
}

bool _Calculate_ZY_Pooling_Choice(const ZY_Coefficients& b, const Ride& ride) {
  // The area is divided by a million to get square kilometres: 5,000 persons on 2,000,000 give
  // 2,500. A zone without area gets 0 and so falls into the lowest density band below.
  const double per_square_kilometre = ride.origin._area == 0 ? 0 : ride.origin._pop_persons / (ride.origin._area / 1e6);
  const float minutes = ride.skimmed_minutes();
  if (std::abs(minutes) < std::numeric_limits<float>::min())
    Log::warn("Travel time cannot be 0, expecting arithmetic error crash.");
  // Relative to the direct ride: 6 extra minutes on 20 give 0.3.
  const float detour = ride.pooled_extra_minutes() / minutes;
  const bool is_urgent = is_one_of(ride.who.activity_type, urgent_activities);
  // 1 while prescreening is off and 0 while it is on, which removes both terms that use it.
  const float unscreened = 1 - b._PRESCREENING_ON;
  // A density above 10,000 gets neither of the two weights and is the reference. `_ZY_SIZE_MED`
  // has no condition and works like a second constant.
  const float utility = zy_utility_of_person(b, ride.who) + b._ZY_LIV_RU * (per_square_kilometre <= 100) +
                        b._ZY_LIV_SUB * (per_square_kilometre > 100 && per_square_kilometre <= 10'000) +
                        b._ZY_PUR_URG * is_urgent + b._ZY_TOD_NIGH * (clock_hour() >= 18) + b._ZY_SIZE_MED +
                        b._ZY_TRIP_LEN_MED * (minutes < 15) + b._ZY_TRIP_LEN_LONG * (minutes > 15 && minutes <= 25) +
                        b._ZY_X_TIME_P_M * detour + b._ZY_COST_SAV_M * b._ZY_DEFAULT_POOLING_DISCOUNT +
                        b._ZY_PR_NOPRE_M * unscreened +
                        b._ZY_GEN_PRESCRENN_INTERACTION * unscreened * (ride.who.gender != male) +
                        b._ZY_URG_TTP_INTERACTION * is_urgent * detour + b._ZY_Constant_M;
  return logit_share(utility) > ride.draw();
}

}  // namespace

}  // namespace velmora

namespace TNC_Operator_Components::Implementations {

// Hands the ride to the one model whose name was read, with that model's own coefficients.
bool Pooling_Models::_Calculate_TNC_Pooling_Choice(TNC_Request& request) {
  constexpr int most_warnings = 4;
  // Has to come before the Ride, whose constructor reads the person.
  if (!request._person) return request._pooled;
  const Ride ride(request);
  if (_model_name == "zonebased") return _Calculate_ZoneBased_Pooling_Choice(zonebased, ride);
  if (_model_name == "wtp") return is_willing_to_pool(wtp, ride);
  if (_model_name == "kx") return _Calculate_KX_Pooling_Choice(kx, ride);
  if (_model_name != "zy") THROW_FATAL_ERROR("Uninitialized pooling model, defaulting to no individual-based pooling");
  // The count goes up only for households without adults, as the first test guards the second. It
  // is atomic since several workers may get here at once; after four warnings the log stays quiet,
  // but the choice goes on.
  if (ride.who.household_adults == 0 && ++_num_warnings <= most_warnings)
    Log::warn("Pooling chooser using household with no adults.");
  return _Calculate_ZY_Pooling_Choice(zy, ride);
}

}  // namespace TNC_Operator_Components::Implementations
