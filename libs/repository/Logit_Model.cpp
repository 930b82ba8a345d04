/*
 * Draws the number for a choice and logs a fallback message.
 */
#include "repository/Logit_Model.h"

#include "core/Logging.h"

namespace velmora {

float uniform_draw(RNG_Components::Implementations::RandomEngine& engine) {
  // The largest float below 1, namely 1 - 2^-24.
  constexpr float below_one = 1 - std::numeric_limits<float>::epsilon() / 2;
  return std::min(static_cast<float>(engine.get_rand()), below_one);
}

void log_unprinted_utility() { Log::info("Too lazy to print right now."); }

}  // namespace velmora
