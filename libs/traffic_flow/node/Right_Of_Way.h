#pragma once

#include "core/Model.h"

namespace velmora {

// A movement's way over its node, from one road to another. Where these lie as seen from the node, it tells in degrees
// clockwise from north.
struct Way {
  explicit Way(const Turn_Movement& turn);

  const Turn_Movement* movement;
  double origin;
  double exit;
};

// Whether `other` leads back to the node from which `road` leads off, on the same row or one that lies beside it.
bool is_way_back(const Link& road, const Link& other);

// Whether vehicles on `way` have to mind those on `other`: whether the two meet, by the network's junction rules.
bool has_to_mind(const Way& way, const Way& other);

}  // namespace velmora
