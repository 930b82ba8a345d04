// The question and the answer of a road search.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "core/Model.h"
#include "routing/Edge.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// From any of the origins to any of the destinations. Null and links that are no roads are passed over in all lists.
struct Road_Query {
  std::span<Link* const> origins;
  std::span<Link* const> destinations;
  Vehicle_Type_Keys mode = Vehicle_Type_Keys::SOV;  // selects the toll, and nothing else
  std::span<const float> entry_delays = {};         // seconds before each origin is entered; empty for none
  std::span<Link* const> excluded = {};             // never turned into
};

struct Path_Step {
  Link* link;
  float time;  // seconds from the departure to the end of the link
};

struct Road_Path {
  bool found() const { return !steps.empty(); }

  std::vector<Path_Step> steps;    // from the chosen origin to the chosen destination
  float travel_time = no_route;    // seconds until the last link is entered; a path of one link counts all of it
  float money = 0;                 // dollars for distance and tolls
  std::size_t expanded_links = 0;  // the work that the search took
};

}  // namespace velmora
