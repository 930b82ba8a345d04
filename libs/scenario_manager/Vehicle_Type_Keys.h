// The vocabulary of travel modes and trip types that routing, skims, vehicles and stored records share.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Vehicle_Components::Types {

// A travel mode or, from 999 up, the outcome of a trip that didn't take place. Hosts and databases use the numbers.
enum class Vehicle_Type_Keys : std::int32_t {
  SOV = 0,
  HOV = 2,
  TRUCK = 3,
  BUS = 4,
  RAIL = 5,
  BIKE = 7,
  WALK = 8,
  TAXI = 9,
  SCHOOLBUS = 10,
  PARK_AND_RIDE = 11,
  KISS_AND_RIDE = 12,
  PARK_AND_RAIL = 13,
  KISS_AND_RAIL = 14,
  TNC_AND_RIDE = 15,
  MD_TRUCK = 17,
  HD_TRUCK = 18,
  BPLATE = 19,
  LD_TRUCK = 20,
  RIDE_AND_UNPARK = 25,
  RIDE_AND_REKISS = 26,
  RAIL_AND_UNPARK = 27,
  RAIL_AND_REKISS = 28,
  MICROM = 29,
  MICROM_NODOCK = 30,
  MICROM_AND_TRANSIT = 31,
  MICROM_NODOCK_AND_TRANSIT = 32,
  FAIL_MODE = 999,
  FAIL_ROUTE = 1000,
  FAIL_REROUTE = 1001,
  FAIL_UNPARK = 1002,
  FAIL_UNPARK2 = 1003,
  FAIL_MODE1 = 1004,
  FAIL_MODE2 = 1005,
  FAIL_MODE3 = 1006,
  FAIL_ROUTE_ACTIVE = 1007,
  FAIL_ROUTE_WALK_AND_TRANSIT = 1008,
  FAIL_ROUTE_DRIVE_TO_TRANSIT = 1009,
  FAIL_ROUTE_DRIVE_FROM_TRANSIT = 1010,
  FAIL_ROUTE_TNC_AND_TRANSIT = 1011,
  FAIL_ROUTE_TNC = 1012,
  FAIL_ROUTE_SOV = 1013,
  FAIL_ROUTE_MICROMOBILITY = 1014,
  NO_MOVE = 1015,
};

// For hosts.
inline constexpr std::array freight_modes = {Vehicle_Type_Keys::MD_TRUCK, Vehicle_Type_Keys::HD_TRUCK,
                                             Vehicle_Type_Keys::BPLATE, Vehicle_Type_Keys::LD_TRUCK};

// The name of the mode; "FAIL: " and the number for a key without a name.
std::string Get_Vehicle_Mode_String(Vehicle_Type_Keys mode);

// The mode of exactly this name. Throws a std::runtime_error, without logging, for any other text.
Vehicle_Type_Keys vehicleTypeFromString(std::string_view name);

constexpr bool is_active(Vehicle_Type_Keys mode) {
  return mode == Vehicle_Type_Keys::BIKE || mode == Vehicle_Type_Keys::WALK;
}
constexpr bool is_walk_and_transit(Vehicle_Type_Keys mode) {
  return mode == Vehicle_Type_Keys::BUS || mode == Vehicle_Type_Keys::RAIL;
}
constexpr bool is_tnc_and_transit(Vehicle_Type_Keys mode) { return mode == Vehicle_Type_Keys::TNC_AND_RIDE; }
constexpr bool is_drive_to_transit(Vehicle_Type_Keys mode) {
  return mode >= Vehicle_Type_Keys::PARK_AND_RIDE && mode <= Vehicle_Type_Keys::KISS_AND_RAIL;
}
constexpr bool is_drive_from_transit(Vehicle_Type_Keys mode) {
  return mode >= Vehicle_Type_Keys::RIDE_AND_UNPARK && mode <= Vehicle_Type_Keys::RAIL_AND_REKISS;
}
constexpr bool is_drive_to_from_transit(Vehicle_Type_Keys mode) {
  return is_drive_to_transit(mode) || is_drive_from_transit(mode);
}
constexpr bool is_micromobility(Vehicle_Type_Keys mode) {
  return mode >= Vehicle_Type_Keys::MICROM && mode <= Vehicle_Type_Keys::MICROM_NODOCK_AND_TRANSIT;
}
constexpr bool is_rail_enforced(Vehicle_Type_Keys mode) {
  return mode == Vehicle_Type_Keys::RAIL || is_drive_to_from_transit(mode);
}
constexpr bool is_fail(Vehicle_Type_Keys mode) { return mode >= Vehicle_Type_Keys::FAIL_MODE; }
constexpr bool is_freight_vehicle(Vehicle_Type_Keys mode) {
  return mode == Vehicle_Type_Keys::TRUCK ||
         (mode >= Vehicle_Type_Keys::MD_TRUCK && mode <= Vehicle_Type_Keys::LD_TRUCK);
}

// Transit reached on foot, by car or by ride-hailing; with a shared bicycle it counts as micromobility.
constexpr bool is_transit(Vehicle_Type_Keys mode) {
  return is_walk_and_transit(mode) || is_drive_to_from_transit(mode) || is_tnc_and_transit(mode);
}

// Whether the mode is routed on the multimodal network rather than on roads alone.
constexpr bool is_multimodal(Vehicle_Type_Keys mode) {
  return is_transit(mode) || is_active(mode) || is_micromobility(mode);
}

// The mode whose skims stand for this one: a return trip has those of the way out, micromobility those of the bicycle.
Vehicle_Type_Keys get_skim_mode(Vehicle_Type_Keys mode);

}  // namespace Vehicle_Components::Types

namespace Demand_Components::Types {

enum class Trip_Types : std::int32_t {
  NULL_TRIP = -1,
  ABM = 11,
  EXTERNAL = 22,
  TNC_VEHICLE = 32,
  TNC_REQUEST = 33,
  FREIGHT = 44,
  TRANSIT = 55,
  UNSIMULATED = 99,
};

// The long-term choices of a person that a run may plan anew.
enum class ReplanableType {
  workplaces,
  vehicle_ownership,
  transit_pass_holding,
  escooter_participation,
  telecommute_frequency,
  on_demand_delivery,
  ecommerce_delivery,
};

// An unknown number or name is a fatal error. Freight is read as "FREIGHT" but written as "Freight".
Trip_Types tripTypeFromInt(int value);  // for hosts
Trip_Types tripTypeFromString(std::string_view name);
std::string tripTypeToString(Trip_Types type);
ReplanableType replanTypeFromString(std::string_view name);

}  // namespace Demand_Components::Types

using Demand_Components::Types::Trip_Types;
using Vehicle_Components::Types::Vehicle_Type_Keys;
