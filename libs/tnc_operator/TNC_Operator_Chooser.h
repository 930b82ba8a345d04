#pragma once

#include <optional>
#include <vector>

#include "core/Model.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/choice/Pooling_Models.h"
#include "tnc_operator/choice/Service_Choice.h"
#include "traffic_simulator/Road_Parts.h"

namespace TNC_Operator_Components::Implementations {

// Says which operators offer a ride, and which of them gets a request. The first operator that is added makes the only
// chooser, `MasterType_IntegratedModel::tnc_operators`, which the network owns. A host sets it up before the run, in
// which any worker may use it. The static function works without a chooser.
class TNC_Operator_Chooser_Implementation {
 public:
  TNC_Operator_Chooser_Implementation();
  ~TNC_Operator_Chooser_Implementation();

  // Appends the operators of the delivery type that serve both zones; false if `operators` is still empty then. Nobody
  // serves a null zone. Without "use_tnc_system" it appends nothing and returns false.
  static bool _get_operators_in_service_area(const Zone* origin_zone, const Zone* destination_zone,
                                             TNC_Operator_Delivery_Types delivery_type,
                                             std::vector<TNC_Operator*>& operators);

  // Sets the request's operator, service and seating; the operator stays null if none offers the ride. With a single
  // candidate the service choice decides, also on pooling. Among several the lowest generalised cost does, within the
  // passenger's preferred operator if that is one of them.
  void _Choose_Operator(TNC_Request& request, TNC_Operator_Delivery_Types delivery_type);

  std::optional<Service_Choice> _service_choice;  // without it every ride is standard, and pooled by default
  Pooling_Models _pooling;                        // with "use_TNC_pooling_model", from the "pooling_model_file"
  float _wait_time_cost = 0;                      // dollars a minute
  Zone_Statistics _zone_statistics;
  const Road_Parts road_parts;

 private:
  void _Choose_Service(TNC_Request& request);
  void choose_cheapest(TNC_Request& request, std::vector<TNC_Operator*> candidates) const;
  float _Get_Gen_Cost_of_Operator(TNC_Request& request, TNC_Service_Types service, const TNC_Operator& candidate,
                                  float income) const;
};

}  // namespace TNC_Operator_Components::Implementations
