/*
 * Turns the link types of input tables and GTFS feeds into link type keys, and prints the keys
 * that name one direction of a link. Text goes through one table of names, which serves both the
 * lookup and the allowed names in the error message, so the two can't drift apart.
 */
#include "traffic_simulator/Link_Types.h"

#include <ostream>

#include "core/Fatal_Error.h"
#include "scenario_manager/Name_Table.h"

namespace Link_Components::Types {

namespace {

// Several names may share a key: "MAJOR" and "BUSWAY" both become ARTERIAL. Keys without a row,
// such as OFF_RAMP or BUS, can't come from text.
constexpr velmora::Named<Link_Type_Keys> types[] = {{LOCAL, "LOCAL"},
                                                    {LOCAL, "COLLECTOR"},
                                                    {ARTERIAL, "ARTERIAL"},
                                                    {ARTERIAL, "MAJOR"},
                                                    {ARTERIAL, "MINOR"},
                                                    {ARTERIAL, "OTHER"},
                                                    {ARTERIAL, "BUSWAY"},
                                                    {ARTERIAL, "PRINCIPAL"},
                                                    {FREEWAY, "FREEWAY"},
                                                    {RAMP, "RAMP"},
                                                    {EXPRESSWAY, "EXPRESSWAY"},
                                                    {EXTERNAL, "EXTERNAL"},
                                                    {BIKEWAY, "BIKEWAY"},
                                                    {WALK, "WALK"},
                                                    {FERRY, "FERRY"}};

}  // namespace

std::optional<Link_Type_Keys> find_link_type(std::string_view text) { return velmora::key_named(types, text); }

std::string unknown_link_type(std::string_view text) {
  return "Unknown link type: " + std::string(text) + velmora::allowed_names(types);
}

Link_Type_Keys linkTypeFromString(std::string_view text) {
  if (const auto key = find_link_type(text)) return *key;
  THROW_FATAL_ERROR(unknown_link_type(text));
}

Link_Type_Keys linkTypeFromGtfsId(int route_type) {
  // GTFS types 0 to 7 lie in the same order as the keys from TRAM on, so type 3 gives 9 + 3 = 12,
  // which is BUS. Reordering those keys would break this. Types 11 and 12 follow a gap in the GTFS
  // numbers and are mapped one by one.
  if (route_type >= 0 && route_type <= 7) return static_cast<Link_Type_Keys>(TRAM + route_type);
  if (route_type == 11) return TROLLEYBUS;
  if (route_type == 12) return MONORAIL;
  THROW_FATAL_ERROR("Unknown GTFS type ID: " << route_type << " (allowed: 0 to 7, 11 and 12, not the extended ones)");
}

}  // namespace Link_Components::Types

namespace Network_Components::Types {

std::ostream& operator<<(std::ostream& out, Link_ID_Dir key) {
  return out << "Link(" << key.id << ',' << key.dir << ')';
}

}  // namespace Network_Components::Types
