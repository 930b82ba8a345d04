#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "core/Model.h"

// The yardstick: the Boost Graph Library's A* at its best, with the costs and the heuristic of `compute_route`. It has
// a compressed graph with ready-made weights, and resets only the labels that it touched.
class Boost_Router {
 public:
  explicit Boost_Router(const Network& network);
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
