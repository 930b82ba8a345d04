#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "activity_simulator/choice/mode/Mode_Coefficients.h"

namespace velmora {

// All that the choosers keep in a person, besides the person's random engine. Most persons leave it empty.
class Chooser_State {
 public:
  // The person's own parameters, which only a host sets, or else those of the mode choice file.
  const Drawn_Mode_Parameters& mode_parameters() const;
  void set_mode_parameters(const Drawn_Mode_Parameters& drawn);

  // By zone index, the sum of the log-sums of the person's choices; filled only with "log_traveler_utility", for a host
  // to read.
  const std::map<std::int32_t, double>& log_sums() const;
  void add_log_sum(std::int32_t zone_index, float log_sum);

 private:
  std::unique_ptr<const Drawn_Mode_Parameters> mode_parameters_;
  std::unique_ptr<std::map<std::int32_t, double>> log_sums_;
};

}  // namespace velmora
