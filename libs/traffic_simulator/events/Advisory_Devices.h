// The roadside devices through which the traffic management centre advises travellers. Only hosts read what they show.
#pragma once

#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/events/Network_Event.h"

namespace Advisory_ITS_Components::Implementations {

class Simple_Advisory_ITS : public velmora::Data_Object {
 public:
  std::vector<Network_Event*> _current_events;    // those that were active when the centre last looked
  std::vector<Network_Event*> _displayed_events;  // those of them that the device shows
};

}  // namespace Advisory_ITS_Components::Implementations

namespace Variable_Message_Sign_Components::Implementations {

template <>
class Variable_Word_Sign<MasterType_IntegratedModel> final
    : public Component<::Variable_Word_Sign, Advisory_ITS_Components::Implementations::Simple_Advisory_ITS> {};

template <>
class Variable_Speed_Sign<MasterType_IntegratedModel> final
    : public Component<::Variable_Speed_Sign, Advisory_ITS_Components::Implementations::Simple_Advisory_ITS> {};

}  // namespace Variable_Message_Sign_Components::Implementations

namespace Advisory_Radio_Components::Implementations {

template <>
class Highway_Advisory_Radio<MasterType_IntegratedModel> final
    : public Component<::Highway_Advisory_Radio, Advisory_ITS_Components::Implementations::Simple_Advisory_ITS> {};

}  // namespace Advisory_Radio_Components::Implementations
