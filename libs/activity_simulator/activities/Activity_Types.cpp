/*
 * Translates activity types to and from their names in records, and refusals to short reasons. One
 * table of pairs serves both directions of the type names by linear search, while a reason is
 * found by the number of its status.
 */
#include "activity_simulator/activities/Activity_Types.h"

#include <iterator>
#include <tuple>
#include <utility>

#include "core/Fatal_Error.h"
#include "traveler_simulator/Plan_Counts.h"

namespace Activity_Components::Types {
namespace {

using enum ACTIVITY_TYPES;

// `NONE` and `OTHER_WORK` are absent, so converting them to a string is a fatal error, and no name
// yields them.
constexpr std::pair<ACTIVITY_TYPES, std::string_view> names[] = {
    {WORK_AT_HOME, "WORK AT HOME"},
    {HOME, "HOME"},
    {WORK, "WORK"},
    {SCHOOL, "SCHOOL"},
    {SHOP_MAJOR, "SHOP-MAJOR"},
    {SHOP_OTHER, "SHOP-OTHER"},
    {SERVICE, "SERVICE"},
    {HEALTHCARE, "HEALTHCARE"},
    {PERSONAL, "PERSONAL"},
    {ERRANDS, "ERRANDS"},
    {PICKUP_DROPOFF, "PICKUP-DROPOFF"},
    {EAT_OUT, "EAT OUT"},
    {RELIGIOUS_CIVIC, "RELIGIOUS-CIVIC"},
    {LEISURE, "LEISURE"},
    {RECREATION, "RECREATION"},
    {SOCIAL, "SOCIAL"},
    {OTHER, "OTHER"},
    {PART_WORK, "PART_WORK"},
    {EV_CHARGING, "EV_CHARGING"},
};

// The order is that of the numbers in `PLANNING_STATUS`: `TOO_LATE` is 10 and comes last.
constexpr std::string_view reasons[] = {
    "none",
    "nobody can bring the child",
    "no time",
    "its trip has no ends",
    "no mode",
    "no place",
    "no way there",
    "no school bus",
    "over at the start of the run, or more than half over",
    "more than 24 hours after the start of the run",
    "too late after what came before",
};
// This catches a missing reason, but not two in the wrong order.
static_assert(std::size(reasons) == std::tuple_size_v<decltype(velmora::Plan_Counts::refused)>);

}  // namespace

std::string activityTypeToString(ACTIVITY_TYPES type) {
  for (const auto& [named, name] : names)
    if (named == type) return std::string(name);
  THROW_FATAL_ERROR("Forgot to write string convert for activity type '" << static_cast<int>(type) << "'");
}

std::string_view reason_of(PLANNING_STATUS status) { return reasons[static_cast<std::size_t>(status)]; }

// Spelling and case must match: `SHOP MAJOR` finds nothing.
std::optional<ACTIVITY_TYPES> activity_type_named(std::string_view name) {
  for (const auto& [type, its_name] : names)
    if (its_name == name) return type;
  return std::nullopt;
}

}  // namespace Activity_Components::Types
