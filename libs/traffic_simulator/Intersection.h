#pragma once

#include <cstdint>
#include <iosfwd>
#include <span>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/Link_Types.h"

namespace Intersection_Components::Types {

enum Intersection_Control_Type_Keys : std::uint8_t {
  NO_CONTROL = 0,
  YIELD_SIGN = 1,
  ALL_WAY_STOP_SIGN = 2,
  TWO_WAY_STOP_SIGN = 3,
  PRE_TIMED_SIGNAL_CONTROL = 4,
  ACTUATED_SIGNAL_CONTROL = 5,
  OTHER_SIGNAL_CONTROL = 6,
};

constexpr bool is_signal(Intersection_Control_Type_Keys key) { return key >= PRE_TIMED_SIGNAL_CONTROL; }

}  // namespace Intersection_Components::Types

namespace velmora {
struct Intersection_Traffic;
}

namespace Intersection_Components::Implementations {

// What is known of a road node, transit stop or dock before anything moves through it.
struct Intersection_Data {
  int uuid = -1;          // a road node's id
  int internal_id = -1;   // position in the network's `_intersections_container`, or a number beyond its end
  std::int64_t dbid = 0;  // the id in its own table: Node, Transit_Stops or Micromobility_Docks
  float x = 0;            // metres
  float y = 0;
  int zone = -1;  // id; -1 for none
  int area_type = 0;
  Link_Components::Types::Traffic_Flow_Model traffic_flow_model{};

  Types::Intersection_Control_Type_Keys intersection_type = Types::NO_CONTROL;
  Types::Intersection_Control_Type_Keys current_control_type = Types::NO_CONTROL;  // of the control's current plan
  Intersection_Control* intersection_control = nullptr;                            // null without control

  // In the order of the network's links, once its `attach_links_to_intersections` has run. The road lists are the
  // first part of the others: the links that the Link and Restricted_Lanes tables gave.
  std::span<Link* const> inbound_links;
  std::span<Link* const> outbound_links;
  std::span<Link* const> road_inbound_links;
  std::span<Link* const> road_outbound_links;

  // Stops and docks only.
  Transit_Agency* transit_agency = nullptr;
  Transit_Zone* transit_zone = nullptr;
  Micromobility_Agency* micromobility_agency = nullptr;
  int regular_docks = 0;
  int charging_docks = 0;
  bool has_parking = false;

  Intersection_Traffic* traffic = nullptr;  // null unless the world has workers
};

template <>
class Intersection_Implementation<MasterType_IntegratedModel> final : public Component<Intersection, Execution_Object>,
                                                                      public Intersection_Data {
 public:
  // Whether roads both enter and leave it: only then does it, and its control, have work in a run.
  bool carries_traffic() const;

  // Whether every plan of its control, if it has one, serves every turn. Reports each turn that isn't to `errors`.
  bool _Validate_Control(std::ostream& errors) const;
};

}  // namespace Intersection_Components::Implementations
