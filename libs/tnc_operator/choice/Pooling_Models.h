#pragma once

#include <atomic>
#include <string>

#include "core/Model.h"
#include "tnc_operator/choice/Pooling_Coefficients.h"

namespace TNC_Operator_Components::Implementations {

// Whether a passenger shares a ride, by one of four models, the same for all operators.
class TNC_Pooling_Mode_Chooser_Implementation {
 public:
  // For any worker. The draw depends on the seed, the passenger and the time. A request without a passenger keeps its
  // answer; for any other, a name that is no model's is fatal.
  bool _Calculate_TNC_Pooling_Choice(TNC_Request& request);

  std::string _model_name;  // "zonebased", "wtp", "kx" or "zy"
  Zone_Based_Coefficients zonebased;
  WTP_Coefficients wtp;
  KX_Coefficients kx;
  ZY_Coefficients zy;

 private:
  std::atomic<int> _num_warnings = 0;
};

}  // namespace TNC_Operator_Components::Implementations

using Pooling_Models = TNC_Operator_Components::Implementations::TNC_Pooling_Mode_Chooser_Implementation;

namespace velmora {

class Coefficient_File;

// Takes the name from the key "model_name", and all coefficients that are there. A name that is no model's is fatal.
void read(Coefficient_File& file, Pooling_Models& models);

}  // namespace velmora
