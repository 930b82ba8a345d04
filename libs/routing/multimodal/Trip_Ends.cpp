#include "routing/multimodal/Trip_Ends.h"

#include <algorithm>
#include <cmath>

#include "routing/Routing_Parameters.h"
#include "traffic_simulator/Link.h"

namespace velmora {
namespace {

// Like the way from a place to its link, no trip is shorter than this.
constexpr float least_metres = 1;

float metres_along(const Candidate& candidate) {
  return std::max(0.0f, std::min(candidate.distance - candidate.setback.value_or(0), candidate.link->length));
}

// An origin's metres count up to the end of the link, a destination's from its start.
float metres_ahead(const Candidate& origin, const Candidate& destination) {
  return metres_along(origin) + metres_along(destination) - origin.link->length;
}

}  // namespace

float time_to_cover(const Multimodal_Edge& edge, const Candidate& candidate) {
  if (!candidate.setback || edge.way == Way::road) return edge.time_for(candidate.distance);
  const auto& parameters = the_routing_parameters();
  const float speed = edge.way == Way::walk ? parameters.walkSpeed : parameters.bikeSpeed;
  const float along = metres_along(candidate);
  return edge.time_for(along) + (candidate.distance - along) / speed;
}

const Candidate* destination_beside(const Candidate& origin, const Multimodal_Query& query) {
  const auto destination = std::ranges::find(query.destinations, origin.link, &Candidate::link);
  return destination != query.destinations.end() && origin.setback && destination->setback ? &*destination : nullptr;
}

bool leads_backwards(const Candidate& origin, const Candidate& destination) {
  return metres_ahead(origin, destination) < 0;
}

Candidate way_between(const Candidate& origin, const Candidate& destination) {
  const float along = std::abs(metres_ahead(origin, destination));
  const float distance = std::max(along + *origin.setback + *destination.setback, least_metres);
  return {origin.link, distance, distance - along};
}

}  // namespace velmora
