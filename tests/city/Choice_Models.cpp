/*
 * Writes the model files of a test city and shapes its zones and locations so that the models find
 * differences to choose by. Fixed tables are literals; those with a block for each purpose are
 * generated as text and closed by a literal. Each text goes into the city's files and its name
 * into the scenario. Jobs and land use follow the distance from the middle, and the kinds of
 * school alternate from zone to zone. Zones and locations must exist beforehand, because their
 * fields are only filled in here.
 */
#include "city/Choice_Models.h"

#include <array>
#include <cmath>
#include <sstream>
#include <utility>

namespace city {
namespace {

// An hour in a car is worth $18 to a household with $60,000 a year.
constexpr const char* mode_choice = R"({
  "from home to work or school": {
    "HBW_ASC_Auto": 0, "HBW_ASC_GetRide": -3.6, "HBW_ASC_GetRide_HH": -3.4, "HBW_ASC_Bike": -3.6, "HBW_ASC_Walk": -2.0,
    "HBW_ASC_Taxi": -5.0, "HBW_ASC_PT_Walk": -1.4, "HBW_ASC_PT_PnR": -3.0, "HBW_ASC_Rail_Walk": -1.0,
    "HBW_ASC_Rail_PnR": -2.5, "HBW_ASC_TNC_AND_RIDE": -3.5, "HBW_PT_Walk_In_Suburbs": -0.5,
    "HBW_bIVTT_tncAcEg": -0.025, "HBW_bInitWait_TransferTime_tncXit": -0.05
  },
  "from home to other places": {
    "HBO_ASC_Auto": 0, "HBO_ASC_GetRide": -2.4, "HBO_ASC_GetRide_HH": -2.0, "HBO_ASC_Bike": -3.0, "HBO_ASC_Walk": -1.0,
    "HBO_ASC_Taxi": -3.5, "HBO_ASC_PT_Walk": -1.2, "HBO_ASC_PT_PnR": -3.5, "HBO_ASC_Rail_Walk": -0.9,
    "HBO_ASC_Rail_PnR": -3.0, "HBO_ASC_TNC_AND_RIDE": -3.5, "HBO_PT_Walk_In_Suburbs": -0.7,
    "HBO_bIVTT_tncAcEg": -0.025, "HBO_bInitWait_TransferTime_tncXit": -0.05
  },
  "not from home": {
    "NHB_ASC_Auto": 0, "NHB_ASC_GetRide": -2.4, "NHB_ASC_GetRide_HH": -2.8, "NHB_ASC_Bike": 3.0, "NHB_ASC_Walk": -0.8,
    "NHB_ASC_Taxi": -3.2, "NHB_ASC_PT_Walk": -1.2, "NHB_ASC_PT_PnR": -4.0, "NHB_ASC_Rail_Walk": -0.9,
    "NHB_ASC_Rail_PnR": -4.0, "NHB_ASC_TNC_AND_RIDE": -3.5, "NHB_PT_Walk_In_Suburbs": -0.7
  },
  "a minute": {
    "b_IVTT_Auto": -0.03, "b_IVTT_GetRide": -0.035, "b_IVTT_Bike": -0.08, "b_IVTT_Walk": -0.07, "b_IVTT_Taxi": -0.035,
    "b_IVTT_PT": -0.025, "b_IVTT_Rail": -0.02, "b_Wait_PT": -0.05, "b_Wait_Rail": -0.04, "b_Wait_Taxi": -0.06,
    "bTT_multiplier_suburb": 1.2
  },
  "a dollar, times the logarithm of the income": {"b_Monetary_Cost": -1.1, "b_Monetary_Cost_Mandatory": -0.9},
  "the person": {
    "b_female_bike": -0.5, "b_Age_Bike": 0.5, "b_Age_GetRide": 0.2, "b_Age_PT_Walk": 0.3, "b_Age_Rail_Walk": 0.3,
    "b_Age_Taxi": 0.4, "b_Age_Walk": 0.2, "b_EduBachGradProf_Bike": 0.4, "b_EduBachGradProf_Taxi": 0.3,
    "b_EduBachGradProf_Walk": 0.2, "b_Has_Household_Vehicle_Taxi": -0.8, "b_Has_License_GetDrive_HH": -0.2,
    "b_Has_License_Taxi": -0.2
  },
  "the destination": {
    "b_ActivityDensityAtDestBG_Bike": 0.5, "b_ActivityDensityAtDestBG_PT_PnR": 1.0,
    "b_ActivityDensityAtDestBG_PT_Walk": 1.0, "b_ActivityDensityAtDestBG_Rail_PnR": 1.0,
    "b_ActivityDensityAtDestBG_Taxi": 0.5, "b_RoadNtwkDensityAtDestBG_Auto": -0.1,
    "b_RoadNtwkDensityAtDestBG_Bike": 0.1, "b_RoadNtwkDensityAtDestBG_GetRide": -0.1,
    "b_RoadNtwkDensityAtDestBG_GetRide_HH": -0.1, "b_RoadNtwkDensityAtDestBG_Taxi": 0.1,
    "b_RoadNtwkDensityAtDestBG_Walk": 0.2
  }
}
)";

// No JSON object by itself: destination_choice() opens the brace and leaves a comma before this
// text, which closes the object.
constexpr const char* work_and_school_destinations = R"(
  "work": {
    "BTTAUTO_WORK": -0.1, "BTTTRAN_WORK": -0.05, "BTTOTHER_WORK": -0.12, "C_DISTANCE_WORK": 1, "BHOME_WORK": 0.3,
    "BEmRet_WORK": 1.5, "BEmGov_WORK": 1.5, "BEmMan_WORK": 1.5, "BEmSer_WORK": 1.5, "BEmUnrelated_WORK": 0.6,
    "BArRes_WORK": -0.01, "BArRec_WORK": 0, "BArRet_WORK": 0.02, "BArEnt_WORK": 0.01, "BArIns_WORK": 0.02,
    "BArOff_WORK": 0.05, "BLuArea_Related_WORK": 0.03, "THETAG_WORK": 0, "THETAM_WORK": 0, "THETAR_WORK": 0,
    "THETAS_WORK": 0, "THETAI_WORK": 0, "THETAO_WORK": 0, "THETA_UR_WORK": 0
  },
  "school": {
    "BTT_EDUCATION_PREK": -0.4, "BTT_EDUCATION_K_8": -0.4, "BTT_EDUCATION_9_12": -0.25, "BTT_EDUCATION_POSTSEC": -0.1,
    "C_DISTANCE_EDUCATION_PREK": 1, "C_DISTANCE_EDUCATION_K_8": 1, "C_DISTANCE_EDUCATION_9_12": 1,
    "C_DISTANCE_EDUCATION_POSTSEC": 1
  },
  "types of the purpose OTHER": {"C_DISTANCE_HEALTHCARE": 0.7, "C_DISTANCE_PERSONAL": 1, "C_DISTANCE_ERRANDS": 1.2}
}
)";

// A unit of distance or fee weighs the same on the street and in a garage, so the other terms
// decide between two equal options. Urgency, for one, takes 0.3 off the street and adds 0.2 to
// garages, a swing of 0.5.
constexpr const char* parking_choice = R"({
  "on the street": {
    "Const_OS": 0.8, "B_OS_dist": -3.0, "B_OS_fee": -0.25, "B_OS_age_60p": -0.2, "B_OS_female": -0.1,
    "B_OS_hhsize": 0.05, "B_OS_depart_pk": -0.3, "B_OS_urg": -0.3, "B_OS_emp_dens": -0.15, "B_OS_pop_dens": -0.05
  },
  "garages": {
    "lambda_G": 0.8, "B_G_dist": -3.0, "B_G_fee": -0.25, "B_G_age_60p": 0.1, "B_G_female": 0.1, "B_G_hhsize": 0,
    "B_G_depart_pk": 0.1, "B_G_urg": 0.2, "B_G_emp_dens": 0.05, "B_G_pop_dens": 0
  }
}
)";

// Each term of travel time or occupancy takes about 3.5 off its period, which the constants give back. The morning peak
// has none: PARTY_JOINT, which holds for whoever goes alone, serves as one. Work and school have only these.
constexpr const char* period_shifts = R"(
  "shifts": {
    "S_AMPEAK_PARTY_JOINT": 7.5, "S_AMPEAK_AGE_60": 0.2, "S_AMPEAK_FLEX_DURATION": -0.1, "S_AMPEAK_FLEX_START": -0.1,
    "S_AMPEAK_HH_WORKERS": 0.1, "S_AMPEAK_TT": -0.02,
    "S_AMOFFPEAK_CONSTANT": 12.4, "S_AMOFFPEAK_MODE_PASSENGER": 0.2, "S_AMOFFPEAK_STUDENT_FULLTIME": -0.5,
    "S_AMOFFPEAK_WORK_PARTTIME": 0.3, "S_AMOFFPEAK_OCCUPANCY": -1.5, "S_AMOFFPEAK_TT": -0.02, "S_AMOFFPEAK_TTV": -0.1,
    "S_PMOFFPEAK_CONSTANT": 7.9, "S_PMOFFPEAK_INCOME_LOW": 0.2, "S_PMOFFPEAK_MODE_TRANSIT": 0.2,
    "S_PMOFFPEAK_OCCUPANCY": -1.5, "S_PMOFFPEAK_TT": -0.02,
    "S_PMPEAK_CONSTANT": 6.9, "S_PMPEAK_FLEX_START": 0.1, "S_PMPEAK_HH_WORKERS": 0.2, "S_PMPEAK_INCOME_HIGH": 0.2,
    "S_PMPEAK_WORK_FULLTIME": 0.6, "S_PMPEAK_OCCUPANCY": -1.5, "S_PMPEAK_TT": -0.02,
    "S_EVENING_CONSTANT": 3.5, "S_EVENING_DEGREE_COLLEGE": 0.2, "S_EVENING_INCOME_LOW": -0.1, "S_EVENING_TELEWORK": 0.2,
    "S_EVENING_TT": -0.02
  }
}
)";

// Keys join term and purpose, such as BTT_PICK with -0.2. Ten more minutes of detour take 2 off a
// zone's utility for PICK but 0.8 for OTHER_WORK, which therefore reaches farther.
std::string destination_choice() {
  struct Purpose {
    const char* name;
    double minute;  // of the detour
    double shops;   // the weights of retail, services and homes in a zone's size
    double services;
    double homes;
  };
  std::ostringstream text;
  text << "{\n  \"choice_set_size\": 40,";
  for (const Purpose& purpose : {Purpose{"PICK", -0.2, 0.2, 0.5, 0.1},
                                 {"OTHER_WORK", -0.08, 0.5, 1, 0},
                                 {"SERVICE", -0.15, 0.5, 1, 0},
                                 {"MIN_SHOP", -0.2, 1, 0.1, 0},
                                 {"MAJ_SHOP", -0.1, 1, 0, 0},
                                 {"EAT_OUT", -0.15, 1, 0.5, 0},
                                 {"CIVIC", -0.12, 0.1, 0.3, 0.1},
                                 {"LEISURE", -0.1, 0.3, 0.3, 0.05},
                                 {"SOCIAL", -0.1, 0.1, 0.1, 0.3},
                                 {"OTHER", -0.14, 0.5, 1, 0.02}}) {
    // The zeros of BRACED and the THETA terms take race and accessibility out of the choice. GAMMA
    // dampens the size of a zone: twice the size adds 0.8 * ln 2 = 0.55, not 0.69.
    const std::pair<const char*, double> terms[] = {{"BTT", purpose.minute},
                                                    {"C_DISTANCE", 1},
                                                    {"BINCD", -0.02},
                                                    {"BRACED", 0},
                                                    {"GAMMA", 0.8},
                                                    {"BEmRet", purpose.shops},
                                                    {"BEmMan", 0.02},
                                                    {"BEmSer", purpose.services},
                                                    {"BEmGov", 0.1},
                                                    {"BEmInd", 0.02},
                                                    {"BEmOth", 0.05},
                                                    {"BArRes", purpose.homes},
                                                    {"BArRec", 0.02},
                                                    {"BArRet", purpose.shops / 2},
                                                    {"BArEnt", 0.1},
                                                    {"BArIns", 0.05},
                                                    {"BArOff", 0.02},
                                                    {"BArMix", 0.05},
                                                    {"BArSch", 0.02},
                                                    {"THETAG", 0},
                                                    {"THETAM", 0},
                                                    {"THETAR", 0},
                                                    {"THETAS", 0},
                                                    {"THETAI", 0},
                                                    {"THETAO", 0}};
    text << "\n  \"" << purpose.name << "\": {";
    const char* separator = "";
    // The exchange returns the empty separator once and a comma from then on, so no comma precedes
    // the first term or follows the last.
    for (const auto& [name, value] : terms)
      text << std::exchange(separator, ",") << "\n    \"" << name << '_' << purpose.name << "\": " << value;
    // The comma is right after the last purpose too, since the literal appended below goes on with
    // another key.
    text << "\n  },";
  }
  return text.str() + work_and_school_destinations;
}

std::string timing_choice() {
  // The rows of constants follow this order. A period added here lengthens Constants, and a row
  // that isn't extended silently gets 0 for it.
  constexpr std::array periods = {"AMPEAK", "AMOFFPEAK", "PMOFFPEAK", "PMPEAK", "EVENING", "NIGHT"};
  using Constants = std::array<double, periods.size()>;
  // The gaps between periods matter, not the level: by_day puts PMPEAK 5 above AMPEAK, while late
  // has PMPEAK and EVENING even at 2. The shifts come on top.
  constexpr Constants by_day = {-3.5, 0, 1.2, 1.5, -0.5, -5};
  constexpr Constants all_day = {-4, -0.3, 1, 2, 1, -5};
  constexpr Constants late = {-5, -1.5, 0.3, 2, 2, -4};
  std::ostringstream text;
  text << '{';
  for (const auto& [purpose, constants] : {std::pair("EAT_OUT", late),
                                           {"ERRANDS", by_day},
                                           {"HEALTHCARE", by_day},
                                           {"LEISURE", late},
                                           {"PERSONAL", by_day},
                                           {"RELIGIOUS", all_day},
                                           {"SERVICE", by_day},
                                           {"SHOP_MAJOR", all_day},
                                           {"SHOP_OTHER", all_day},
                                           {"SOCIAL", late}}) {
    text << "\n  \"" << purpose << "\": {";
    for (std::size_t period = 0; period < periods.size(); ++period)
      text << (period ? "," : "") << "\n    \"C_" << periods[period] << '_' << purpose << "\": " << constants[period];
    text << "\n  },";
  }
  // The shifts continue the object after the last comma and close it. With 3.47 off for each term,
  // their constants leave 12.4 - 10.4 = 2 for AMOFFPEAK, 7.9 - 6.9 = 1 for PMOFFPEAK and about 0
  // for PMPEAK and EVENING.
  return text.str() + period_shifts;
}

// Starts every ten minutes, the fewer the farther from the usual hour, each with a short, a usual and a long stay.
std::string start_times() {
  // Hours are decimals of the clock, 5.5 for 5:30, while the stay is in minutes.
  struct Habit {
    const char* type;
    double first_hour;
    double usual_hour;
    double last_hour;
    int minutes;
  };
  std::ostringstream text;
  text << "activity_type,start,duration,weight\n";
  for (const Habit& habit : {Habit{"WORK", 5.5, 7.8, 10, 480},
                             {"PART_WORK", 7, 9, 14, 240},
                             {"WORK AT HOME", 7, 8.5, 11, 420},
                             {"3", 8, 11, 16, 90},
                             {"SCHOOL", 7.2, 7.8, 8.5, 390},
                             {"HOME", 6, 17, 22, 120},
                             {"SHOP-MAJOR", 8, 15, 20, 50},
                             {"SHOP-OTHER", 7, 16, 21, 25},
                             {"SERVICE", 8, 12, 19.5, 30},
                             {"HEALTHCARE", 8, 11, 18, 60},
                             {"PERSONAL", 8, 13, 19.5, 40},
                             {"ERRANDS", 8, 13, 19.5, 20},
                             {"PICKUP-DROPOFF", 7, 8, 19, 5},
                             {"EAT OUT", 7, 18.5, 21.5, 60},
                             {"RELIGIOUS-CIVIC", 8, 17, 20, 90},
                             {"LEISURE", 8, 18.5, 21, 100},
                             {"RECREATION", 6, 17.5, 20.5, 75},
                             {"SOCIAL", 8, 18.5, 21, 120},
                             {"OTHER", 7, 13, 21, 45}}) {
    // WORK runs from 330 to 600 minutes in 28 starts, which makes 84 rows with three stays each.
    // The last hour is a start only if the steps meet it: SCHOOL goes from 432 to 502 and skips
    // 510.
    for (double start = habit.first_hour * 60; start <= habit.last_hour * 60; start += 10) {
      // The whole range of a type spans 3 units of offset, so long and short ranges fall off
      // alike. WORK at 7:30 has (7.5 - 7.8) / 4.5 * 3 = -0.2 and the weight 1 + 100 * exp(-0.04) =
      // 97; at 10:00 it has 1.47 and 13.
      const double offset = (start / 60 - habit.usual_hour) / (habit.last_hour - habit.first_hour) * 3;
      // The 1 in the weight keeps far-off starts possible: PICKUP-DROPOFF at 19:00 would otherwise
      // round to 0 and not be drawn. Stays are rounded to minutes, so its 5 become 4, 5 and 6.
      for (const double length : {0.8, 1.0, 1.15})
        text << habit.type << ',' << std::lround(start) << ',' << std::lround(habit.minutes * length) << ','
             << std::lround(1 + 100 * std::exp(-offset * offset)) << '\n';
    }
  }
  return text.str();
}

// 1 in the middle of the city, 0 at its corners.
float centrality(const Grid& grid, const io::Zone& zone) {
  // This is half a side of the city, in the units of zone.x and zone.y. Dividing by half the
  // diagonal gives 0.5 to a zone halfway to a corner.
  const double half = grid.zones_per_side() * grid.zone_size * Grid::block / 2;
  return static_cast<float>(1 - std::hypot(zone.x - half, zone.y - half) / std::hypot(half, half));
}

void take_census(io::Zone& zone, float centrality) {
  // A multiple of 20 lets the shares below divide without a remainder and add up to the total.
  // Centrality 0.5 gives 5 + 23.75, cut to 28, so 560 jobs: 224 in services, 112 in retail and
  // four times 56. The range is from 100 at a corner to 2000 in the middle.
  const int jobs = 20 * static_cast<int>(5 + 95 * centrality * centrality);
  zone.employment_total = jobs;
  zone.employment_services = jobs * 8 / 20;
  zone.employment_retail = jobs * 4 / 20;
  zone.employment_government = zone.employment_manufacturing = zone.employment_industrial = zone.employment_other =
      jobs / 10;
  // Population and income are the same everywhere, so zones differ by their jobs, land use and
  // position.
  zone.pop_households = 400;
  zone.pop_persons = 1000;
  zone.hh_inc_avg = 60000;
  // Homes take 60 percent of the area at a corner and 20 in the middle. With offices, shops and
  // six uses of 3 percent each, the sum stays between 68 and 78 percent, so the parts fit into the
  // zone.
  zone.residential_area = zone.area * (0.6f - 0.4f * centrality);
  zone.office_area = zone.retail_area = zone.area * 0.15f * centrality;
  zone.entertainment_area = zone.institutional_area = zone.mixed_use_area = zone.school_area = zone.industrial_area =
      zone.other_area = zone.area * 0.03f;
}

void add_schools(City& city) {
  constexpr std::array land_uses = {"EDUCATION_K_8", "EDUCATION_9_12", "EDUCATION_PREK", "HIGHER_EDUCATION"};
  const Grid& grid = city.grid;
  for (io::Location& location : city.rows<io::Location>()) {
    const int x = static_cast<int>(location.x / Grid::block);
    const int y = static_cast<int>(location.y / Grid::block);
    // The school stands in the first row of its zone, one spacing along x from the zone's first
    // location. Its kind is the parity of the zone's column plus twice that of its row, so two by
    // two zones have all four, with HIGHER_EDUCATION where both are odd.
    if (x % grid.zone_size == grid.location_spacing && y % grid.zone_size == 0)
      location.land_use = land_uses[x / grid.zone_size % 2 + y / grid.zone_size % 2 * 2];
  }
  for (const char* land_use : land_uses) city.rows<io::Land_Use>().push_back({land_use, false, true, true, false, ""});
  // All four names contain EDUCATION, so one pattern finds every school. The statement has to run
  // after the locations are stored with their new land use.
  city.sql.emplace_back(
      "UPDATE location_attributes SET enrolments = 300 WHERE location IN (SELECT location FROM Location WHERE land_use "
      "LIKE '%EDUCATION%')");
}

void add_file(City& city, const char* key, const std::string& name, std::string text) {
  // The scenario holds JSON text, so the name needs its own quotes here, while the key in
  // city.files goes without them.
  city.scenario[key] = '"' + name + '"';
  city.files[name] = std::move(text);
}

}  // namespace

// Call it once for a city: a second call would replace the files but append the land uses again.
void add_choice_models(City& city) {
  // With an income of 60000 a dollar weighs -1.1 / ln 60000 = -0.1, so 60 minutes in a car at
  // -0.03 are worth 1.8 / 0.1 = 18 dollars. A change to either coefficient moves this value.
  add_file(city, "mode_choice_model_file", "mode_choice.json", mode_choice);
  add_file(city, "destination_choice_model_file", "destination_choice.json", destination_choice());
  add_file(city, "parking_choice_model_file", "parking_choice.json", parking_choice);
  add_file(city, "timing_choice_model_file", "timing_choice.json", timing_choice());
  add_file(city, "activity_start_time_model_file_name", "start_times.csv", start_times());
  for (io::Zone& zone : city.rows<io::Zone>()) take_census(zone, centrality(city.grid, zone));
  add_schools(city);
}

}  // namespace city
