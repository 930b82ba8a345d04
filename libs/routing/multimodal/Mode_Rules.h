// Which legs a mode may combine.
#pragma once

#include <cstddef>
#include <cstdint>

#include "routing/multimodal/Multimodal_Path.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traffic_simulator/Link_Types.h"

namespace velmora {

// The kinds of transit whose times are told apart. A ferry is none of them.
enum class Line_Class : std::uint8_t { bus, rail, commuter_rail, other };

constexpr Line_Class line_class(Link_Components::Types::Link_Type_Keys type) {
  namespace Types = Link_Components::Types;
  if (type == Types::BUS || type == Types::TROLLEYBUS) return Line_Class::bus;
  if (type == Types::RAIL) return Line_Class::commuter_rail;
  return Types::is_urban_rail(type) ? Line_Class::rail : Line_Class::other;
}

// Where the times of a class are counted; not for `other`.
struct Line_Measures {
  float Path_Measures::*wait_time;
  float Path_Measures::*ivt_time;
};
constexpr Line_Measures measures_of(Line_Class line) {
  constexpr Line_Measures by_class[] = {{&Path_Measures::bus_wait_time, &Path_Measures::bus_ivt_time},
                                        {&Path_Measures::rail_wait_time, &Path_Measures::rail_ivt_time},
                                        {&Path_Measures::comm_rail_wait_time, &Path_Measures::comm_rail_ivt_time}};
  return by_class[static_cast<std::size_t>(line)];
}

constexpr bool runs_on_rails(Link_Components::Types::Link_Type_Keys type) {
  return line_class(type) == Line_Class::rail || line_class(type) == Line_Class::commuter_rail;
}

// A trip changes between the traveller's own car and transit only after more than this many seconds.
inline constexpr float shortest_leg = 180;

struct Mode_Rules {
  // The rules of a mode for routes, and for skims. A mode without rules goes nowhere.
  static Mode_Rules for_routes(Vehicle_Type_Keys mode);
  static Mode_Rules for_skims(Vehicle_Type_Keys mode);

  enum class Lines : std::uint8_t { none, rail, all };
  enum class Walking : std::uint8_t { never, always, after_driving, after_hailed_ride };
  enum class Cycling : std::uint8_t { never, own, dockless, docked };
  enum class Driving : std::uint8_t { never, all_the_way, to_transit, from_transit, hailed };

  bool rides(Link_Components::Types::Link_Type_Keys type) const {
    return lines == Lines::all || (lines == Lines::rail && runs_on_rails(type));
  }
  // Whoever drives to transit boards a train first, at a stop with parking.
  bool boards_first(Link_Components::Types::Link_Type_Keys type, bool has_parking) const {
    return driving != Driving::to_transit || (runs_on_rails(type) && has_parking);
  }

  Lines lines = Lines::none;
  Walking walking = Walking::never;
  Cycling cycling = Cycling::never;
  Driving driving = Driving::never;
};

}  // namespace velmora
