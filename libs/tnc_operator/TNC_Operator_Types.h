// The small vocabulary of ride-hailing.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "core/Model.h"
#include "traffic_simulator/places/Point_Index.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"

namespace TNC_Operator_Components::Types {

// The numbers are those of the column "service_type".
enum TNC_Service_Types : std::int32_t { NO_SERVICE = -1, STANDARD = 0, LUX = 1 };

// The type with exactly this name; fatal if there is none. For hosts.
TNC_Operator_Delivery_Types tnc_delivery_type_from_string(std::string_view text);

}  // namespace TNC_Operator_Components::Types
using TNC_Operator_Components::Types::TNC_Service_Types;

namespace velmora {

// Stands for a ride in a car of any size, in place of a number of seats.
inline constexpr std::int32_t any_seating = -1;

// Where a car stands or stops: on a road, and at a location if there is one.
struct Place {
  // The location and its first road; fatal if it has none.
  static Place at(Activity_Location& location);
  // The road, and the first location on it.
  static Place on(Link& road);

  // The zone and the point of the location, or of the link if there is no location. A link outside all zones gives -1.
  int zone_index() const;
  Point point() const;
  // Whether all roads that lead there have lost their lanes.
  bool is_closed() const;
  // Those on which a car may set out from there: its own first, then the location's others, or the way back if there is
  // no location.
  std::vector<Link*> roads() const;

  Activity_Location* location = nullptr;
  Link* link = nullptr;
};

// Where a link starts.
Point position_of(const Link& link);

// Enough to tell which of two points is nearer.
inline float squared_distance(Point a, Point b) { return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y); }

// In a straight line: between two points, and from the start of one link to the end of another.
float miles_between(Point a, Point b);
float miles_spanned(const Link& from, const Link& to);

}  // namespace velmora
