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

// Whether vehicles on `way` have to mind those on `other`: whether the two meet, by the network's junction rules.
bool has_to_mind(const Way& way, const Way& other);

}  // namespace velmora
