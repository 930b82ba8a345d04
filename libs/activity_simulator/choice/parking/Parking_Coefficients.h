// The numbers of the parking choice model.
#pragma once

namespace velmora {

class Coefficient_File;

// In the file "B_OS_" stands before the name for the place on the street, "B_G_" for garages.
struct Facility_Coefficients {
  float _age_60p = 0;
  float _depart_pk = 0;
  float _dist = 0;  // by the kilometre
  float _emp_dens = 0;
  float _fee = 0;
  float _female = 0;
  float _hhsize = 0;
  float _pop_dens = 0;
  float _urg = 0;
};

struct Parking_Coefficients {
  Facility_Coefficients on_street;
  Facility_Coefficients garage;
  float _Const_OS = 0;
  float _lambda_G = 0;  // the parameter of the garages' nest
};

void read(Coefficient_File& file, Parking_Coefficients& coefficients);

}  // namespace velmora
