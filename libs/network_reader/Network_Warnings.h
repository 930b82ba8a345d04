#pragma once

#include "core/Model.h"

namespace velmora {

// Each says, in one warning for each reason, why a network that has been read without error will leave trips without a
// sensible route: for rows that other tables need and that nobody wrote, for transit that nobody can ride or that has
// no price, and for numbers in other units.
void warn_of_missing_parts(const Network& network);
void warn_of_transit_without_effect(const Network& network);
void warn_of_other_units(const Network& network);

}  // namespace velmora
