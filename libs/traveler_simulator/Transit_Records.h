#pragma once

namespace velmora {

// Hands in a "Transit_Vehicle" row for each transit trip that carried anybody, with its times and loads at each stop.
// For a run that has ended.
void record_transit_vehicle_trips();

}  // namespace velmora
