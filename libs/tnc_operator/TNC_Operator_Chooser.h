#pragma once

#include <cstddef>
#include <vector>

#include "core/Matrix.h"
#include "core/Model.h"
#include "tnc_operator/TNC_Operator.h"

namespace TNC_Operator_Components::Implementations {

// Requests for ride-hailing with transit, by zone index and thread index: no two threads write the same count.
struct Zone_Statistics {
  Zone_Statistics(std::size_t zones, std::size_t threads)
      : access_requests(zones, threads),
        egress_requests(zones, threads),
        access_legs_with_route(zones, threads),
        egress_legs_with_route(zones, threads) {}

  matrix<int> access_requests;
  matrix<int> egress_requests;
  matrix<int> access_legs_with_route;
  matrix<int> egress_legs_with_route;
};

// Says who offers rides where. Whoever builds the fleets stores one in `MasterType_IntegratedModel::tnc_operators`;
// the static functions need none, and read the model's network and scenario.
class TNC_Operator_Chooser_Implementation {
 public:
  TNC_Operator_Chooser_Implementation(std::size_t zones, std::size_t threads) : _zone_statistics(zones, threads) {}

  // Appends the operators of the delivery type that serve both zones, and says whether `operators` has any entry then.
  // A null zone is served by nobody. Without "use_tnc_system" it is false and appends nothing.
  static bool _get_operators_in_service_area(const Zone* origin_zone, const Zone* destination_zone,
                                             Types::TNC_Operator_Delivery_Types delivery_type,
                                             std::vector<TNC_Operator*>& operators);

  Zone_Statistics _zone_statistics;
};

// Whether a first-mile or last-mile ride may start or end on the link: the zones of both its ends have the same first
// operator for persons, and that one offers such rides. Allocates nothing.
bool _Evaluate_FMLM_Availability(const Network& network, const Link& link);

}  // namespace TNC_Operator_Components::Implementations
