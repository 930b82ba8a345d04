#pragma once

#include "core/Component.h"
#include "core/Model.h"

namespace velmora {

// The base of the agents that search: routing requests and tree routers.
class Router : public Execution_Object {
 public:
  // Fatal unless the global network has a routable network for this router on the calling thread.
  void _Standard_Routing_Input_Sanity_Checks() const;

  // That routable network, once the checks have passed.
  Routable_Network& routable_network() const;

  float _departure_time = 0;  // seconds
  // For a thread that is no worker, and so has no routable network of its own.
  bool _use_first_routable_network = false;
};

}  // namespace velmora
