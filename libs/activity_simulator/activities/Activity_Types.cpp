#include "activity_simulator/activities/Activity_Types.h"

#include <utility>

#include "core/Fatal_Error.h"

namespace Activity_Components::Types {
namespace {

using enum ACTIVITY_TYPES;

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

}  // namespace

std::string activityTypeToString(ACTIVITY_TYPES type) {
  for (const auto& [named, name] : names)
    if (named == type) return std::string(name);
  THROW_FATAL_ERROR("Forgot to write string convert for activity type '" << static_cast<int>(type) << "'");
}

std::optional<ACTIVITY_TYPES> activity_type_named(std::string_view name) {
  for (const auto& [type, its_name] : names)
    if (its_name == name) return type;
  return std::nullopt;
}

}  // namespace Activity_Components::Types
