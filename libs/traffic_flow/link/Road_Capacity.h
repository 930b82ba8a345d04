// How many vehicles a road carries, and how many stand on it in a jam: simulated ones, each of which may stand for
// several.
#pragma once

#include "core/Model.h"

namespace velmora {

// The scenario's factor on the capacity of a road of this type, if this share of its vehicles has cruise control.
float capacity_adjustment(const Link& link, float automated_share);

// The capacity in vehicles a simulation interval, with that factor, and with what incidents leave of it now.
float capacity_of(const Link& link, float adjustment);

// A jam on so many lanes and in the pockets, at least 2; and one on the present lanes alone, at least 2 on each.
float jam_storage(const Link& link, int lanes);
int vehicles_on_jammed_lanes(const Link& link);

}  // namespace velmora
