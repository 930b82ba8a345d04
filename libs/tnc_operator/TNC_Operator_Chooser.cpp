#include "tnc_operator/TNC_Operator_Chooser.h"

#include "scenario_manager/Scenario.h"

namespace TNC_Operator_Components::Implementations {

bool TNC_Operator_Chooser::_get_operators_in_service_area(const Zone* origin_zone, const Zone* destination_zone,
                                                          Types::TNC_Operator_Delivery_Types delivery_type,
                                                          std::vector<TNC_Operator*>& operators) {
  if (!the_scenario().use_tnc_system) return false;
  if (origin_zone && destination_zone)
    for (Ride_Hailing_Service* service : services_of(delivery_type))
      if (service->serves(*origin_zone) && service->serves(*destination_zone))
        operators.push_back(static_cast<TNC_Operator*>(service));
  return !operators.empty();
}

}  // namespace TNC_Operator_Components::Implementations
