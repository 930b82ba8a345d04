// The attributes of a vehicle, and the codes by which vehicle tables name them. Stored records hold the numbers, so
// the order of the enumerators is fixed.
#pragma once

#include <string>

namespace Vehicle_Components::Types {

enum class EPA_Vehicle_Class_Keys {
  CAR_MINI_COMPACT,
  CAR_SUB_COMPACT,
  CAR_COMPACT,
  CAR_MID_SIZE,
  CAR_FULL_SIZE,
  WAGON_COMPACT,
  WAGON_MID_SIZE,
  WAGON_FULL_SIZE,
  SUV_COMPACT,
  SUV_MID_SIZE,
  SUV_FULL_SIZE,
  TRUCK_MID_SIZE,
  TRUCK_FULL_SIZE,
  VAN_MID_SIZE,
  VAN_FULL_SIZE,
  TRANSIT_BUS_40,
  TRANSIT_BUS_60,
  TRANSIT_SHUTTLE,
  TRUCK3,
  TRUCK4,
  TRUCK6,
  TRUCK8,
  BIKE,
  EBIKE,
  SCOOTER,
  ESCOOTER,
};

enum class Powertrain_Type_Keys {
  CONVENTIONAL,
  HEV,
  PHEV,
  BEV_SHORT,
  BEV,
  FCEV,
  CONVENTIONAL_48V,
  BEV_MICRO,
  MECHANICAL
};

enum class Fuel_Type_Keys { GASOLINE, DIESEL, CNG, HYDROGEN, ELECTRIC, HUMAN };

enum class Automation_Type_Keys { NONE, LEVEL3, LEVEL5 };

enum class Fleet_Type_Keys {
  MDT,
  HDT,
  LDT,
  BPLATE,
  TRANSIT40,
  TRANSIT60,
  TRANSITSHUTTLE,
  TNC,
  SCOOTER,
  ESCOOTER,
  EBIKE,
  BIKE,
};

// These two are known by number only: vintages are 0 to 2, purposes 0 to 5.
enum class Vintage_Type_Keys : int {};
enum class Trip_Purpose_Keys : int {};

constexpr bool is_hdt(EPA_Vehicle_Class_Keys key) { return key == EPA_Vehicle_Class_Keys::TRUCK8; }
constexpr bool is_mdt(EPA_Vehicle_Class_Keys key) {
  return key >= EPA_Vehicle_Class_Keys::TRUCK3 && key <= EPA_Vehicle_Class_Keys::TRUCK6;
}

// Codes are compared without regard to case. An unknown code or number is a fatal error.
EPA_Vehicle_Class_Keys vehClassFromString(std::string code);
Powertrain_Type_Keys powertrainTypeFromString(std::string code);
Automation_Type_Keys automationLevelFromString(std::string code);

// The same for hosts: nothing in the library reads these attributes.
Fuel_Type_Keys fuelTypeFromString(std::string code);
Fleet_Type_Keys fleetTypeFromString(std::string code);
Vintage_Type_Keys vintageFromInt(int value);
Trip_Purpose_Keys tripPurposeFromInt(int value);

}  // namespace Vehicle_Components::Types
