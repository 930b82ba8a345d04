/*
 * Maps the names in a coefficient file to the fields of the destination choice model. Each table
 * lists the names and fields of one struct, and `read` goes through purposes, school types and
 * work, pairing a table with a suffix. One table can so serve ten purposes, and a new coefficient
 * needs only a field and a row.
 */
#include "activity_simulator/choice/destination/Destination_Coefficients.h"

#include "scenario_manager/Coefficient_File.h"

namespace velmora {
namespace {

// These rows serve the ten purposes and work alike, since both structs derive from
// Zone_Coefficients.
constexpr std::array zone_rows = {
    QUENDAR_COEFFICIENT(Zone_Coefficients, C_DISTANCE, 1), QUENDAR_COEFFICIENT(Zone_Coefficients, BEmRet),
    QUENDAR_COEFFICIENT(Zone_Coefficients, BEmMan),        QUENDAR_COEFFICIENT(Zone_Coefficients, BEmSer),
    QUENDAR_COEFFICIENT(Zone_Coefficients, BEmGov),        QUENDAR_COEFFICIENT(Zone_Coefficients, BArRes),
    QUENDAR_COEFFICIENT(Zone_Coefficients, BArRec),        QUENDAR_COEFFICIENT(Zone_Coefficients, BArRet),
    QUENDAR_COEFFICIENT(Zone_Coefficients, BArEnt),        QUENDAR_COEFFICIENT(Zone_Coefficients, BArIns),
    QUENDAR_COEFFICIENT(Zone_Coefficients, BArOff),        QUENDAR_COEFFICIENT(Zone_Coefficients, THETAG),
    QUENDAR_COEFFICIENT(Zone_Coefficients, THETAM),        QUENDAR_COEFFICIENT(Zone_Coefficients, THETAR),
    QUENDAR_COEFFICIENT(Zone_Coefficients, THETAS),        QUENDAR_COEFFICIENT(Zone_Coefficients, THETAI),
    QUENDAR_COEFFICIENT(Zone_Coefficients, THETAO),
};

constexpr std::array purpose_rows = {
    QUENDAR_COEFFICIENT(Purpose_Coefficients, BTT),    QUENDAR_COEFFICIENT(Purpose_Coefficients, BINCD),
    QUENDAR_COEFFICIENT(Purpose_Coefficients, BRACED), QUENDAR_COEFFICIENT(Purpose_Coefficients, GAMMA),
    QUENDAR_COEFFICIENT(Purpose_Coefficients, BEmInd), QUENDAR_COEFFICIENT(Purpose_Coefficients, BEmOth),
    QUENDAR_COEFFICIENT(Purpose_Coefficients, BArMix), QUENDAR_COEFFICIENT(Purpose_Coefficients, BArSch),
};

constexpr std::array school_rows = {
    QUENDAR_COEFFICIENT(School_Coefficients, BTT),
    QUENDAR_COEFFICIENT(School_Coefficients, C_DISTANCE, 1),
};

constexpr std::array work_rows = {
    QUENDAR_COEFFICIENT(Work_Coefficients, BTTAUTO),  QUENDAR_COEFFICIENT(Work_Coefficients, BTTTRAN),
    QUENDAR_COEFFICIENT(Work_Coefficients, BTTOTHER), QUENDAR_COEFFICIENT(Work_Coefficients, BEmUnrelated),
    QUENDAR_COEFFICIENT(Work_Coefficients, BHOME),    QUENDAR_COEFFICIENT(Work_Coefficients, BLuArea_Related),
    QUENDAR_COEFFICIENT(Work_Coefficients, THETA_UR),
};

constexpr std::array scale_rows = {
    QUENDAR_COEFFICIENT(Destination_Coefficients, C_DISTANCE_HEALTHCARE, 1),
    QUENDAR_COEFFICIENT(Destination_Coefficients, C_DISTANCE_PERSONAL, 1),
    QUENDAR_COEFFICIENT(Destination_Coefficients, C_DISTANCE_ERRANDS, 1),
};

// The position is the index into `purposes`, so the order has to be that of Destination_Purpose:
// "_LEISURE" stands at 7, the value of Destination_Purpose::LEISURE.
constexpr std::array purpose_suffixes = {"_PICK",    "_OTHER_WORK", "_SERVICE", "_MIN_SHOP", "_MAJ_SHOP",
                                         "_EAT_OUT", "_CIVIC",      "_LEISURE", "_SOCIAL",   "_OTHER"};
// The position is the index into `schools`, which the utility looks up by the seeker's school
// type, so both orders have to agree. More suffixes than school_type_count would write past the
// end of that array.
constexpr std::array school_suffixes = {"_EDUCATION_PREK", "_EDUCATION_K_8", "_EDUCATION_9_12", "_EDUCATION_POSTSEC"};

}  // namespace

void read(Coefficient_File& file, Destination_Coefficients& coefficients) {
  coefficients._choice_set_size = file.read_count("choice_set_size");
  for (std::size_t purpose = 0; purpose < purpose_suffixes.size(); ++purpose) {
    // The base is named because the members in `zone_rows` belong to Zone_Coefficients, while the
    // object is of a derived type. The next call fills the fields that the derived type adds.
    file.read<Zone_Coefficients>(coefficients.purposes[purpose], zone_rows, "", purpose_suffixes[purpose]);
    file.read(coefficients.purposes[purpose], purpose_rows, "", purpose_suffixes[purpose]);
  }
  for (std::size_t type = 0; type < school_suffixes.size(); ++type)
    file.read(coefficients.schools[type], school_rows, "", school_suffixes[type]);
  file.read<Zone_Coefficients>(coefficients.work, zone_rows, "", "_WORK");
  file.read(coefficients.work, work_rows, "", "_WORK");
  // These names already tell their activity type, so they take no suffix.
  file.read(coefficients, scale_rows);
}

}  // namespace velmora
