/*
 * Translates the codes found in vehicle data into the enumerators for class, powertrain, fuel,
 * automation and fleet, and checks the numbers given for vintage and trip purpose. The five text
 * converters work alike: each takes its own copy of the code, puts it in lower case, and looks it
 * up in a table local to the function. Several rows may lead to the same enumerator, so the tables
 * hold synonyms and serve only the way from text to key. Whatever has no row, or lies outside the
 * range of numbers, ends in a fatal error.
 */
#include "scenario_manager/Vehicle_Attribute_Keys.h"

#include <utility>

#include "core/Fatal_Error.h"
#include "core/String_Utilities.h"
#include "scenario_manager/Name_Table.h"

namespace Vehicle_Components::Types {

using velmora::Named;

// The enumerators are brought into scope inside each function because the enumerations share
// names: BIKE, EBIKE, SCOOTER and ESCOOTER belong both to the vehicle classes and to the fleet
// types, and would clash if both were opened for the whole namespace.
EPA_Vehicle_Class_Keys vehClassFromString(std::string code) {
  using enum EPA_Vehicle_Class_Keys;
  // Names in this table must be in lower case, since the code is lowered before the lookup; a row
  // with a capital could not match. Codes without a size get a fixed one: "van" and "pickup" mean
  // the mid-size classes, and "default" the mini compact car.
  static constexpr Named<EPA_Vehicle_Class_Keys> codes[] = {
      {CAR_MINI_COMPACT, "car_mini_compact"},
      {CAR_MINI_COMPACT, "default"},
      {CAR_SUB_COMPACT, "car_sub_compact"},
      {CAR_COMPACT, "car_compact"},
      {CAR_COMPACT, "compact"},
      {CAR_MID_SIZE, "car_mid_size"},
      {CAR_FULL_SIZE, "car_full_size"},
      {WAGON_COMPACT, "wagon_compact"},
      {WAGON_COMPACT, "small suv"},
      {WAGON_MID_SIZE, "wagon_mid_size"},
      {WAGON_FULL_SIZE, "wagon_full_size"},
      {SUV_COMPACT, "suv_compact"},
      {SUV_MID_SIZE, "suv_mid_size"},
      {SUV_MID_SIZE, "midsize suv"},
      {SUV_FULL_SIZE, "suv_full_size"},
      {TRUCK_MID_SIZE, "truck_mid_size"},
      {TRUCK_MID_SIZE, "pickup"},
      {TRUCK_MID_SIZE, "pickup_mid_size"},
      {TRUCK_FULL_SIZE, "truck_full_size"},
      {TRUCK_FULL_SIZE, "pickup_full_size"},
      {VAN_MID_SIZE, "van_mid_size"},
      {VAN_MID_SIZE, "van"},
      {VAN_FULL_SIZE, "van_full_size"},
      {TRANSIT_BUS_40, "transit_bus_40"},
      {TRANSIT_BUS_60, "transit_bus_60"},
      {TRANSIT_SHUTTLE, "transit_shuttle"},
      {TRANSIT_SHUTTLE, "class3shuttle"},
      {TRUCK3, "truck3"},
      {TRUCK3, "class3box"},
      {TRUCK4, "truck4"},
      {TRUCK4, "class4delivery"},
      {TRUCK6, "truck6"},
      {TRUCK6, "class6p&d"},
      {TRUCK8, "truck8"},
      {TRUCK8, "class8_linehaul"},
      {BIKE, "bike"},
      {EBIKE, "ebike"},
      {EBIKE, "e_bike"},
      {SCOOTER, "scooter"},
      {ESCOOTER, "escooter"},
      {ESCOOTER, "e_scooter"},
  };
  // Lowering comes first, so "Small SUV" becomes "small suv" and gives WAGON_COMPACT. Spaces and
  // punctuation stay part of the code. The error below therefore quotes the lowered text, not the
  // spelling in the data.
  code = velmora::lower_case(std::move(code));
  if (const auto key = key_named(codes, code)) return *key;
  THROW_FATAL_ERROR("Can't convert '" << code << "' to vehicle class" << allowed_names(codes));
}

Powertrain_Type_Keys powertrainTypeFromString(std::string code) {
  using enum Powertrain_Type_Keys;
  // A code has meaning only within its own attribute: "h2" is FCEV here but HYDROGEN as a fuel,
  // and "bev" is BEV here but ELECTRIC as a fuel.
  static constexpr Named<Powertrain_Type_Keys> codes[] = {
      {CONVENTIONAL, "conventional"},
      {CONVENTIONAL, "ice"},
      {HEV, "hev"},
      {PHEV, "phev"},
      {BEV_SHORT, "bev_short"},
      {BEV_SHORT, "lsev"},
      {BEV_SHORT, "bevshortrange"},
      {BEV, "bev"},
      {BEV, "ev"},
      {BEV, "bev_long"},
      {FCEV, "fcev"},
      {FCEV, "h1"},
      {FCEV, "h2"},
      {FCEV, "fcv"},
      {CONVENTIONAL_48V, "conventional_48v"},
      {CONVENTIONAL_48V, "conv_48v"},
      {CONVENTIONAL_48V, "isg"},
      {BEV_MICRO, "bev_micro"},
      {MECHANICAL, "mechanical"},
  };
  code = velmora::lower_case(std::move(code));
  if (const auto key = key_named(codes, code)) return *key;
  THROW_FATAL_ERROR("unidentified powertrain type: '" << code << "'." << allowed_names(codes));
}

Fuel_Type_Keys fuelTypeFromString(std::string code) {
  using enum Fuel_Type_Keys;
  static constexpr Named<Fuel_Type_Keys> codes[] = {
      {GASOLINE, "gasoline"}, {GASOLINE, "gas"},      {DIESEL, "diesel"}, {CNG, "cng"},
      {CNG, "natural gas"},   {HYDROGEN, "hydrogen"}, {HYDROGEN, "h1"},   {HYDROGEN, "h2"},
      {ELECTRIC, "electric"}, {ELECTRIC, "bev"},      {ELECTRIC, "elec"}, {HUMAN, "human"},
  };
  code = velmora::lower_case(std::move(code));
  if (const auto key = key_named(codes, code)) return *key;
  THROW_FATAL_ERROR("unidentified fuel type code found in distribution file: '" << code << "'."
                                                                                << allowed_names(codes));
}

Automation_Type_Keys automationLevelFromString(std::string code) {
  using enum Automation_Type_Keys;
  // Level 4 has no enumerator and is folded into LEVEL3, so "L4" and "l3/4" give the same result.
  // Levels 1 and 2 have no rows: "l2" is a fatal error, not NONE.
  static constexpr Named<Automation_Type_Keys> codes[] = {
      {NONE, "none"},     {NONE, "no"},   {NONE, "l0"},   {LEVEL3, "level3"}, {LEVEL3, "l3/4"},
      {LEVEL3, "level4"}, {LEVEL3, "l3"}, {LEVEL3, "l4"}, {LEVEL5, "level5"}, {LEVEL5, "l5"},
  };
  code = velmora::lower_case(std::move(code));
  if (const auto key = key_named(codes, code)) return *key;
  THROW_FATAL_ERROR("unidentified automation type code found in distribution file: '" << code << "'."
                                                                                      << allowed_names(codes));
}

Fleet_Type_Keys fleetTypeFromString(std::string code) {
  using enum Fleet_Type_Keys;
  // The variants with a separator take a hyphen here and an underscore among the vehicle classes:
  // "e-bike" is a fleet type, "e_bike" a vehicle class.
  static constexpr Named<Fleet_Type_Keys> codes[] = {
      {MDT, "mdt"},
      {HDT, "hdt"},
      {LDT, "ldt"},
      {BPLATE, "bplate"},
      {TRANSIT40, "transit40"},
      {TRANSIT40, "transit"},
      {TRANSIT60, "transit60"},
      {TRANSITSHUTTLE, "transitshuttle"},
      {TNC, "tnc"},
      {TNC, "sav"},
      {SCOOTER, "scooter"},
      {ESCOOTER, "escooter"},
      {ESCOOTER, "e-scooter"},
      {EBIKE, "ebike"},
      {EBIKE, "ebicycle"},
      {EBIKE, "e-bike"},
      {EBIKE, "e-bicycle"},
      {BIKE, "bike"},
      {BIKE, "bicycle"},
      {BIKE, "bicylce"},
  };
  code = velmora::lower_case(std::move(code));
  if (const auto key = key_named(codes, code)) return *key;
  THROW_FATAL_ERROR("Can't convert '" << code << "' to vehicle fleet type" << allowed_names(codes));
}

Vintage_Type_Keys vintageFromInt(int value) {
  // The enumeration has no named values, and with int beneath it a cast would accept every number,
  // so this test alone keeps the range: 2 passes, while 3 and -1 are fatal. A new vintage needs a
  // higher bound here.
  if (value >= 0 && value <= 2) return static_cast<Vintage_Type_Keys>(value);
  THROW_FATAL_ERROR("Vintage type '" << value << "' is not a valid vintage type in our schema!");
}

Trip_Purpose_Keys tripPurposeFromInt(int value) {
  // The same check with a wider range: 5 is the last purpose accepted, and 6 is fatal.
  if (value >= 0 && value <= 5) return static_cast<Trip_Purpose_Keys>(value);
  THROW_FATAL_ERROR("Trip purpose '" << value << "' is not a valid purpose of trip in our schema!");
}

}  // namespace Vehicle_Components::Types
