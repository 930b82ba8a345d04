/*
 * Turns the database rows of a household, its members, their plans and its cars into the
 * properties from which the model builds its objects. The functions wrap their row in a Table_Row,
 * so that a refused value is reported with table, column and id, and send numbers through the
 * small range-checking helpers at the top. Locations, activity types, modes and vehicle types are
 * looked up, and one that isn't found is fatal. Look-ups of locations need the network to be
 * loaded, and planned start times need the scenario. Nothing is stored here, so the functions can
 * be called in any order.
 */
#include "population/Record_Conversion.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <utility>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace velmora {
namespace {

using namespace Person_Components::Implementations;

// An age beyond this is refused, not cut down to it.
constexpr int oldest_person = 150;
constexpr int highest_grade = 16;
constexpr int hours_of_a_week = 168;
constexpr float full_time_hours = 35;

// A row that has no key yet is reported with the id 0.
Table_Row row_of(const io::Household& row) { return {"Household", row.household.null() ? 0 : *row.household}; }
Table_Row row_of(const io::Person& row) { return {"Person", row.person.null() ? 0 : *row.person}; }

// The range is checked before the cast, because casting a number that 16 bits can't hold would
// quietly give a different one.
std::int16_t count(const Table_Row& row, const char* column, double value,
                   int most = std::numeric_limits<std::int16_t>::max()) {
  return static_cast<std::int16_t>(row.number(column, value, 0, most));
}

// A census code, which may be negative for "doesn't apply".
std::int16_t code(const Table_Row& row, const char* column, int value) {
  using Limits = std::numeric_limits<std::int16_t>;
  return static_cast<std::int16_t>(row.number(column, value, Limits::min(), Limits::max()));
}

// The id is tested against the range of int first: cut to 32 bits, 4294967297 would become 1 and
// find somebody else's location.
Activity_Location& location(const Table_Row& row, const char* column, std::int64_t id) {
  if (std::in_range<int>(id))
    if (Activity_Location* found = the_network().get_location_by_uuid(static_cast<int>(id), true)) return *found;
  row.fail_unknown(column, id, "Location");
}

// Gives the network's internal index, not the id of the database. An id of 0 or less means that
// there is no such place, which becomes -1.
std::int32_t location_index(const Table_Row& row, const char* column, int id) {
  return id > 0 ? location(row, column, id)._internal_id : -1;
}

// Nothing for 0 or less, and for NULL, which is read as NaN.
std::optional<float> seconds(const Table_Row& row, const char* column, double value) {
  return value > 0 ? std::optional(row.number(column, value)) : std::nullopt;
}

ACTIVITY_TYPES activity_type(const Table_Row& row, const std::string& name) {
  const auto type = Activity_Components::Types::activity_type_named(name);
  if (!type) THROW_FATAL_ERROR(row.at("type") << "there is no activity type '" << name << "'.");
  return *type;
}

// Freight vehicles are refused, and so are the failure values, except NO_MOVE. A refused mode
// leaves the try block and an unknown name leaves the catch block, so both arrive at the one error
// at the end.
Vehicle_Type_Keys travel_mode(const Table_Row& row, const std::string& name) {
  try {
    const Vehicle_Type_Keys mode = Vehicle_Components::Types::vehicleTypeFromString(name);
    if (!is_freight_vehicle(mode) && (!is_fail(mode) || mode == Vehicle_Type_Keys::NO_MOVE)) return mode;
  } catch (const std::runtime_error&) {
    // An unknown name gets the same message.
  }
  THROW_FATAL_ERROR(row.at("mode") << "'" << name << "' is no mode by which a person travels.");
}

// A pupil without a school needs a grade, by which a school is chosen.
void check_pupil(const io::Person& person) {
  if (person.school_location_id > 0) return;
  // Has to stay alive during the check below, whose failure it explains. The checked number itself
  // isn't needed.
  const Error_Context context("who plans to go to school needs it, or a \"school_location_id\"");
  row_of(person).number("school_grade_level", person.school_grade_level, 1, highest_grade);
}

}  // namespace

void check_id(const Household_Records& records) {
  // A household without a key passes, since it gets one when it is stored.
  if (records.household.household.null()) return;
  const std::int64_t id = *records.household.household;
  // The upper limit counts only if there are cars: 3000000000 is accepted for a household without
  // cars and refused for one that has a car.
  if (id < 1 || (id > std::numeric_limits<int>::max() && !records.vehicles.empty()))
    THROW_FATAL_ERROR(row_of(records.household).at("household")
                      << "an id from 1 to " << std::numeric_limits<int>::max()
                      << " is needed. For a vehicle, a \"hhold\" below 1 means that no household owns it.");
}

Activity_Location& home_of(const io::Household& row) { return location(row_of(row), "location", row.location); }

// The number of vehicles is that of the car rows at hand, not a column of the household.
velmora::Household_Static_Properties properties_of(const Household_Records& records) {
  const io::Household& household = records.household;
  const Table_Row row = row_of(household);
  return {.income = static_cast<float>(household.income),
          .workers = count(row, "workers", household.workers),
          .vehicles = count(row, "vehicles", static_cast<double>(records.vehicles.size())),
          .bikes = count(row, "bikes", household.bikes)};
}

// Negative work hours count as 0, and more than 168 are refused. The rest is divided by twice the
// full-time hours, so 35 hours give 0.5 and 70 give 1.
Person_Static_Properties static_properties_of(const io::Person& person) {
  const Table_Row row = row_of(person);
  return {.income = static_cast<float>(person.income),
          .work_hours =
              row.number("work_hours", std::max(person.work_hours, 0), 0, hours_of_a_week) / (2 * full_time_hours),
          .age = count(row, "age", person.age, oldest_person),
          .gender = code(row, "gender", person.gender),
          .race = code(row, "race", person.race),
          .journey_to_work_mode = code(row, "journey_to_work_mode", person.journey_to_work_mode),
          .school_enrollment = code(row, "school_enrollment", person.school_enrollment),
          .school_grade_level =
              Person_Components::Types::SCHOOL_GRADE_LEVEL{code(row, "school_grade_level", person.school_grade_level)},
          .education = code(row, "education", person.education),
          .employment = code(row, "employment", person.employment),
          .industry = code(row, "industry", person.industry),
          .telecommute_level = code(row, "telecommute_level", person.telecommute_level)};
}

QUELTA_Person_Properties_Implementation properties_of(const io::Person& person) {
  const Table_Row row = row_of(person);
  return {.work_location_index = location_index(row, "work_location_id", person.work_location_id),
          .school_location_index = location_index(row, "school_location_id", person.school_location_id),
          .escooter_use_level = code(row, "escooter_use_level", person.escooter_use_level)};
}

Intended_Activity intention_of(const io::Planned_Activity& activity, const io::Person& person) {
  const Table_Row row = {"Planned_Activity", activity.id};
  Intended_Activity intended = {.type = activity_type(row, activity.type),
                                .start = seconds(row, "start_time", activity.start_time),
                                .duration = seconds(row, "duration", activity.duration),
                                .planning_time = static_cast<float>(activity.plan_time)};
  // The model counts from the start of the scenario: with a start at 21600, a planned 28800
  // becomes 7200. This comes after the test for a missing time, which looks at the value of the
  // database.
  if (intended.start) *intended.start -= the_scenario().start_time_in_seconds;
  if (!activity.mode.empty()) intended.mode = travel_mode(row, activity.mode);
  // A location in the plan settles the place. Only a school activity without one falls back on the
  // person's school or grade, so only then are these checked.
  if (activity.location_id > 0)
    intended.location = &location(row, "location_id", activity.location_id);
  else if (intended.type == ACTIVITY_TYPES::SCHOOL)
    check_pupil(person);
  return intended;
}

// Searches under the name of the vehicle's row, so that a missing type is reported for the car
// that asks for it.
const Vehicle_Types::Type& type_of(const io::Vehicle& row, const Vehicle_Types& types) {
  return Table_Row{"Vehicle", row.vehicle_id}.find(types, "type", row.type, "Vehicle_Type");
}

}  // namespace velmora
