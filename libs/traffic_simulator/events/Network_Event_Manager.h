#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/events/Network_Event.h"

namespace Network_Event_Components::Implementations {

// Knows all events of a network, which owns them.
template <>
class Network_Event_Manager_Implementation<MasterType_IntegratedModel> final
    : public Component<Network_Event_Manager, Data_Object> {
 public:
  // Creates and schedules the events of the scenario's databases, once links and locations are read. Rows of an unknown
  // kind are passed over; a missing table or a variable that can't be understood is fatal.
  void _Read_DB(Network& network);

  // Appends the events that are active now, kind by kind.
  void _Get_Network_Events(std::vector<Network_Event*>& active) const;

  // By the component id of their kind, in reading order.
  std::map<std::uint64_t, std::vector<Network_Event*>> _events_by_component_id;
};

}  // namespace Network_Event_Components::Implementations
