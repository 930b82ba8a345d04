#pragma once

namespace velmora {

// Gives the network what the scenario's electric vehicles need in a running world: the energy model and the generator
// of stations. A file that is missing or unusable is fatal, and the message names its key.
void prepare_for_electric_vehicles();

}  // namespace velmora
