#pragma once

#include "core/Model.h"

namespace velmora {

// Reads the scenario's file of network snapshots, and keeps their times in the network's `_snapshot_times`. All else is
// only checked: a field that is no number is fatal, and a line of the wrong length is logged.
void _read_snapshots(Network& network);

}  // namespace velmora
