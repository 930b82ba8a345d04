// A step of the traffic would mostly wait for memory: a vehicle's move reads a chain of objects, each found in the one
// before. These start to load what a step is about to read, for a whole district and one link of the chain at a time,
// so that the loads overlap. They change nothing.
#pragma once

#include <span>

#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Turn_Traffic.h"

namespace velmora::fetch_ahead {

// The links, their turns, and the vehicles at the heads of their queues.
void queues(std::span<Link_Traffic* const> links);

// The links that these turns lead to.
void exits(std::span<Turn_Traffic* const> turns);

// The vehicles that these turns are about to transfer, with their plans.
void transfers(std::span<Turn_Traffic* const> turns);

// What the end of an interval reads of the links.
void states(std::span<Link_Traffic* const> links);

// What the end of an assignment interval reads of them.
void costs(std::span<Link_Traffic* const> links);

}  // namespace velmora::fetch_ahead
