#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

#include "core/Model.h"

// The yardstick: the Boost Graph Library's A* at its best, with the costs and the heuristic of `compute_route`. It has
// a compressed graph with ready-made weights, and resets only the labels that it touched.
class Boost_Router {
 public:
  // The seconds that a turn costs.
  using Delay = std::function<float(const Turn_Movement&)>;

  explicit Boost_Router(
      const Network& network, Delay delay = [](const Turn_Movement&) { return 0.0f; });
  ~Boost_Router();

  // Searches, and returns the generalised cost of the route that it finds.
  double route(const Link& origin, const Link& destination);
  // The same measure of any route.
  double cost_of(std::span<const std::uint32_t> link_codes) const;

  std::size_t expanded_links() const;

 private:
  struct Search;
  std::unique_ptr<Search> search_;
};
