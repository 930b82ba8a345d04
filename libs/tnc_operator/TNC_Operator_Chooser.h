#pragma once

#include <vector>

#include "core/Model.h"
#include "tnc_operator/TNC_Operator.h"

namespace TNC_Operator_Components::Implementations {

// Says who offers rides where. Whoever builds the fleets stores one in `MasterType_IntegratedModel::tnc_operators`;
// the static functions need none, and read the model's network and scenario.
class TNC_Operator_Chooser_Implementation {
 public:
  // Appends the operators of the delivery type that serve both zones, and says whether `operators` has any entry then.
  // A null zone is served by nobody. Without "use_tnc_system" it is false and appends nothing.
  static bool _get_operators_in_service_area(const Zone* origin_zone, const Zone* destination_zone,
                                             Types::TNC_Operator_Delivery_Types delivery_type,
                                             std::vector<TNC_Operator*>& operators);
};

}  // namespace TNC_Operator_Components::Implementations
