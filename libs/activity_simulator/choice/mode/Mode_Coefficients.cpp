/*
 * Tables pair the name of each coefficient with the struct member that holds it, and both reading
 * and printing walk these tables. `read` fills a whole `Mode_Coefficients`, including the shared
 * drawn parameters inside it, while each output operator prints one table of the struct it is
 * given. A new coefficient therefore needs a member in the header and a row here; without the row
 * it would keep its initial value. The order of the rows is also the order of the printed terms.
 */
#include "activity_simulator/choice/mode/Mode_Coefficients.h"

#include <ostream>

#include "scenario_manager/Coefficient_File.h"

namespace velmora {
namespace {

// `read` goes through this table once per purpose, each time with another prefix, so a row stands
// for three numbers. The names themselves carry no purpose, so a printed `Mode_Constants` doesn't
// tell which one it belongs to.
constexpr std::array constant_rows = {
    QUENDAR_COEFFICIENT(Mode_Constants, ASC_Bike),      QUENDAR_COEFFICIENT(Mode_Constants, ASC_Auto),
    QUENDAR_COEFFICIENT(Mode_Constants, ASC_GetRide),   QUENDAR_COEFFICIENT(Mode_Constants, ASC_GetRide_HH),
    QUENDAR_COEFFICIENT(Mode_Constants, ASC_Walk),      QUENDAR_COEFFICIENT(Mode_Constants, ASC_Taxi),
    QUENDAR_COEFFICIENT(Mode_Constants, ASC_PT_Walk),   QUENDAR_COEFFICIENT(Mode_Constants, ASC_PT_PnR),
    QUENDAR_COEFFICIENT(Mode_Constants, ASC_Rail_Walk), QUENDAR_COEFFICIENT(Mode_Constants, ASC_Rail_PnR),
};

constexpr std::array time_rows = {
    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_IVTT_Bike),    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_IVTT_Auto),
    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_IVTT_GetRide), QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_IVTT_Walk),
    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_IVTT_Taxi),    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_IVTT_PT),
    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_IVTT_Rail),    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_Wait_PT),
    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_Wait_Rail),    QUENDAR_COEFFICIENT(Drawn_Mode_Parameters, b_Wait_Taxi),
};

// The names already hold their purpose, so `read` passes no prefix. The in-vehicle and wait terms
// have no NHB row, because `terms_of` in Mode_Utility.cpp uses the HBW numbers for those trips.
// The suburban multiplier starts at 1, which leaves bus times as they are; 0 would drop them from
// the utility.
constexpr std::array purpose_rows = {
    QUENDAR_COEFFICIENT(Mode_Coefficients, HBW_ASC_TNC_AND_RIDE),
    QUENDAR_COEFFICIENT(Mode_Coefficients, HBO_ASC_TNC_AND_RIDE),
    QUENDAR_COEFFICIENT(Mode_Coefficients, NHB_ASC_TNC_AND_RIDE),
    QUENDAR_COEFFICIENT(Mode_Coefficients, HBW_PT_Walk_In_Suburbs),
    QUENDAR_COEFFICIENT(Mode_Coefficients, HBO_PT_Walk_In_Suburbs),
    QUENDAR_COEFFICIENT(Mode_Coefficients, NHB_PT_Walk_In_Suburbs),
    QUENDAR_COEFFICIENT(Mode_Coefficients, HBW_bIVTT_tncAcEg),
    QUENDAR_COEFFICIENT(Mode_Coefficients, HBO_bIVTT_tncAcEg),
    QUENDAR_COEFFICIENT(Mode_Coefficients, HBW_bInitWait_TransferTime_tncXit),
    QUENDAR_COEFFICIENT(Mode_Coefficients, HBO_bInitWait_TransferTime_tncXit),
    QUENDAR_COEFFICIENT(Mode_Coefficients, bTT_multiplier_suburb, 1),
};

constexpr std::array common_rows = {
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Monetary_Cost),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Monetary_Cost_Mandatory),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_female_bike),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Age_Bike),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Age_GetRide),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Age_PT_Walk),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Age_Rail_Walk),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Age_Taxi),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Age_Walk),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_EduBachGradProf_Bike),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_EduBachGradProf_Taxi),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_EduBachGradProf_Walk),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_ActivityDensityAtDestBG_Bike),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_ActivityDensityAtDestBG_PT_PnR),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_ActivityDensityAtDestBG_PT_Walk),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_ActivityDensityAtDestBG_Rail_PnR),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_ActivityDensityAtDestBG_Taxi),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_RoadNtwkDensityAtDestBG_Auto),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_RoadNtwkDensityAtDestBG_Bike),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_RoadNtwkDensityAtDestBG_GetRide),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_RoadNtwkDensityAtDestBG_GetRide_HH),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_RoadNtwkDensityAtDestBG_Taxi),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_RoadNtwkDensityAtDestBG_Walk),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Has_Household_Vehicle_Taxi),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Has_License_GetDrive_HH),
    QUENDAR_COEFFICIENT(Mode_Coefficients, b_Has_License_Taxi),
};

// `member` is a pointer to a member, so one loop serves all three structs. Each term begins with
// its separator, so that several sets can be chained behind other output.
template <class Set, class Rows>
std::ostream& print(std::ostream& stream, const Set& set, const Rows& rows) {
  for (const Coefficient<Set>& row : rows) stream << ", " << row.name << '=' << set.*row.member;
  return stream;
}

}  // namespace

void read(Coefficient_File& file, Mode_Coefficients& coefficients) {
  Drawn_Mode_Parameters& shared = coefficients.shared_parameters;
  // The enumerators serve as indices from 0 to 2. Prefix and index must name the same purpose: a
  // mix-up would compile and give trips the constants of another purpose.
  file.read(shared.constants[HBW], constant_rows, "HBW_");
  file.read(shared.constants[HBO], constant_rows, "HBO_");
  file.read(shared.constants[NHB], constant_rows, "NHB_");
  file.read(shared, time_rows);
  file.read(coefficients, purpose_rows);
  file.read(coefficients, common_rows);
}

std::ostream& operator<<(std::ostream& stream, const Mode_Constants& constants) {
  return print(stream, constants, constant_rows);
}

std::ostream& operator<<(std::ostream& stream, const Drawn_Mode_Parameters& parameters) {
  return print(stream, parameters, time_rows);
}

// The shared parameters and the terms by purpose are left out; `print_terms` writes the ones in
// use for its trip.
std::ostream& operator<<(std::ostream& stream, const Mode_Coefficients& coefficients) {
  return print(stream, coefficients, common_rows);
}

}  // namespace velmora
