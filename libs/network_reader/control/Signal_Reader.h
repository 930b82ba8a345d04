#pragma once

#include "core/Model.h"
#include "io/Database.h"

namespace velmora {

// Turns the tables Signal, Timing and Phasing into controls with plans, phases and the movements that they serve, in
// the caller's transaction. Whether the plans are complete isn't checked here.
void read_signals(const io::Database& db, Network& network);

}  // namespace velmora
