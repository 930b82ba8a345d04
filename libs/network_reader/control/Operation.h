#pragma once

#include "core/Component.h"
#include "core/Model.h"

namespace Operation_Components::Implementations {

// The reader of signals and signs. It keeps nothing: the network owns what is read.
template <>
class Operation_Implementation<MasterType_IntegratedModel> final : public Component<Operation, Data_Object> {
 public:
  // Gives the intersections of a network that has been read their controls and types. A signal without a period, or
  // with a period in which some turn never gets green, is fatal, like any error of the database.
  void _read_intersection_control_data(Network& network) const;
};

}  // namespace Operation_Components::Implementations
