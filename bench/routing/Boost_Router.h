#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

#include "core/Model.h"

// The A* of the Boost Graph Library, to compare `compute_route` with. It has the same costs and the same heuristic, and
// is as fast as it gets: the weights are worked out beforehand, and only labels that were used are reset.
class Boost_Router {
 public:
  // The seconds that a turn costs.
  using Delay = std::function<float(const Turn_Movement&)>;

  explicit Boost_Router(
      const Network& network, Delay delay = [](const Turn_Movement&) { return 0.0f; });
  ~Boost_Router();

  // Searches, and returns the generalised cost of the route that it finds.
  double route(const Link& origin, const Link& destination);
  // The generalised cost of a given route.
  double cost_of(std::span<const std::uint32_t> link_codes) const;

  std::size_t expanded_links() const;

 private:
  struct Search;
  std::unique_ptr<Search> search_;
};
