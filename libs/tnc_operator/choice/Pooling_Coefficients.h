// The numbers of the four pooling models.
#pragma once

namespace velmora {

// Weights of the utility of riding alone, so that a positive term makes pooling less likely.
struct Zone_Based_Coefficients {
  float _B_CONSTANT = 0;
  float _B_TRIP_DIST = 0;
  float _B_TRIP_TT = 0;
  float _B_TRIP_COST = 0;
  float _B_PEAK_AM = 0;
  float _B_PEAK_PM = 0;
  // By thousands of persons per square mile.
  float _B_POP_DENS = 0;
  float _B_HH_SIZE = 0;
  // This and the next four are by percentage points: a share of 0.3 counts as 30.
  float _B_PCT_NONWHITE = 0;
  float _B_PCT_BACHELORS = 0;
  float _B_PCT_UNEMPLOYED = 0;
  float _B_PCT_ZEROVEHS = 0;
  float _B_PCT_AGE18TO34 = 0;
  float _B_HH_INC = 0;
  // By the product of two percentages, which gets large: 20 % and 10 % give 200.
  float _B_PCT_AGE18TO34XZEROVEHS = 0;
  float _B_MM_NETWORK_DENSITY = 0;
  float _B_PED_NETWORK_DENSITY = 0;
  float _B_PCT_POPDENSXPEDNTWKDENS = 0;
};

// Of the willingness to pool.
struct WTP_Coefficients {
  float _B_WTP_CONSTANT = 0;
  // By the extra minutes of a pooled ride.
  float _B_WTP_TT_DIFF = 0;
  float _B_WTP_HH_WORKER_INDICATOR = 0;
  float _B_WTP_AGE = 0;
  // Counts from the age of 18, whether or not there is a licence.
  float _B_WTP_LICENSE_INDICATOR = 0;
  // Counts for an income from 75,000 to below 125,000.
  float _B_WTP_HH_INC_INDICATOR = 0;
  float _B_WTP_EDUC_INDICATOR = 0;
  float _B_WTP_POPDENS = 0;
  float _B_WTP_EMPLYDENS = 0;
};

// The weights of two alternatives, and of the attitudes that enter their utilities as sums of
// personal traits.
struct KX_Coefficients {
  // How a latent attitude follows from the person.
  struct Attitude {
    float _ASC = 0;
    // Counts for those younger than 40.
    float _AGE_40 = 0;
    float _BACH = 0;
    float _MINORITY = 0;
    float _NUM_CHILD = 0;
  };
  // What riding alone and pooling both weigh.
  struct Alternative {
    float _TRAVEL_COST = 0;
    // By the fare divided by the income in thousands, so that the same fare weighs more on a poor
    // household.
    float _TRAVEL_COST_INC = 0;
    float _TRAVEL_TIME_MINUTE = 0;
    float _WAIT_TIME = 0;
    float _AV = 0;
    float _UNSTAFFED_VEH = 0;
    // Multiplied by the attitude `_AV_TECH_SAFETY`, as is the next one.
    float _AV_TECH_SAFETY_AND_AV = 0;
    float _AV_TECH_SAFETY_AND_UNSTAFFED = 0;
    float _FEMALE_AND_UNSTAFFED = 0;
  };

  // The one attitude that enters both alternatives; the seven below count for pooling only.
  Attitude _AV_TECH_SAFETY = {};
  Attitude _COVID_SEVERITY = {};
  Attitude _RIDEHAILING_RISK = {};
  Attitude _RESP_PPE = {};
  Attitude _SOCIAL_INT = {};
  Attitude _SHARING_BEH = {};
  Attitude _SOCIAL_NORMS = {};
  Attitude _PRIVACY = {};

  Alternative solo = {};
  Alternative pooled = {};
  // From here on, added to the utility of pooling only, so that riding alone is the reference.
  float _ASC_POOLED = 0;
  float _FEMALE_POOLED = 0;
  float _TRIP_PUR_POOLED = 0;
  float _LV_COVID_SEVERITY_POOLED = 0;
  float _LV_RIDEHAILING_RISK_POOLED = 0;
  float _LV_RESP_PPE_POOLED = 0;
  float _LV_SOCIAL_INTER_POOLED = 0;
  float _LV_SHARING_BEH_POOLED = 0;
  float _LV_SOCIAL_NORMS_POOLED = 0;
  float _LV_PRIVACY_POOLED = 0;
};

// Experience with pooling, further passengers and walking aren't modelled, and so have no coefficients here.
struct ZY_Coefficients {
  float _ZY_Constant_M = 0;
  // By thousands of household income.
  float _ZY_INCOME = 0;
  float _ZY_GEN_FEMA = 0;
  float _ZY_AGE_25 = 0;
  float _ZY_AGE_35 = 0;
  float _ZY_AGE_45 = 0;
  float _ZY_AGE_55 = 0;
  float _ZY_AGE_65 = 0;
  float _ZY_EDU_SC = 0;
  float _ZY_EDU_UNI = 0;
  float _ZY_EMPL_POO = 0;
  float _ZY_EMPL_KX = 0;
  float _ZY_EMPL_RET = 0;
  float _ZY_LIV_RU = 0;
  float _ZY_LIV_SUB = 0;
  float _ZY_VPA_LESS = 0;
  float _ZY_VPA_ONE = 0;
  float _ZY_CHILD_ONE = 0;
  float _ZY_CHILD_TWO = 0;
  float _ZY_TRANS_SO = 0;
  float _ZY_TRANS_NV = 0;
  float _ZY_PUR_URG = 0;
  float _ZY_TOD_NIGH = 0;
  float _ZY_SIZE_MED = 0;
  float _ZY_TRIP_LEN_MED = 0;
  float _ZY_TRIP_LEN_LONG = 0;
  // By the extra time as a fraction of the direct time, not by minutes.
  float _ZY_X_TIME_P_M = 0;
  // Multiplied by `_ZY_DEFAULT_POOLING_DISCOUNT`, so it has no effect while that is 0.
  float _ZY_COST_SAV_M = 0;
  float _ZY_DEFAULT_POOLING_DISCOUNT = 0;
  float _ZY_PR_NOPRE_M = 0;
  float _ZY_GEN_PRESCRENN_INTERACTION = 0;
  float _ZY_URG_TTP_INTERACTION = 0;
  float _PRESCREENING_ON = 0;  // 0 or 1
};

}  // namespace velmora
