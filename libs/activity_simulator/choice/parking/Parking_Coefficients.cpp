/*
 * Fills the parking model's coefficients from a file. One table of rows is read twice, under two
 * prefixes, so that street and garage get values of their own; the two numbers of the model as a
 * whole are read without a prefix.
 */
#include "activity_simulator/choice/parking/Parking_Coefficients.h"

#include <array>

#include "scenario_manager/Coefficient_File.h"

namespace velmora {
namespace {

// A new field of Facility_Coefficients needs a row here, or read() leaves it as it was.
constexpr std::array facility_rows = {
    QUENDAR_COEFFICIENT(Facility_Coefficients, age_60p), QUENDAR_COEFFICIENT(Facility_Coefficients, depart_pk),
    QUENDAR_COEFFICIENT(Facility_Coefficients, dist),    QUENDAR_COEFFICIENT(Facility_Coefficients, emp_dens),
    QUENDAR_COEFFICIENT(Facility_Coefficients, fee),     QUENDAR_COEFFICIENT(Facility_Coefficients, female),
    QUENDAR_COEFFICIENT(Facility_Coefficients, hhsize),  QUENDAR_COEFFICIENT(Facility_Coefficients, pop_dens),
    QUENDAR_COEFFICIENT(Facility_Coefficients, urg),
};

constexpr std::array model_rows = {
    QUENDAR_COEFFICIENT(Parking_Coefficients, Const_OS),
    QUENDAR_COEFFICIENT(Parking_Coefficients, lambda_G),
};

}  // namespace

void read(Coefficient_File& file, Parking_Coefficients& coefficients) {
  file.read(coefficients.on_street, facility_rows, "B_OS_");
  file.read(coefficients.garage, facility_rows, "B_G_");
  file.read(coefficients, model_rows);
}

}  // namespace velmora
