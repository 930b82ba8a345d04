// The numbers of the mode choice model. Times count by the minute, money by the dollar.
#pragma once

#include <array>
#include <iosfwd>

namespace velmora {

class Coefficient_File;

// From home to work or school, from home to anything else, and not from home.
enum Trip_Purpose { HBW, HBO, NHB };

// The constants of the modes for one purpose.
struct Mode_Constants {
  float _ASC_Auto = 0;
  float _ASC_GetRide = 0;
  float _ASC_GetRide_HH = 0;
  float _ASC_Bike = 0;
  float _ASC_Walk = 0;
  float _ASC_Taxi = 0;
  float _ASC_PT_Walk = 0;
  float _ASC_PT_PnR = 0;
  float _ASC_Rail_Walk = 0;
  float _ASC_Rail_PnR = 0;
};

// The parameters in which persons may differ.
struct Drawn_Mode_Parameters {
  std::array<Mode_Constants, 3> constants;  // by `Trip_Purpose`
  float _b_IVTT_Auto = 0;
  float _b_IVTT_GetRide = 0;
  float _b_IVTT_Bike = 0;
  float _b_IVTT_Walk = 0;
  float _b_IVTT_Taxi = 0;
  float _b_IVTT_PT = 0;
  float _b_IVTT_Rail = 0;
  float _b_Wait_PT = 0;
  float _b_Wait_Rail = 0;
  float _b_Wait_Taxi = 0;
};

// What holds for everybody.
struct Mode_Coefficients {
  Drawn_Mode_Parameters shared_parameters;  // of persons without their own

  float _HBW_ASC_TNC_AND_RIDE = 0;
  float _HBO_ASC_TNC_AND_RIDE = 0;
  float _NHB_ASC_TNC_AND_RIDE = 0;
  float _HBW_PT_Walk_In_Suburbs = 0;
  float _HBO_PT_Walk_In_Suburbs = 0;
  float _NHB_PT_Walk_In_Suburbs = 0;
  float _HBW_bIVTT_tncAcEg = 0;
  float _HBO_bIVTT_tncAcEg = 0;
  float _HBW_bInitWait_TransferTime_tncXit = 0;
  float _HBO_bInitWait_TransferTime_tncXit = 0;
  float _bTT_multiplier_suburb = 1;

  float _b_Monetary_Cost = 0;
  float _b_Monetary_Cost_Mandatory = 0;
  float _b_female_bike = 0;
  float _b_Age_Bike = 0;
  float _b_Age_GetRide = 0;
  float _b_Age_PT_Walk = 0;
  float _b_Age_Rail_Walk = 0;
  float _b_Age_Taxi = 0;
  float _b_Age_Walk = 0;
  float _b_EduBachGradProf_Bike = 0;
  float _b_EduBachGradProf_Taxi = 0;
  float _b_EduBachGradProf_Walk = 0;
  float _b_ActivityDensityAtDestBG_Bike = 0;
  float _b_ActivityDensityAtDestBG_PT_PnR = 0;
  float _b_ActivityDensityAtDestBG_PT_Walk = 0;
  float _b_ActivityDensityAtDestBG_Rail_PnR = 0;
  float _b_ActivityDensityAtDestBG_Taxi = 0;
  float _b_RoadNtwkDensityAtDestBG_Auto = 0;
  float _b_RoadNtwkDensityAtDestBG_Bike = 0;
  float _b_RoadNtwkDensityAtDestBG_GetRide = 0;
  float _b_RoadNtwkDensityAtDestBG_GetRide_HH = 0;
  float _b_RoadNtwkDensityAtDestBG_Taxi = 0;
  float _b_RoadNtwkDensityAtDestBG_Walk = 0;
  float _b_Has_Household_Vehicle_Taxi = 0;
  float _b_Has_License_GetDrive_HH = 0;
  float _b_Has_License_Taxi = 0;
};

void read(Coefficient_File& file, Mode_Coefficients& coefficients);

// Each writes ", name=value" for its numbers; for the last two, those that are the same for all purposes.
std::ostream& operator<<(std::ostream& stream, const Mode_Constants& constants);
std::ostream& operator<<(std::ostream& stream, const Drawn_Mode_Parameters& parameters);
std::ostream& operator<<(std::ostream& stream, const Mode_Coefficients& coefficients);

}  // namespace velmora
