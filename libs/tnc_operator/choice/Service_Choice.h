// A passenger's choice of sharing, size and class of a ride, by a nested logit.
#pragma once

#include <cstdint>
#include <vector>

#include "core/Model.h"
#include "repository/Logit_Model.h"
#include "tnc_operator/TNC_Operator_Types.h"

namespace velmora {

// What a passenger can choose. Without a service type it stands for a nest of such kinds.
struct Ride_Kind {
  bool _drs = false;  // shared
  TNC_Service_Types _service_type = TNC_Service_Types::NO_SERVICE;
  std::int32_t _seating_type = any_seating;  // 4 or 6, but for the nests of all shared and of all other rides
};

}  // namespace velmora

namespace TNC_Operator_Components::Implementations {

struct TNC_Service_Choice_Option_Implementation
    : Choice_Model_Components::Implementations::Nested_Choice_Option_Base<TNC_Service_Choice_Option_Implementation> {
  Ride_Kind kind;
};

}  // namespace TNC_Operator_Components::Implementations

namespace velmora {

// Laid out like the nests: `drs_yes.four_seater.lux._B_COST`.
struct Service_Coefficients {
  struct Of_Service {
    float _ASC = 0;
    float _B_COST = 0;  // by the dollar
    float _B_IVTT = 0;  // by the minute
  };
  struct Of_Seating {
    float _ASC = 0;
    Of_Service standard = {};
    Of_Service lux = {};
  };
  struct Of_Sharing {
    float _ASC = 0;
    Of_Seating four_seater = {};
    Of_Seating six_seater = {};
  };

  Of_Sharing drs_yes = {};
  Of_Sharing drs_no = {};
};

class Service_Choice {
 public:
  using Option = TNC_Operator_Components::Implementations::TNC_Service_Choice_Option_Implementation;

  // All eight kinds of ride, nested by sharing and then by seats, for a host that sets up the choice.
  static std::vector<Option> all_kinds(float nest_parameter);

  Service_Choice(const Service_Coefficients& coefficients, const std::vector<Option>& options);

  // The kind on whose share `draw` (0 to 1) falls, at the fares of the request's operator. Fatal if none is usable.
  // For any worker.
  Ride_Kind choose(TNC_Request& request, double draw);

 private:
  using Model = Choice_Model_Components::Implementations::NL_Model_Implementation<Option>;

  float _Calculate_Utility_Specific(const Ride_Kind& kind, TNC_Request& request) const;

  Service_Coefficients coefficients_;
  std::vector<Model> _service_choice_models;  // by thread index
};

}  // namespace velmora
