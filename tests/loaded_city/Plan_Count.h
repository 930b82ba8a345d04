#pragma once

#include <cstddef>
#include <span>

#include "core/Model.h"

namespace city {

// The activity plans that have a slot in the engine, once the world has turned and stands still.
std::size_t plans_alive();

// Those that the members of these households have in their schedules, or as their current activity.
std::size_t plans_held(std::span<Household* const> households);

}  // namespace city
