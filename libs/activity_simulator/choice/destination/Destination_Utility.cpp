/*
 * Rates a zone as the place of an activity with a single number, higher being better. The activity
 * type selects one of three formulas, for work, school or the other purposes, a NaN is replaced by
 * a very low value, and the logarithm of the sampling weight is added last. Two tables translate
 * the activity type into a group of coefficients and the industry code into a sector and its land
 * uses. The functions keep no state, so the result depends on the arguments alone.
 */
#include "activity_simulator/choice/destination/Destination_Utility.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ostream>

#include "activity_simulator/choice/Choice_Units.h"

namespace velmora {
namespace {

using enum ACTIVITY_TYPES;
using Purpose = Destination_Purpose;

// The utilities of a zone that has nothing to offer, and of those whose formula gives NaN.
constexpr float nothing_there = -9999999;
// Both fallbacks lie above `nothing_there`, so a zone whose formula fails still ranks before one
// without jobs or pupils.
constexpr float unknown_work = -99999.9f;
constexpr float unknown_other = -9999.9f;

constexpr double least_size = 1e-6;  // keeps the logarithm of an empty zone finite
constexpr int white = 1;
constexpr int black = 2;

// Types that aren't listed are treated as OTHER. Where `own_scale` is set, it replaces the
// _C_DISTANCE of the purpose, while all other coefficients stay shared.
constexpr struct Purpose_Row {
  ACTIVITY_TYPES type;
  Purpose purpose;
  float Destination_Coefficients::*own_scale = nullptr;
} purposes[] = {
    {PICKUP_DROPOFF, Purpose::PICK},
    {OTHER_WORK, Purpose::OTHER_WORK},
    {SERVICE, Purpose::SERVICE},
    {SHOP_OTHER, Purpose::MIN_SHOP},
    {SHOP_MAJOR, Purpose::MAJ_SHOP},
    {EAT_OUT, Purpose::EAT_OUT},
    {RELIGIOUS_CIVIC, Purpose::CIVIC},
    {LEISURE, Purpose::LEISURE},
    {RECREATION, Purpose::LEISURE},
    {SOCIAL, Purpose::SOCIAL},
    {HEALTHCARE, Purpose::OTHER, &Destination_Coefficients::_C_DISTANCE_HEALTHCARE},
    {PERSONAL, Purpose::OTHER, &Destination_Coefficients::_C_DISTANCE_PERSONAL},
    {ERRANDS, Purpose::OTHER, &Destination_Coefficients::_C_DISTANCE_ERRANDS},
};

// The land uses that an industry works in, as bits.
enum Premises { none = 0, shops = 1, mixed = 2, institutions = 4, offices = 8, schools = 16, venues = 32, plants = 64 };

// By census code: a row holds up to its own and above that of the row before.
constexpr struct Industry {
  // The rows have to ascend by this code, because work_utility searches them by bisection. Code
  // 5000 lies above 4590 and not above 5790, so it gets retail with shops and mixed use.
  int last_code;
  Sector sector;
  // A sum of Premises bits. It is an int because `|` on two of these enumerators gives an int.
  int premises;
} industries[] = {
    {0, industrial, plants},
    {290, industrial, none},
    {690, industrial, plants},
    {770, industrial, none},
    {3990, manufacturing, plants},
    {4590, retail, plants},
    {5790, retail, shops | mixed},
    {6069, services, none},
    {6390, industrial, none},
    {7790, services, mixed | institutions | offices},
    {7859, other_sector, schools},
    {7890, government, schools},
    {8290, other_sector, mixed | institutions | offices},
    {8470, other_sector, institutions},
    {8659, other_sector, venues},
    {8690, services, venues},
    {9290, services, shops | mixed},
    {9369, other_sector, institutions},
    {9590, government, institutions},
    {9870, government, none},
    {std::numeric_limits<int>::max(), other_sector, none},
};

float thousands(float count) { return count / 1000; }
float million_square_feet(float square_metres) { return square_feet_of(square_metres / 1e6f); }
// The 1 makes an absent land use count 0, where the logarithm would otherwise be minus infinity.
float log_of_area(float square_metres) { return std::log(square_feet_of(square_metres) + 1); }

// Only the size of the gap counts, not its direction. Equal incomes give 0, and a gap of 999 gives
// log(1000), about 6.9.
float income_difference(const Destination_Seeker& seeker, const Destination_Candidate& zone) {
  return std::log(std::abs(zone.hh_inc_avg - seeker.income) + 1);
}

// The shares are taken as fractions of one: where percent_white is 0.7, a seeker of race `white`
// gets 0.3. Seekers of any other race than the two get the sum of both shares.
float race_difference(const Destination_Seeker& seeker, const Destination_Candidate& zone) {
  if (seeker.race == white) return 1 - zone.percent_white;
  if (seeker.race == black) return 1 - zone.percent_black;
  return zone.percent_white + zone.percent_black;
}

// `utility` plus the six terms of accessibility, one after the other.
template <class Number>
Number with_accessibility(Number utility, const Zone_Coefficients& b, const By_Sector& theta) {
  // Number keeps the precision of the caller, double for the purposes and float for work.
  // Regrouping the sum can change the last digits of the result.
  return utility + b._THETAG * thousands(theta[government]) + b._THETAM * thousands(theta[manufacturing]) +
         b._THETAR * thousands(theta[retail]) + b._THETAS * thousands(theta[services]) +
         b._THETAI * thousands(theta[industrial]) + b._THETAO * thousands(theta[other_sector]);
}

// Adds jobs in thousands and areas in millions of square feet, each weighted by its coefficient.
// The caller takes the logarithm, so the coefficients matter relative to each other and _GAMMA
// scales the whole.
float size_of(const Destination_Candidate& zone, const Purpose_Coefficients& b) {
  const auto jobs = [&](Sector sector) { return thousands(zone.employment[sector]); };
  const Land_Use_Areas& areas = zone.areas;
  return b._BEmRet * jobs(retail) + b._BEmMan * jobs(manufacturing) + b._BEmSer * jobs(services) +
         b._BEmGov * jobs(government) + b._BEmInd * jobs(industrial) +
         b._BArRes * million_square_feet(areas.residential) + b._BArRec * million_square_feet(areas.other) +
         b._BArRet * million_square_feet(areas.retail) + b._BArEnt * million_square_feet(areas.entertainment) +
         b._BArIns * million_square_feet(areas.institutional) + b._BArOff * million_square_feet(areas.office) +
         b._BArMix * million_square_feet(areas.mixed_use) + b._BArSch * million_square_feet(areas.school) +
         b._BEmOth * jobs(other_sector);
}

float purpose_utility(const Destination_Seeker& seeker, const Destination_Candidate& zone,
                      const Destination_Coefficients& coefficients) {
  const auto* const listed = std::ranges::find(purposes, seeker.activity_type, &Purpose_Row::type);
  const Purpose_Row row = listed != std::end(purposes) ? *listed : Purpose_Row{OTHER, Purpose::OTHER};
  const Purpose_Coefficients& b = coefficients.purposes[static_cast<std::size_t>(row.purpose)];
  const float scale = row.own_scale ? coefficients.*row.own_scale : b._C_DISTANCE;

  // The detour term is worked out in float and then widened, so that the rest adds up in double. A
  // size of 0 gives log(1e-6), about -13.8, times _GAMMA; a size below -1e-6 gives NaN, which
  // utility_of_zone replaces.
  const double utility = double{b._BTT * zone.detour * scale} + b._BINCD * income_difference(seeker, zone) +
                         b._BRACED * race_difference(seeker, zone) + b._GAMMA * std::log(size_of(zone, b) + least_size);
  return static_cast<float>(with_accessibility(utility, b, zone.accessibility));
}

float school_utility(const Destination_Candidate& zone, const School_Coefficients& b) {
  // This also keeps the logarithm below from going to minus infinity.
  if (zone.enrolment < 1) return nothing_there;
  // Half of the detour counts, as for work, whereas the other purposes count all of it. With 200
  // pupils, a detour of 20, _BTT of -0.1 and a scale of 1 this is 5.3 - 1 = 4.3.
  return static_cast<float>(std::log(zone.enrolment) + 0.5 * zone.detour * b._BTT * b._C_DISTANCE);
}

// print_terms shares this, so that the printed minutes are those of the formula.
float commute_minutes(const Destination_Candidate& zone, const Work_Coefficients& b) {
  return 0.5f * b._C_DISTANCE * zone.detour;
}

float commute_coefficient(Vehicle_Type_Keys mode, const Work_Coefficients& b) {
  if (mode == Vehicle_Type_Keys::SOV) return b._BTTAUTO;
  return is_transit(mode) ? b._BTTTRAN : b._BTTOTHER;
}

float work_utility(const Destination_Seeker& seeker, const Destination_Candidate& zone, const Work_Coefficients& b) {
  if (zone.employment_total < 1) return nothing_there;

  // The last row holds the greatest int, so the search ends on a row for every code and can be
  // dereferenced.
  const Industry& industry = *std::ranges::lower_bound(industries, seeker.industry, {}, &Industry::last_code);
  // Gives the bonus only if the industry has the bit. For shops | mixed, which is 3, `shops` (1)
  // matches and `offices` (8) doesn't.
  const auto related = [&](Premises premises) { return industry.premises & premises ? b._BLuArea_Related : 0; };
  // In the order of Sector. The two zeros mean that workers in `industrial` and `other_sector` get
  // nothing for jobs in their own sector.
  const By_Sector own_jobs = {b._BEmRet, b._BEmMan, b._BEmSer, b._BEmGov, 0, 0};
  float unrelated_jobs = 0;
  float unrelated_accessibility = 0;
  for (std::size_t sector = 0; sector < own_jobs.size(); ++sector) {
    if (sector == industry.sector) continue;
    // A negative count is taken as none, so that it can't cancel the jobs of another sector.
    unrelated_jobs += thousands(std::max(zone.employment[sector], 0.0f));
    unrelated_accessibility += thousands(zone.accessibility[sector]);
  }

  const Land_Use_Areas& areas = zone.areas;
  // Areas enter as logarithms here, not as parts of a size as in purpose_utility. Mixed use,
  // schools and industrial areas have no coefficient of their own and count only for industries
  // that work in them.
  const float utility =
      commute_coefficient(seeker.mode, b) * commute_minutes(zone, b) +
      thousands(own_jobs[industry.sector] * zone.employment[industry.sector]) + b._BEmUnrelated * unrelated_jobs +
      b._BHOME * zone.is_home_zone + b._BArRes * log_of_area(areas.residential) + b._BArRec * log_of_area(areas.other) +
      (b._BArRet + related(shops)) * log_of_area(areas.retail) +
      (b._BArEnt + related(venues)) * log_of_area(areas.entertainment) +
      (b._BArIns + related(institutions)) * log_of_area(areas.institutional) +
      (b._BArOff + related(offices)) * log_of_area(areas.office) + related(mixed) * log_of_area(areas.mixed_use) +
      related(schools) * log_of_area(areas.school) + related(plants) * log_of_area(areas.industrial);
  // The accessibility of a foreign sector counts twice, by its own _THETA and again in the sum
  // that _THETA_UR weighs.
  return with_accessibility(utility, b, zone.accessibility) + b._THETA_UR * unrelated_accessibility;
}

float or_if_nan(float utility, float instead) { return std::isnan(utility) ? instead : utility; }

float utility_of_zone(const Destination_Seeker& seeker, const Destination_Candidate& zone,
                      const Destination_Coefficients& b) {
  if (is_work(seeker.activity_type)) return or_if_nan(work_utility(seeker, zone, b.work), unknown_work);
  // The school type is used as an index only here, as it has a meaning only for SCHOOL.
  if (seeker.activity_type == SCHOOL)
    return or_if_nan(school_utility(zone, b.schools[static_cast<std::size_t>(seeker.school_type)]), unknown_other);
  return or_if_nan(purpose_utility(seeker, zone, b), unknown_other);
}

}  // namespace

float destination_utility(const Destination_Seeker& seeker, const Destination_Candidate& candidate,
                          const Destination_Coefficients& coefficients) {
  // In a logit model a weight w turns exp(u) into w * exp(u), so a zone with weight 4 counts like
  // four such zones. The weight has to be above 0: the check for NaN is already past, and 0 would
  // give minus infinity.
  return utility_of_zone(seeker, candidate, coefficients) + std::log(candidate.sampling_weight);
}

void print_terms(std::ostream& stream, const Destination_Seeker& seeker, Vehicle_Type_Keys next_mode,
                 const Destination_Candidate& zone, const Destination_Coefficients& coefficients) {
  using Areas = Land_Use_Areas;
  // For work the minutes are halved and scaled as in the formula; for all else this is the plain
  // detour, before any scale. `next_mode` is printed only and has no part in the utility.
  stream << ", ttime_deflected="
         << (is_work(seeker.activity_type) ? commute_minutes(zone, coefficients.work) : zone.detour)
         << ", mode =" << static_cast<int>(seeker.mode) << ", next_mode =" << static_cast<int>(next_mode)
         << ", inc_diff =" << income_difference(seeker, zone) << ", race_diff =" << race_difference(seeker, zone);
  // Only the first entry names the pair type, and the others take it over. The values are in
  // millions of square feet even for work, whose formula uses logarithms instead.
  for (const auto& [label, area] : {std::pair("res", &Areas::residential),
                                    {"rec", &Areas::other},
                                    {"ret", &Areas::retail},
                                    {"ent", &Areas::entertainment},
                                    {"ins", &Areas::institutional},
                                    {"off", &Areas::office},
                                    {"mix", &Areas::mixed_use},
                                    {"sch", &Areas::school}})
    stream << ", area_" << label << " =" << million_square_feet(zone.areas.*area);
  // Printed as they are, so a negative count shows up here although work_utility takes it as 0
  // among the unrelated jobs.
  for (const auto& [label, sector] : {std::pair("oth", other_sector),
                                      {"ind", industrial},
                                      {"gov", government},
                                      {"srv", services},
                                      {"man", manufacturing},
                                      {"ret", retail}})
    stream << ", emp_" << label << " =" << thousands(zone.employment[sector]);
  for (const auto& [label, sector] : {std::pair(" thetag", government),
                                      {"thetam", manufacturing},
                                      {"thetar", retail},
                                      {"thetas", services},
                                      {"thetai", industrial},
                                      {"thetao", other_sector}})
    stream << ", " << label << " =" << thousands(zone.accessibility[sector]);
}

}  // namespace velmora
