// The kinds of link, and the key by which tables name one direction of a link.
#pragma once

#include <cstdint>
#include <iosfwd>
#include <optional>
#include <string_view>

#include "scenario_manager/Scenario_Types.h"

namespace Link_Components::Types {

// Roads come first, then cycling and walking, then one key for each GTFS route type.
enum Link_Type_Keys : std::uint8_t {
  FREEWAY = 0,
  RAMP = 1,
  OFF_RAMP = 2,
  EXPRESSWAY = 3,
  ARTERIAL = 4,
  LOCAL = 5,
  EXTERNAL = 6,
  BIKEWAY = 7,
  WALK = 8,
  TRAM = 9,
  SUBWAY = 10,
  RAIL = 11,
  BUS = 12,
  FERRY = 13,
  CABLE_TRAM = 14,
  AERIAL_LIFT = 15,
  FUNICULAR = 16,
  TROLLEYBUS = 17,
  MONORAIL = 18,
};

constexpr bool is_road(Link_Type_Keys key) { return key <= EXTERNAL; }
constexpr bool is_transit(Link_Type_Keys key) { return key >= TRAM; }
// Not main-line rail.
constexpr bool is_urban_rail(Link_Type_Keys key) {
  return key == TRAM || key == SUBWAY || key == CABLE_TRAM || key == AERIAL_LIFT || key == FUNICULAR || key == MONORAIL;
}
constexpr bool is_highway(Link_Type_Keys key) { return key == FREEWAY || key == EXPRESSWAY || key == EXTERNAL; }
constexpr bool is_ramp(Link_Type_Keys key) { return key == RAMP || key == OFF_RAMP; }
constexpr bool is_street(Link_Type_Keys key) { return key == ARTERIAL || key == LOCAL; }
// Whether people may get out of a car there.
constexpr bool lets_people_out(Link_Type_Keys key) { return is_street(key) || key == EXTERNAL; }

// The key of a text in the Link table's "type" column. For an unknown text the first returns nothing, and the second
// says what to tell the user; the third, which is for hosts, does both.
std::optional<Link_Type_Keys> find_link_type(std::string_view text);
std::string unknown_link_type(std::string_view text);
Link_Type_Keys linkTypeFromString(std::string_view text);

// The key of a GTFS route type; an unknown one is fatal.
Link_Type_Keys linkTypeFromGtfsId(int route_type);

// Bits of a link's `use_code`: a vehicle may use the link when its own mask shares one.
inline constexpr std::uint64_t restricted_lane_use = 1;
inline constexpr std::uint64_t general_purpose_use = 128;

// A loss of capacity from `start_time` until before `end_time`, in seconds.
struct TrafficIncident {
  int start_time;
  int end_time;
  int link;
  int dir;
  float capacity_scale;
};

}  // namespace Link_Components::Types

namespace Network_Components::Types {

// One direction of a link: 0 leads from node a to node b, 1 back.
struct Link_ID_Dir {
  static constexpr int largest_id = (1 << 30) - 1;  // its codes still fit 32 bits

  int id;
  int dir;

  // The key of a link code. A negative code gives a key that no link has.
  static constexpr Link_ID_Dir from_code(int code) { return {code / 2, code % 2}; }

  // Whether a link can have this key.
  constexpr bool is_valid() const { return id >= 0 && id <= largest_id && (dir == 0 || dir == 1); }

  // The link code of a valid key.
  constexpr int code() const { return 2 * id + dir; }

  bool operator==(const Link_ID_Dir&) const = default;
};

// Writes "Link(12,1)".
std::ostream& operator<<(std::ostream& out, Link_ID_Dir key);

}  // namespace Network_Components::Types
