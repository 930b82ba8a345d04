#include "tnc_operator/TNC_Operator_Chooser.h"

#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace TNC_Operator_Components::Implementations {
namespace {

const std::vector<TNC_Operator*>& operators_of(const Network& network, Types::TNC_Operator_Delivery_Types type) {
  if (type == Types::person) return network._person_tnc_operators;
  if (type == Types::meals_and_grocery) return network._meals_and_grocery_tnc_operators;
  if (type == Types::relocator) return network._relocator_tnc_operators;
  return network._tnc_operators_container;
}

const TNC_Operator* first_operator_at(const Network& network, const Intersection& node) {
  if (const Zone* zone = network._zones_container.find(node.zone))
    for (const TNC_Operator* candidate : network._person_tnc_operators)
      if (candidate->serves(*zone)) return candidate;
  return nullptr;
}

}  // namespace

bool TNC_Operator_Chooser::_get_operators_in_service_area(const Zone* origin_zone, const Zone* destination_zone,
                                                          Types::TNC_Operator_Delivery_Types delivery_type,
                                                          std::vector<TNC_Operator*>& operators) {
  if (!MasterType_IntegratedModel::scenario->use_tnc_system) return false;
  if (origin_zone && destination_zone)
    for (TNC_Operator* candidate : operators_of(*MasterType_IntegratedModel::network, delivery_type))
      if (candidate->serves(*origin_zone) && candidate->serves(*destination_zone)) operators.push_back(candidate);
  return !operators.empty();
}

bool _Evaluate_FMLM_Availability(const Network& network, const Link& link) {
  if (!network._scenario_reference->use_tnc_system) return false;
  const TNC_Operator* const first = first_operator_at(network, *link.upstream_intersection);
  return first && first->_log_tnc_and_ride && first == first_operator_at(network, *link.downstream_intersection);
}

}  // namespace TNC_Operator_Components::Implementations
