// What people do, and what becomes of their plans. Databases hold the numbers and the names.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/Day_Length.h"

namespace Activity_Components::Types {

enum class ACTIVITY_TYPES : std::int32_t {
  NONE = -1,
  WORK_AT_HOME = 0,
  HOME = 1,
  WORK = 2,
  OTHER_WORK = 3,  // it has no name in records
  SCHOOL = 4,
  SHOP_MAJOR = 5,
  SHOP_OTHER = 6,
  SERVICE = 7,
  HEALTHCARE = 8,
  PERSONAL = 9,
  ERRANDS = 10,
  PICKUP_DROPOFF = 11,
  EAT_OUT = 12,
  RELIGIOUS_CIVIC = 13,
  LEISURE = 14,
  RECREATION = 15,
  SOCIAL = 16,
  OTHER = 18,
  PART_WORK = 22,
  EV_CHARGING = 23,
};

// Why a plan was refused, or that it wasn't. Those from 8 on are only told apart in the summary: to the database, such
// a plan has no time.
enum class PLANNING_STATUS : std::int32_t {
  SCHEDULED = 0,
  NO_MODE_FOR_CHILD = 1,
  TIMING_CONFLICT = 2,
  TRIP_WITHOUT_ENDS = 3,
  NO_MODE = 4,
  NO_DESTINATION = 5,
  NO_ROUTE = 6,
  SCHOOL_BUS_NOT_ALLOWED = 7,
  OVER_AT_START = 8,
  AFTER_PLANNING_DAY = 9,
  TOO_LATE = 10,  // the person came too late to what comes before
};

// What a planner is told of a refused plan: "no way there".
std::string_view reason_of(PLANNING_STATUS status);

// "WORK", "SHOP-MAJOR" and so on. A type without a name is a fatal error.
std::string activityTypeToString(ACTIVITY_TYPES type);
// The type of exactly this name, if there is one.
std::optional<ACTIVITY_TYPES> activity_type_named(std::string_view name);

// At the person's own workplace.
constexpr bool is_work(ACTIVITY_TYPES type) {
  return type == ACTIVITY_TYPES::WORK || type == ACTIVITY_TYPES::PART_WORK;
}

// At the person's own workplace or school.
constexpr bool is_work_or_school(ACTIVITY_TYPES type) { return is_work(type) || type == ACTIVITY_TYPES::SCHOOL; }

// Work or school anywhere away from home.
constexpr bool is_mandatory(ACTIVITY_TYPES type) {
  return is_work_or_school(type) || type == ACTIVITY_TYPES::OTHER_WORK;
}

constexpr bool is_at_home(ACTIVITY_TYPES type) {
  return type == ACTIVITY_TYPES::WORK_AT_HOME || type == ACTIVITY_TYPES::HOME;
}

// A person's plans end with the first day, in seconds.
inline constexpr float end_of_planning_day = velmora::seconds_per_day;

// Until this second of the run the first plans are made, and nobody leaves home.
inline constexpr float end_of_initial_planning = 396;

// How many sub-iterations there are for the members of a household to enter plans into their schedules.
inline constexpr std::uint64_t distinct_activity_planning_subiterations = 75;

}  // namespace Activity_Components::Types

using Activity_Components::Types::ACTIVITY_TYPES;
using Activity_Components::Types::PLANNING_STATUS;
