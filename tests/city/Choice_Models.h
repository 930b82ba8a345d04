#pragma once

#include "city/City.h"

namespace city {

// Adds what persons choose by: the five files of the choice models, made up but plausible, and for the zones their
// people, jobs and areas, the more the nearer the centre. The location east of each zone's first becomes a school, of
// the four types in turn.
void add_choice_models(City& city);

}  // namespace city
