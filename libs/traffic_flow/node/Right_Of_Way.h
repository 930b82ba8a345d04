#pragma once

#include "core/Model.h"

namespace velmora {

// Whether vehicles of `movement` have to mind those of `other` at their node: whether their ways meet, by the network's
// junction rules.
bool has_to_mind(const Turn_Movement& movement, const Turn_Movement& other);

}  // namespace velmora
