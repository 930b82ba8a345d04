#pragma once

#include <cstdint>
#include <vector>

#include "core/Allocation.h"
#include "core/Component.h"
#include "core/Execution_Object.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace Quendar_Components::Implementations {

// A trip that a host asks for, routed exactly as a traveller's would be.
template <>
class Routed_Trip_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Routed_Trip, velmora::Execution_Object> {
 public:
  static constexpr float no_route = -1;

  Routed_Trip_Implementation();
  ~Routed_Trip_Implementation() override;

  // Routes at once, on any thread. Returns the travel time, or `no_route`, and appends the route's
  // link codes and the seconds spent on each link.
  float _compute_unscheduled_multimodal_route(Vehicle_Type_Keys mode, Activity_Location& origin,
                                              Activity_Location& destination, float departure,
                                              std::vector<std::uint32_t>& links, std::vector<float>& times);

 private:
  velmora::Owned<Routing_Request> request_;
};

}  // namespace Quendar_Components::Implementations
