/*
 * Gives access to a person's optional choice data, which takes up memory only once something is
 * stored, and falls back on shared or empty values until then.
 */
#include "activity_simulator/choice/Chooser_State.h"

#include "activity_simulator/choice/Choice_Parameters.h"
#include "scenario_manager/Scenario.h"

namespace velmora {

const Drawn_Mode_Parameters& Chooser_State::mode_parameters() const {
  return mode_parameters_ ? *mode_parameters_ : the_choice_parameters().mode.shared_parameters;
}

void Chooser_State::set_mode_parameters(const Drawn_Mode_Parameters& drawn) {
  mode_parameters_ = std::make_unique<const Drawn_Mode_Parameters>(drawn);
}

const std::map<std::int32_t, double>& Chooser_State::log_sums() const {
  static const std::map<std::int32_t, double> none;
  // The reference has to outlive the call, so persons without sums share one empty map.
  return log_sums_ ? *log_sums_ : none;
}

void Chooser_State::add_log_sum(std::int32_t zone_index, float log_sum) {
  if (!the_scenario().log_traveler_utility) return;
  if (!log_sums_) log_sums_ = std::make_unique<std::map<std::int32_t, double>>();
  (*log_sums_)[zone_index] += log_sum;
}

}  // namespace velmora
