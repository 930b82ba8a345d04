#pragma once

#include "core/Component.h"
#include "core/Model.h"

namespace Sensor_Components::Implementations {

// A receiver beside a link, to which connected vehicles report. It has no events; its values are for a host to read.
template <>
class Road_Side_Unit_Implementation<MasterType_IntegratedModel> final
    : public Component<Road_Side_Unit, Execution_Object> {
 public:
  Link* link = nullptr;
  int unit_id = 0;
  float position = 0;
  float power = 0;
  int logging_interval_seconds = 0;
};

}  // namespace Sensor_Components::Implementations
