// The numbers of the destination choice model. In the file a purpose or school type follows the name: "BTT_LEISURE".
#pragma once

#include <array>

#include "traffic_simulator/places/Land_Use.h"

namespace velmora {

class Coefficient_File;

// The groups of activity types that share coefficients; work and school have forms of their own.
enum class Destination_Purpose {
  PICK,
  OTHER_WORK,
  SERVICE,
  MIN_SHOP,
  MAJ_SHOP,
  EAT_OUT,
  CIVIC,
  LEISURE,
  SOCIAL,
  OTHER
};

// How a zone is weighed for work and for all else: `_BEm` for the jobs of a sector, `_BAr` for the area of a land use,
// `_THETA` for the accessibility of a sector's jobs.
struct Zone_Coefficients {
  float _C_DISTANCE = 1;  // a scale on the detour
  float _BEmRet = 0;
  float _BEmMan = 0;
  float _BEmSer = 0;
  float _BEmGov = 0;
  float _BArRes = 0;
  float _BArRec = 0;
  float _BArRet = 0;
  float _BArEnt = 0;
  float _BArIns = 0;
  float _BArOff = 0;
  float _THETAG = 0;
  float _THETAM = 0;
  float _THETAR = 0;
  float _THETAS = 0;
  float _THETAI = 0;
  float _THETAO = 0;
};

struct Purpose_Coefficients : Zone_Coefficients {
  float _BTT = 0;     // the detour in minutes
  float _BINCD = 0;   // difference of incomes
  float _BRACED = 0;  // difference of races
  float _GAMMA = 0;   // the logarithm of the zone's size
  float _BEmInd = 0;
  float _BEmOth = 0;
  float _BArMix = 0;
  float _BArSch = 0;
};

struct School_Coefficients {
  float _BTT = 0;
  float _C_DISTANCE = 1;
};

struct Work_Coefficients : Zone_Coefficients {
  float _BTTAUTO = 0;
  float _BTTTRAN = 0;
  float _BTTOTHER = 0;
  float _BEmUnrelated = 0;     // jobs outside the worker's sector
  float _BHOME = 0;            // the zone of the home
  float _BLuArea_Related = 0;  // land uses that suit the worker's industry
  float _THETA_UR = 0;         // accessibility outside the worker's sector
};

struct Destination_Coefficients {
  static constexpr int _num_strata = 4;  // groups of zones, each of which gives an equal part of the sample

  int _choice_set_size = 0;                       // how many zones are sampled
  std::array<Purpose_Coefficients, 10> purposes;  // by `Destination_Purpose`
  std::array<School_Coefficients, Person_Components::Types::school_type_count> schools;
  Work_Coefficients work;

  // Three types of the purpose OTHER have scales of their own.
  float _C_DISTANCE_HEALTHCARE = 1;
  float _C_DISTANCE_PERSONAL = 1;
  float _C_DISTANCE_ERRANDS = 1;
};

void read(Coefficient_File& file, Destination_Coefficients& coefficients);

}  // namespace velmora
