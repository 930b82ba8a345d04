#include "tnc_operator/TNC_Operator.h"

#include <cstddef>

#include "tnc_operator/TNC_Operator_Chooser.h"
#include "traffic_simulator/places/Zone.h"

namespace TNC_Operator_Components::Implementations {

bool TNC_Operator::serves(const Zone& zone) const {
  const auto index = static_cast<std::size_t>(zone._internal_id);
  return index < _service_area.size() && _service_area[index];
}

void TNC_Operator::_log_access_egress_TNC_AND_RIDE(int origin_zone, int destination_zone, float time_s,
                                                   int thread_index) {
  constexpr float no_route = 999 * 60;
  if (!MasterType_IntegratedModel::tnc_operators) return;
  Zone_Statistics& statistics = MasterType_IntegratedModel::tnc_operators->_zone_statistics;
  ++statistics.access_requests(origin_zone, thread_index);
  ++statistics.egress_requests(destination_zone, thread_index);
  if (time_s >= no_route) return;
  ++statistics.access_legs_with_route(origin_zone, thread_index);
  ++statistics.egress_legs_with_route(destination_zone, thread_index);
}

}  // namespace TNC_Operator_Components::Implementations
