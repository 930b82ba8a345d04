#pragma once

#include <vector>

#include "core/Component.h"
#include "core/Model.h"

namespace Traffic_Management_Center_Components::Implementations {

// The traffic management centre: it knows the network's events and its advisory devices.
template <>
class Simple_TMC<MasterType_IntegratedModel> final
    : public velmora::Component<::Simple_TMC, velmora::Execution_Object> {
 public:
  // Creates a device, which the network owns, for each row of VSS, VMS and HAR. Throws the database's errors.
  void _Read_Database(Network& network);

  // Schedules its first run.
  void _Initialize();

  Network_Event_Manager* _network_event_manager = nullptr;
  std::vector<Variable_Word_Sign*> _variable_word_signs;
  std::vector<Variable_Speed_Sign*> _variable_speed_signs;
  std::vector<Highway_Advisory_Radio*> _advisory_radios;
};

}  // namespace Traffic_Management_Center_Components::Implementations
