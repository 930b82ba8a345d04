#include "traffic_simulator/places/Parking_Type.h"

#include <utility>

#include "core/Fatal_Error.h"

namespace Parking_Components::Types {

PARKING_TYPE parkingTypeFromString(std::string_view text) {
  using enum PARKING_TYPE;
  static constexpr std::pair<std::string_view, PARKING_TYPE> types[] = {
      {"garage", GARAGE},     {"airport", GARAGE},    {"lot", LOT},
      {"transit", LOT},       {"street", STREET},     {"meter", METER},
      {"location", LOCATION}, {"external", EXTERNAL}, {"parking_sink", PARKING_SINK}};
  for (const auto& [name, type] : types)
    if (name == text) return type;
  THROW_FATAL_ERROR("Error: undefined parking type code '" << text << "'");
}

}  // namespace Parking_Components::Types
