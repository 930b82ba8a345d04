#pragma once

namespace day {

// Sends `count` trucks on made-up tours, each from a depot to a few places that take freight and back, starting in the
// morning. The scenario's seed decides them. For a region that is about to run; throws if it has no such places.
void add_freight_vehicles(int count);

}  // namespace day
