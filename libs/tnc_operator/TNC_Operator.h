#pragma once

#include <string>
#include <vector>

#include "core/Model.h"

namespace TNC_Operator_Components::Types {

enum TNC_Operator_Delivery_Types { mixed = 0, person = 1, meals_and_grocery = 2, relocator = 3 };

}  // namespace TNC_Operator_Components::Types

namespace TNC_Operator_Components::Implementations {

// A ride-hailing operator. Whoever builds its fleet creates it and enters it in the network's lists.
class TNC_Operator_Implementation {
 public:
  // Whether the zone lies in the service area.
  bool serves(const Zone& zone) const;

  // Counts a request for ride-hailing with transit in the chooser's statistics, if there is a chooser. `time_s` is
  // what the route takes; 999 minutes or more say that there is none. Zones are given by their index.
  static void _log_access_egress_TNC_AND_RIDE(int origin_zone, int destination_zone, float time_s, int thread_index);

  std::string _name;
  std::vector<bool> _service_area;  // by zone index
  bool _log_tnc_and_ride = false;   // it offers first-mile and last-mile rides, whose requests are counted
};

}  // namespace TNC_Operator_Components::Implementations
