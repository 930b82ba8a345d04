/*
 * Translates the land use codes of the database into values, and values into the roles that a
 * place can play. Both lookups search the same table from the top, so a new land use needs its row
 * there for either to work.
 */
#include "traffic_simulator/places/Land_Use.h"

#include <algorithm>

#include "core/Fatal_Error.h"
#include "scenario_manager/Name_Table.h"

namespace Activity_Location_Components::Types {
namespace {

using Person_Components::Types::SCHOOL_TYPE;

struct Land_Use_Row {
  std::string_view name;
  LAND_USE value;
  Land_Use_Roles roles;
};

// In the role sets below, a role that isn't named keeps its default from `Land_Use_Roles`.
constexpr Land_Use_Roles nothing = {};
constexpr Land_Use_Roles mixed = {.home = true, .work = true, .discretionary = true};
constexpr Land_Use_Roles dwelling = {.home = true, .discretionary = true};
constexpr Land_Use_Roles open_to_visitors = {.work = true, .discretionary = true};
// A school is a workplace as well, but isn't marked as a place for discretionary visits.
constexpr Land_Use_Roles school(SCHOOL_TYPE type) { return {.work = true, .school = type}; }

// Two names may share a value, as "RES" and "RESIDENTIAL-SINGLE" do. The search by value stops at
// the first of them, so such rows must agree in their roles.
constexpr Land_Use_Row land_uses[] = {
    {"RES", LAND_USE::RESIDENTIAL_SINGLE, dwelling},
    {"RESIDENTIAL-SINGLE", LAND_USE::RESIDENTIAL_SINGLE, dwelling},
    {"RESIDENTIAL-MULTI", LAND_USE::RESIDENTIAL_MULTI, dwelling},
    {"ALL", LAND_USE::ALL, mixed},
    {"MIX", LAND_USE::MIX, mixed},
    {"BUSINESS", LAND_USE::BUSINESS, open_to_visitors},
    {"CIVIC", LAND_USE::CIVIC, open_to_visitors},
    {"CULTURE", LAND_USE::CULTURE, open_to_visitors},
    {"INDUSTRY", LAND_USE::INDUSTRY, open_to_visitors},
    {"MAJ_SHOP", LAND_USE::MAJ_SHOP, open_to_visitors},
    {"MEDICAL", LAND_USE::MEDICAL, open_to_visitors},
    {"SERVICES", LAND_USE::SERVICES, open_to_visitors},
    {"RETAIL", LAND_USE::RETAIL, open_to_visitors},
    {"RESTAURANT", LAND_USE::RESTAURANT, open_to_visitors},
    {"EDUCATION_PREK", LAND_USE::EDUCATION_PREK, school(SCHOOL_TYPE::PREK)},
    {"EDUCATION_K_8", LAND_USE::EDUCATION_K_8, school(SCHOOL_TYPE::K_8)},
    {"EDUCATION_9_12", LAND_USE::EDUCATION_9_12, school(SCHOOL_TYPE::GRADES_9_12)},
    {"HIGHER_EDUCATION", LAND_USE::HIGHER_EDUCATION, school(SCHOOL_TYPE::HIGHER_EDUCATION)},
    {"AGRICULTURE", LAND_USE::AGRICULTURE, nothing},
    {"DISTRIBUTION", LAND_USE::DISTRIBUTION, nothing},
    {"INTERMODAL", LAND_USE::INTERMODAL, nothing},
    {"HOTEL", LAND_USE::HOTEL, nothing},
    {"MANUFACTURING", LAND_USE::MANUFACTURING, nothing},
    {"NONE", LAND_USE::NONE, nothing},
    {"NON_RESIDENTIAL", LAND_USE::NON_RESIDENTIAL, nothing},
    {"RECREATION", LAND_USE::RECREATION, nothing},
    {"SPECIAL_GEN", LAND_USE::SPECIAL_GEN, nothing},
    {"TRANSIT_STOP", LAND_USE::TRANSIT_STOP, nothing},
    {"EXTERNAL", LAND_USE::EXTERNAL, nothing},
};

}  // namespace

// The match is exact, including case and the mix of hyphens and underscores. An unknown code is
// fatal, and the message lists the allowed names.
LAND_USE landUseFromString(std::string_view text) {
  const auto* row = std::ranges::find(land_uses, text, &Land_Use_Row::name);
  if (row == std::end(land_uses))
    THROW_FATAL_ERROR("Error: undefined land use code '" << text << "' found in database."
                                                         << velmora::allowed_names(land_uses));
  return row->value;
}

// The result of the search is used directly, so `land_use` must be a value that has a row. For
// example, RESIDENTIAL_SINGLE stops at the row "RES" and gives home and discretionary.
Land_Use_Roles roles_of(LAND_USE land_use) {
  return std::ranges::find(land_uses, land_use, &Land_Use_Row::value)->roles;
}

}  // namespace Activity_Location_Components::Types
