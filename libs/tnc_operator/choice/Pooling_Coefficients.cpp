// How the pooling models get their numbers from a file.
#include <algorithm>
#include <array>

#include "core/Fatal_Error.h"
#include "scenario_manager/Coefficient_File.h"
#include "tnc_operator/choice/Pooling_Models.h"

namespace velmora {
namespace {

// Each row names a field of Zone_Based_Coefficients without its leading underscore, so B_TRIP_TT
// stands for `_B_TRIP_TT`. Struct and table have to change together: a field without a row keeps
// its default of 0, and its term drops out of the utility without a message. The array takes its
// length and element type from the rows, so a new row needs no count, but has to be of the same
// type as the others.
constexpr std::array zone_based_rows = {
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_CONSTANT),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_TRIP_DIST),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_TRIP_TT),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_TRIP_COST),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PEAK_AM),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PEAK_PM),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_POP_DENS),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_HH_SIZE),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PCT_NONWHITE),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PCT_BACHELORS),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PCT_UNEMPLOYED),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PCT_ZEROVEHS),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PCT_AGE18TO34),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_HH_INC),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PCT_AGE18TO34XZEROVEHS),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_MM_NETWORK_DENSITY),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PED_NETWORK_DENSITY),
    QUENDAR_COEFFICIENT(Zone_Based_Coefficients, B_PCT_POPDENSXPEDNTWKDENS),
};

// is_willing_to_pool sums these and compares the sum with 0, without a random draw, so a wrong
// constant can turn the answer of every passenger and not just shift a share. B_WTP_POPDENS is by
// persons per square mile, but B_POP_DENS above by thousands of them: a weight of 0.002 here does
// what 2 does there.
constexpr std::array wtp_rows = {
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_CONSTANT),
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_TT_DIFF),
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_HH_WORKER_INDICATOR),
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_AGE),
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_LICENSE_INDICATOR),
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_HH_INC_INDICATOR),
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_EDUC_INDICATOR),
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_POPDENS),
    QUENDAR_COEFFICIENT(WTP_Coefficients, B_WTP_EMPLYDENS),
};

// One table serves all eight attitudes of KX_Coefficients. A row added here is therefore looked up
// eight times, once for each attitude.
constexpr std::array attitude_rows = {
    QUENDAR_COEFFICIENT(KX_Coefficients::Attitude, ASC),       QUENDAR_COEFFICIENT(KX_Coefficients::Attitude, AGE_40),
    QUENDAR_COEFFICIENT(KX_Coefficients::Attitude, BACH),      QUENDAR_COEFFICIENT(KX_Coefficients::Attitude, MINORITY),
    QUENDAR_COEFFICIENT(KX_Coefficients::Attitude, NUM_CHILD),
};

// Read twice, for `solo` and for `pooled`. The choice depends on the difference of the two
// utilities, so a weight given for just one of them acts as a preference for or against pooling.
constexpr std::array alternative_rows = {
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, TRAVEL_COST),
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, TRAVEL_COST_INC),
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, TRAVEL_TIME_MINUTE),
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, WAIT_TIME),
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, AV),
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, UNSTAFFED_VEH),
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, AV_TECH_SAFETY_AND_AV),
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, AV_TECH_SAFETY_AND_UNSTAFFED),
    QUENDAR_COEFFICIENT(KX_Coefficients::Alternative, FEMALE_AND_UNSTAFFED),
};

// Just the plain numbers of KX_Coefficients. Its members of type Attitude and Alternative are
// structs, which read() below fills through the two tables above.
constexpr std::array kx_rows = {
    QUENDAR_COEFFICIENT(KX_Coefficients, ASC_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, FEMALE_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, TRIP_PUR_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, LV_COVID_SEVERITY_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, LV_RIDEHAILING_RISK_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, LV_RESP_PPE_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, LV_SOCIAL_INTER_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, LV_SHARING_BEH_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, LV_SOCIAL_NORMS_POOLED),
    QUENDAR_COEFFICIENT(KX_Coefficients, LV_PRIVACY_POOLED),
};

// Two rows are settings and not weights. ZY_DEFAULT_POOLING_DISCOUNT is multiplied by
// ZY_COST_SAV_M: a discount of 0.2 and a weight of 3 add 0.6 to the utility. PRESCREENING_ON at
// its default of 0 lets ZY_PR_NOPRE_M count in full.
constexpr std::array zy_rows = {
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_Constant_M),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_INCOME),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_GEN_FEMA),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_AGE_25),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_AGE_35),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_AGE_45),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_AGE_55),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_AGE_65),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_EDU_SC),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_EDU_UNI),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_EMPL_POO),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_EMPL_KX),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_EMPL_RET),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_LIV_RU),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_LIV_SUB),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_VPA_LESS),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_VPA_ONE),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_CHILD_ONE),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_CHILD_TWO),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_TRANS_SO),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_TRANS_NV),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_PUR_URG),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_TOD_NIGH),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_SIZE_MED),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_TRIP_LEN_MED),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_TRIP_LEN_LONG),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_X_TIME_P_M),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_COST_SAV_M),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_DEFAULT_POOLING_DISCOUNT),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_PR_NOPRE_M),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_GEN_PRESCRENN_INTERACTION),
    QUENDAR_COEFFICIENT(ZY_Coefficients, ZY_URG_TTP_INTERACTION),
    QUENDAR_COEFFICIENT(ZY_Coefficients, PRESCREENING_ON),
};

// Fills the nested structs one by one, then the plain numbers. The last argument tells apart the
// uses of one table; without it, all attitudes would ask for the same names.
void read(Coefficient_File& file, KX_Coefficients& kx) {
  file.read(kx._AV_TECH_SAFETY, attitude_rows, {}, "_AV_TECH_SAFETY");
  file.read(kx._COVID_SEVERITY, attitude_rows, {}, "_COVID_SEVERITY");
  file.read(kx._RIDEHAILING_RISK, attitude_rows, {}, "_RIDEHAILING_RISK");
  file.read(kx._RESP_PPE, attitude_rows, {}, "_RESP_PPE");
  file.read(kx._SOCIAL_INT, attitude_rows, {}, "_SOCIAL_INT");
  file.read(kx._SHARING_BEH, attitude_rows, {}, "_SHARING_BEH");
  file.read(kx._SOCIAL_NORMS, attitude_rows, {}, "_SOCIAL_NORMS");
  file.read(kx._PRIVACY, attitude_rows, {}, "_PRIVACY");
  // The pair has to be read with the same table, as one lambda in _Calculate_KX_Pooling_Choice
  // evaluates both.
  file.read(kx.solo, alternative_rows, {}, "_SOLO");
  file.read(kx.pooled, alternative_rows, {}, "_POOLED");
  file.read(kx, kx_rows);
}

}  // namespace

// Reads the coefficients of all four models, whichever is chosen, so that a file can hold several
// sets and switch between them by its model_name alone.
void read(Coefficient_File& file, Pooling_Models& models) {
  // The same four names are compared again in _Calculate_TNC_Pooling_Choice, so a new model has to
  // be added in both places.
  constexpr std::array names = {"zonebased", "wtp", "kx", "zy"};
  models._model_name = file.read_text("model_name");
  // The elements are C strings, but the comparison is with a std::string and so by content. Case
  // counts: "KX" is refused.
  if (std::ranges::find(names, models._model_name) == names.end())
    THROW_FATAL_ERROR("model_name is '" << models._model_name << "', but has to be zonebased, wtp, kx or zy.");
  file.read(models.zonebased, zone_based_rows);
  file.read(models.wtp, wtp_rows);
  // Picks the overload above, as these coefficients are nested and one table can't describe them.
  read(file, models.kx);
  file.read(models.zy, zy_rows);
}

}  // namespace velmora
