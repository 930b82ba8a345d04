#pragma once

#include <cstddef>

namespace velmora {

// The items that have a fault, for a warning: how many, and the first as an example.
template <class Item>
struct Finding {
  void note(const Item* item) {
    if (count++ == 0) first = item;
  }

  std::size_t count = 0;
  const Item* first = nullptr;
};

}  // namespace velmora
