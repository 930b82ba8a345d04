#pragma once

#include "core/Model.h"

namespace velmora {

// Says, in one warning for each reason, why a network that has been read without error will leave trips without a
// sensible route.
void warn_of_unusable_parts(const Network& network);

}  // namespace velmora
