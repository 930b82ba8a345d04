/*
 * Pairs each hop with the hops by which other lines cover the same two stops. The constructor
 * matches hops that leave its stop with hops that enter the next, backwards, so that shared runs
 * add up; part_after only reads the result. The hops of a pattern have to be numbered in a row, in
 * riding order.
 */
#include "routing/skims/Parallel_Lines.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "core/Grouped.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"

namespace velmora {

Parallel_Lines::Parallel_Lines(const Multimodal_Graph& graph) : others_(graph.hops().size()) {
  const std::span<const Transit_Hop> hops = graph.hops();
  const auto count = static_cast<std::uint32_t>(hops.size());
  const auto hops_from = Grouped<std::uint32_t>::sorted_from(
      graph.node_count(), std::views::iota(0u, count), [&](std::uint32_t hop) { return hops[hop].from; },
      std::identity());

  const auto goes_on = [&](std::uint32_t hop) { return hop + 1 < count && hops[hop + 1].pattern == hops[hop].pattern; };
  // `other` enters the stop that `hop` leads to, so the run goes on only if its successor pairs
  // with the next hop. Two lines over the same three stops get 1 at the second hop and 1 + 1 = 2
  // at the first.
  const auto shared_after = [&](std::uint32_t hop, std::uint32_t other) {
    if (!goes_on(hop) || !goes_on(other)) return 0u;
    const auto found = std::ranges::find(others_[hop + 1], other + 1, &Other::first);
    return found != others_[hop + 1].end() ? found->hops : 0;
  };
  const auto are_alike = [&](const Transit_Hop& one, const Transit_Hop& other) {
    return one.pattern->_route->_agency == other.pattern->_route->_agency && one.type == other.type;
  };
  // From the last to the first, since each adds one to what the next shares with others.
  for (std::uint32_t hop = count; hop-- > 0;) {
    if (hops[hop].pattern->_trips.size() == 1) continue;  // it has no headway to share
    const auto ends = graph.hops_into(graph.edge(hops[hop].edge).to);
    for (const std::uint32_t first : hops_from.group(hops[hop].from)) {
      if (hops[first].pattern == hops[hop].pattern || !are_alike(hops[first], hops[hop])) continue;
      // Needs `ends` in ascending order. The hop found may belong to a later pattern: then this
      // one doesn't reach the stop after `first`.
      const auto last = std::ranges::lower_bound(ends, first);
      if (last != ends.end() && hops[*last].pattern == hops[first].pattern)
        others_[hop].push_back({first, *last, 1 + shared_after(hop, *last)});
    }
  }
}

bool Parallel_Lines::part_after(std::uint32_t hop, std::uint32_t hops) const {
  return std::ranges::any_of(beside(hop), [&](const Other& other) { return other.hops == hops; });
}

}  // namespace velmora
