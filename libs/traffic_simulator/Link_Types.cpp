#include "traffic_simulator/Link_Types.h"

#include <ostream>
#include <utility>

#include "core/Fatal_Error.h"

namespace Link_Components::Types {

std::optional<Link_Type_Keys> find_link_type(std::string_view text) {
  static constexpr std::pair<std::string_view, Link_Type_Keys> types[] = {{"LOCAL", LOCAL},
                                                                          {"COLLECTOR", LOCAL},
                                                                          {"ARTERIAL", ARTERIAL},
                                                                          {"MAJOR", ARTERIAL},
                                                                          {"MINOR", ARTERIAL},
                                                                          {"OTHER", ARTERIAL},
                                                                          {"BUSWAY", ARTERIAL},
                                                                          {"PRINCIPAL", ARTERIAL},
                                                                          {"FREEWAY", FREEWAY},
                                                                          {"RAMP", RAMP},
                                                                          {"EXPRESSWAY", EXPRESSWAY},
                                                                          {"EXTERNAL", EXTERNAL},
                                                                          {"BIKEWAY", BIKEWAY},
                                                                          {"WALK", WALK},
                                                                          {"FERRY", FERRY}};
  for (const auto& [name, key] : types)
    if (name == text) return key;
  return std::nullopt;
}

Link_Type_Keys linkTypeFromString(std::string_view text) {
  const auto key = find_link_type(text);
  if (!key) THROW_FATAL_ERROR("Unknown link type: " << text);
  return *key;
}

Link_Type_Keys linkTypeFromGtfsId(int route_type) {
  if (route_type >= 0 && route_type <= 7) return static_cast<Link_Type_Keys>(TRAM + route_type);
  if (route_type == 11) return TROLLEYBUS;
  if (route_type == 12) return MONORAIL;
  THROW_FATAL_ERROR("Unknown GTFS type ID: " << route_type);
}

}  // namespace Link_Components::Types

namespace Network_Components::Types {

std::ostream& operator<<(std::ostream& out, Link_ID_Dir key) {
  return out << "Link(" << key.id << ',' << key.dir << ')';
}

}  // namespace Network_Components::Types
