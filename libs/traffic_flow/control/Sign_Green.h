#pragma once

#include "core/Model.h"

namespace velmora {

// Gives the movements of a node whose current plan runs no signal their green: the whole simulation interval for all
// that are allowed, but a share of it where they have to yield. It holds for as long as the plan does.
void give_green_without_signal(const Intersection_Control& control);

}  // namespace velmora
