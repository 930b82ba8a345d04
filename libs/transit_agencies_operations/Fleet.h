#pragma once

#include <memory>

#include "core/Component.h"
#include "core/Model.h"

namespace velmora::io {
struct Fleet;
}

namespace Fleet_Components::Implementations {

// What the fleets of transit and micromobility agencies share. A fleet stays where it was made: others point to it.
class Fleet_Implementation : public Data_Object {
 public:
  Fleet_Implementation() = default;
  Fleet_Implementation(const Fleet_Implementation&) = delete;
  Fleet_Implementation& operator=(const Fleet_Implementation&) = delete;

  std::shared_ptr<io::Fleet> _fleet_record;
};

template <>
class Transit_Fleet_Vehicle_Chooser_Implementation<MasterType_IntegratedModel> final
    : public Component<Transit_Fleet_Vehicle_Chooser, Data_Object> {
 public:
  Transit_Fleet* _fleet = nullptr;
};

template <>
class Transit_Fleet_Implementation<MasterType_IntegratedModel> final
    : public Component<Transit_Fleet, Fleet_Implementation> {
 public:
  // A fleet with its chooser and the record of the default bus fleet.
  Transit_Fleet_Implementation();

  Transit_Fleet_Vehicle_Chooser _vehicle_chooser;
};

}  // namespace Fleet_Components::Implementations
