#pragma once

namespace day {

// Stops the run in good order after Ctrl-C or SIGTERM. A second signal ends the process at once.
class Interruption {
 public:
  // Takes the two signals over. For a region that is about to run, and has to outlive its run.
  Interruption();
  Interruption(const Interruption&) = delete;
  Interruption& operator=(const Interruption&) = delete;
  ~Interruption();

  // The signal that has stopped the run, or 0.
  int signal() const { return signal_; }

 private:
  void look();

  int signal_ = 0;
};

}  // namespace day
