// What a location is used for, and which activities that makes possible there.
#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <string_view>

namespace Person_Components::Types {

enum class SCHOOL_TYPE { PREK, K_8, GRADES_9_12, HIGHER_EDUCATION };
inline constexpr std::size_t school_type_count = 4;

}  // namespace Person_Components::Types

namespace Activity_Location_Components::Types {

// clang-format off
enum class LAND_USE {
  AGRICULTURE, ALL, BUSINESS, CIVIC, CULTURE, DISTRIBUTION, INTERMODAL, EDUCATION_PREK, EDUCATION_K_8, EDUCATION_9_12,
  HIGHER_EDUCATION, HOTEL, INDUSTRY, MANUFACTURING, MAJ_SHOP, MEDICAL, MIX, NONE, NON_RESIDENTIAL, RESIDENTIAL_SINGLE,
  RESIDENTIAL_MULTI, RECREATION, SPECIAL_GEN, TRANSIT_STOP, SERVICES, RETAIL, RESTAURANT, EXTERNAL
};
// clang-format on

// The activities for which a location of some land use may be chosen.
struct Land_Use_Roles {
  bool home = false;
  bool work = false;
  bool discretionary = false;
  std::optional<Person_Components::Types::SCHOOL_TYPE> school = {};

  bool any() const { return home || work || discretionary || school; }
};

// The land use that the supply database calls `text`; capitals matter, and an unknown text is fatal.
LAND_USE landUseFromString(std::string_view text);

Land_Use_Roles roles_of(LAND_USE land_use);

}  // namespace Activity_Location_Components::Types

namespace Freight_Components::Types {

// The land uses at which freight may be picked up or delivered.
inline constexpr std::array all_freight_landuses = [] {
  using enum Activity_Location_Components::Types::LAND_USE;
  return std::array{ALL, AGRICULTURE, BUSINESS,   DISTRIBUTION,    INTERMODAL, INDUSTRY, MANUFACTURING, MAJ_SHOP,
                    MIX, RETAIL,      RESTAURANT, NON_RESIDENTIAL, SERVICES,   HOTEL,    NONE};
}();

}  // namespace Freight_Components::Types
