#pragma once

#include "core/Component.h"
#include "core/Model.h"

namespace velmora {

// The base of the agents that search: routing requests and tree routers.
class Router : public Execution_Object {
 public:
  // Fatal unless the global network has a routable network for this router on the calling thread.
  void _Standard_Routing_Input_Sanity_Checks() const;

  float _departure_time = 0;  // seconds
  // To be set on a thread that is no worker, and so has no routable network of its own.
  bool _use_first_routable_network = false;
};

// The one in which the calling thread may search: a worker its own, any other thread, while it holds `Between_Steps`,
// one that it shares with all others. In a world without workers that is the first.
Routable_Network& routable_network();

}  // namespace velmora
