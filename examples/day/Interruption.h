#pragma once

#include "core/Allocation.h"

namespace day {

// An agent of the host's own: stops the run in good order after Ctrl-C or SIGTERM. A second signal ends the process at
// once.
class Interruption final : public velmora::Component<Interruption, velmora::Execution_Object> {
 public:
  // Takes the two signals over. For a region that is about to run.
  Interruption();

  // The signal that has stopped the run, or 0.
  int signal() const { return signal_; }

 private:
  static void Watch_Conditional(Interruption* watch, velmora::Event_Response& response);

  int signal_ = 0;
};

}  // namespace day
