/*
 * Converts travel modes, trip types and replanning choices between enumerators and text, and
 * reduces a mode to the one used for skims. Names come from constant tables searched in either
 * direction; modes and the outcomes of failed trips have separate tables, which the mode functions
 * try in turn. Failure differs by function: an unknown mode name throws a plain exception, a mode
 * without a name still gets a text, and unknown trip types or replanning choices are fatal errors.
 */
#include "scenario_manager/Vehicle_Type_Keys.h"

#include <stdexcept>

#include "core/Fatal_Error.h"
#include "scenario_manager/Name_Table.h"

using velmora::Named;

namespace Vehicle_Components::Types {
namespace {

using enum Vehicle_Type_Keys;

constexpr Named<Vehicle_Type_Keys> mode_names[] = {
    {SOV, "SOV"},
    {HOV, "HOV"},
    {TRUCK, "TRUCK"},
    {BUS, "BUS"},
    {RAIL, "RAIL"},
    {BIKE, "BIKE"},
    {WALK, "WALK"},
    {TAXI, "TAXI"},
    {SCHOOLBUS, "SCHOOLBUS"},
    {PARK_AND_RIDE, "PARK_AND_RIDE"},
    {KISS_AND_RIDE, "KISS_AND_RIDE"},
    {PARK_AND_RAIL, "PARK_AND_RAIL"},
    {KISS_AND_RAIL, "KISS_AND_RAIL"},
    {TNC_AND_RIDE, "TNC_AND_RIDE"},
    {MD_TRUCK, "MD_TRUCK"},
    {HD_TRUCK, "HD_TRUCK"},
    {BPLATE, "BPLATE"},
    {LD_TRUCK, "LD_TRUCK"},
    {RIDE_AND_UNPARK, "RIDE_AND_UNPARK"},
    {RIDE_AND_REKISS, "RIDE_AND_REKISS"},
    {RAIL_AND_UNPARK, "RAIL_AND_UNPARK"},
    {RAIL_AND_REKISS, "RAIL_AND_REKISS"},
    {MICROM, "MICROM"},
    {MICROM_NODOCK, "MICROM_NODOCK"},
    {MICROM_AND_TRANSIT, "MICROM_AND_TRANSIT"},
    {MICROM_NODOCK_AND_TRANSIT, "MICROM_NODOCK_AND_TRANSIT"},
};

// What a trip that didn't take place has in place of a mode.
constexpr Named<Vehicle_Type_Keys> outcome_names[] = {
    {FAIL_MODE, "FAIL_MODE"},
    {FAIL_ROUTE, "FAIL_ROUTE"},
    {FAIL_REROUTE, "FAIL_REROUTE"},
    {FAIL_UNPARK, "FAIL_UNPARK"},
    {FAIL_UNPARK2, "FAIL_UNPARK2"},
    {FAIL_MODE1, "FAIL_MODE1"},
    {FAIL_MODE2, "FAIL_MODE2"},
    {FAIL_MODE3, "FAIL_MODE3"},
    {FAIL_ROUTE_ACTIVE, "FAIL_ROUTE_ACTIVE"},
    {FAIL_ROUTE_WALK_AND_TRANSIT, "FAIL_ROUTE_WALK_AND_TRANSIT"},
    {FAIL_ROUTE_DRIVE_TO_TRANSIT, "FAIL_ROUTE_DRIVE_TO_TRANSIT"},
    {FAIL_ROUTE_DRIVE_FROM_TRANSIT, "FAIL_ROUTE_DRIVE_FROM_TRANSIT"},
    {FAIL_ROUTE_TNC_AND_TRANSIT, "FAIL_ROUTE_TNC_AND_TRANSIT"},
    {FAIL_ROUTE_TNC, "FAIL_ROUTE_TNC"},
    {FAIL_ROUTE_SOV, "FAIL_ROUTE_SOV"},
    {FAIL_ROUTE_MICROMOBILITY, "FAIL_ROUTE_MICROMOBILITY"},
    {NO_MOVE, "NO_MOVE"},
};

}  // namespace

std::string Get_Vehicle_Mode_String(Vehicle_Type_Keys mode) {
  if (const auto name = name_of(mode_names, mode)) return std::string(*name);
  if (const auto name = name_of(outcome_names, mode)) return std::string(*name);
  // The numbering has gaps, so a cast number may have no name: 6 gives "FAIL: 6", even though
  // is_fail holds only from 999 up. vehicleTypeFromString doesn't read this form back.
  return "FAIL: " + std::to_string(static_cast<int>(mode));
}

Vehicle_Type_Keys vehicleTypeFromString(std::string_view name) {
  if (const auto mode = key_named(mode_names, name)) return *mode;
  // No name is in both tables, so the order of the two lookups doesn't affect the result.
  if (const auto outcome = key_named(outcome_names, name)) return *outcome;
  // The message lists the travel modes only, although the outcome names are accepted as well.
  throw std::runtime_error("No such vehicle type: " + std::string(name) + allowed_names(mode_names));
}

// Applying this twice changes nothing more, because the results map to themselves: RAIL_AND_UNPARK
// gives PARK_AND_RAIL, which stays as it is.
Vehicle_Type_Keys get_skim_mode(Vehicle_Type_Keys mode) {
  switch (mode) {
    case RIDE_AND_UNPARK:
      return PARK_AND_RIDE;
    case RIDE_AND_REKISS:
      return KISS_AND_RIDE;
    case RAIL_AND_UNPARK:
      return PARK_AND_RAIL;
    case RAIL_AND_REKISS:
      return KISS_AND_RAIL;
    default:
      // The range test covers 29 to 32, so micromobility combined with transit also becomes BIKE
      // and not a transit mode. Other modes pass through unchanged, failure outcomes included.
      return is_micromobility(mode) ? BIKE : mode;
  }
}

}  // namespace Vehicle_Components::Types

namespace Demand_Components::Types {
namespace {

using enum Trip_Types;
using enum ReplanableType;

constexpr Named<Trip_Types> trip_type_names[] = {
    {NULL_TRIP, "NULL"},          {ABM, "ABM"},         {EXTERNAL, "External"}, {TNC_VEHICLE, "TNC_Vehicle"},
    {TNC_REQUEST, "TNC_Request"}, {FREIGHT, "FREIGHT"}, {TRANSIT, "TRANSIT"},   {UNSIMULATED, "UNSIMULATED"},
};

constexpr Named<ReplanableType> replan_names[] = {
    {workplaces, "workplaces"},
    {vehicle_ownership, "vehicle_ownership"},
    {transit_pass_holding, "transit_pass_holding"},
    {escooter_participation, "escooter_participation"},
    {telecommute_frequency, "telecommute_frequency"},
    {on_demand_delivery, "on_demand_delivery"},
    {ecommerce_delivery, "ecommerce_delivery"},
};

}  // namespace

Trip_Types tripTypeFromInt(int value) {
  const auto type = static_cast<Trip_Types>(value);
  // The valid numbers are scattered, so the table decides instead of a range: 11 is ABM and -1 is
  // NULL_TRIP, but 12 has no row and is fatal. The cast before the check is harmless, as the
  // enumeration has a fixed underlying type. A new trip type is refused until it has a row.
  if (name_of(trip_type_names, type)) return type;
  THROW_FATAL_ERROR("Trip type '" << value << "' is not a valid type of trip in our schema!");
}

Trip_Types tripTypeFromString(std::string_view name) {
  if (const auto type = key_named(trip_type_names, name)) return *type;
  THROW_FATAL_ERROR("Forgot to write string convert for Trip type '" << name << "'" << allowed_names(trip_type_names));
}

std::string tripTypeToString(Trip_Types type) {
  // This must come before the lookup, which would return the table's "FREIGHT", the spelling used
  // for reading.
  if (type == FREIGHT) return "Freight";
  if (const auto name = name_of(trip_type_names, type)) return std::string(*name);
  THROW_FATAL_ERROR("Forgot to write string convert for Trip type '" << static_cast<int>(type) << "'");
}

ReplanableType replanTypeFromString(std::string_view name) {
  if (const auto type = key_named(replan_names, name)) return *type;
  THROW_FATAL_ERROR("Forgot to write string convert for Replan type '" << name << "'" << allowed_names(replan_names));
}

}  // namespace Demand_Components::Types
