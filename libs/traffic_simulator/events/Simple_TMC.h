#pragma once

#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/events/Network_Event.h"
#include "traffic_simulator/events/Traffic_Sensors.h"

namespace Traffic_Management_Center_Components::Implementations {

// The traffic management centre: it knows the network's events and its advisory devices.
template <>
class Simple_TMC<MasterType_IntegratedModel> final : public Component<::Simple_TMC, Execution_Object> {
 public:
  // Creates a device, which the network owns, for each row of VSS, VMS and HAR. A missing table is a fatal error.
  void _Read_Database(Network& network);

  // Has it look at the events and the sensors every 300 iterations, from the first on.
  void _Initialize();

  // The parts of the road network that its enabled sensors hold together.
  Types::WeakCC _Analyze_Sensors() const;

  Network_Event_Manager* _network_event_manager = nullptr;
  std::vector<Variable_Word_Sign*> _variable_word_signs;
  std::vector<Variable_Speed_Sign*> _variable_speed_signs;
  std::vector<Highway_Advisory_Radio*> _advisory_radios;
  std::vector<const Traffic_Sensor*> _traffic_sensors;  // for a host to fill
  Types::WeakCC _sensor_areas;                          // as it last found them; for a host to read

 private:
  static void TMC_Conditional(::Simple_TMC* center, Event_Response& response);

  void _Load_New_Events(const std::vector<Network_Event*>& active);
  void _DecideOnEventsToBeDisplayed(const std::vector<Network_Event*>& active);
};

}  // namespace Traffic_Management_Center_Components::Implementations
