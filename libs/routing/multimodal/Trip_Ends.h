// The times between a place and the walkway or bikeway that it lies beside, in seconds.
#pragma once

#include "routing/multimodal/Multimodal_Graph.h"
#include "routing/multimodal/Multimodal_Path.h"

namespace velmora {

// For the candidate's metres: along its edge at the pace of that, and beside it at the speed of walking or cycling.
float time_to_cover(const Multimodal_Edge& edge, const Candidate& candidate);

// The place at which a trip from `origin` may end without leaving its link, or null.
const Candidate* destination_beside(const Candidate& origin, const Multimodal_Query& query);

// Whether a trip between two places beside one link goes against its direction.
bool leads_backwards(const Candidate& origin, const Candidate& destination);

// The whole of that trip, in either direction: from one place to the link, along it, and to the other place.
Candidate way_between(const Candidate& origin, const Candidate& destination);

}  // namespace velmora
