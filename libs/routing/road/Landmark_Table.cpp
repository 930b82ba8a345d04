#include "routing/road/Landmark_Table.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <thread>
#include <utility>
#include <vector>

#include "core/Grouped.h"
#include "core/Huge_Pages.h"
#include "core/Side_By_Side.h"
#include "routing/Open_Set.h"

namespace velmora {
namespace {

// A float holds every multiple of the grain up to `farthest`, so the table's sums and differences are exact.
constexpr float farthest = 2 * Landmark_Table::exact_below;
constexpr float grain = farthest / (1 << 24);

float rounded_down(float cost) { return cost > 2 * grain ? (std::floor(cost / grain) - 2) * grain : 0; }

// A turn as seen from one of its edges.
struct Arc {
  Edge other;
  float cost;
};
using Arcs = Grouped<Arc>;

struct Both_Ways {
  Both_Ways(const Link_Graph& links, const By_Turn<float>& costs) {
    By_Turn<Edge> tails(links.turn_count());
    for (const Edge edge : links.edges())
      for (const Turn turn : links.turns(edge)) tails[turn] = edge;
    const auto arcs = [&](auto own_end, auto other_end) {
      return Arcs::sorted_from(
          links.edge_count(), indexes(Turn{0}, static_cast<Turn>(links.turn_count())),
          [&](Turn turn) { return number(own_end(turn)); },
          [&](Turn turn) {
            return Arc{other_end(turn), rounded_down(costs[turn])};
          });
    };
    const auto tail = [&](Turn turn) { return tails[turn]; };
    const auto head = [&](Turn turn) { return links.head(turn); };
    forwards = arcs(tail, head);
    backwards = arcs(head, tail);
  }

  Arcs forwards;
  Arcs backwards;
};

// `unreached` where there is no way, and else at most `farthest`.
By_Edge<float> least_costs(const Arcs& arcs, Edge start) {
  By_Edge<float> costs(arcs.size(), unreached);
  Open_Set open;
  costs[start] = 0;
  open.push({0, start, 0});
  while (!open.empty()) {
    const Open_Set::Entry from = open.pop();
    if (from.cost != costs[from.edge]) continue;
    for (const Arc& arc : arcs.group(number(from.edge))) {
      const float cost = std::min(from.cost + arc.cost, farthest);
      if (cost >= costs[arc.other]) continue;
      costs[arc.other] = cost;
      open.push({cost, arc.other, cost});
    }
  }
  return costs;
}

// The edges that `seed` leads to, and that lead back to it.
std::vector<Edge> component_of(const Link_Graph& links, const Both_Ways& arcs, Edge seed) {
  auto pending = start_beside([&] { return least_costs(arcs.backwards, seed); });
  const By_Edge<float> there = least_costs(arcs.forwards, seed), back = pending.get();
  std::vector<Edge> component;
  for (const Edge edge : links.edges())
    if (there[edge] < unreached && back[edge] < unreached) component.push_back(edge);
  return component;
}

// A landmark on an island or in a dead end says little. Nearly any seed lies in the main part, so few are tried.
std::vector<Edge> main_part(const Link_Graph& links, const Both_Ways& arcs) {
  constexpr std::size_t seeds = 8;
  std::vector<Edge> largest;
  for (std::size_t i = 0; i < seeds && 2 * largest.size() <= links.edge_count(); ++i) {
    const auto seed = static_cast<Edge>(links.edge_count() * (2 * i + 1) / (2 * seeds));
    if (std::vector<Edge> part = component_of(links, arcs, seed); part.size() > largest.size())
      largest = std::move(part);
  }
  return largest;
}

Link_Graph::Position centre_of(const Link_Graph& links, std::span<const Edge> edges) {
  double x = 0, y = 0;
  for (const Edge edge : edges) {
    x += links.position(edge).x;
    y += links.position(edge).y;
  }
  const auto count = static_cast<double>(edges.size());
  return {static_cast<float>(x / count), static_cast<float>(y / count)};
}

// The landmarks lie on rays that part the compass evenly: each as far out and as near to its ray as can be.
Edge landmark(const Link_Graph& links, std::span<const Edge> edges, Link_Graph::Position centre, std::size_t ray) {
  const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(ray) / Landmark_Table::landmarks;
  return std::ranges::max(edges, {}, [&, east = std::cos(angle), north = std::sin(angle)](Edge edge) {
    const float x = links.position(edge).x - centre.x, y = links.position(edge).y - centre.y;
    return x * east + y * north - std::abs(y * east - x * north);
  });
}

}  // namespace

Landmark_Table::Landmark_Table(const Link_Graph& links, const By_Turn<float>& costs) {
  const Both_Ways arcs(links, costs);
  const std::vector<Edge> candidates = main_part(links, arcs);
  const Link_Graph::Position centre = centre_of(links, candidates);
  std::array<By_Edge<float>, landmarks> to, from;
  run_on_threads(std::thread::hardware_concurrency(), landmarks, 1, [&](std::size_t i, std::size_t) {
    const Edge mark = landmark(links, candidates, centre, i);
    to[i] = least_costs(arcs.backwards, mark);
    from[i] = least_costs(arcs.forwards, mark);
  });

  reserve_huge(rows_, links.edge_count());
  for (const Edge edge : links.edges()) {
    Row& row = rows_.emplace_back();
    for (std::size_t i = 0; i < landmarks; ++i) {
      row.columns[i] = to[i][edge];
      row.columns[landmarks + i] = -from[i][edge];
    }
  }
}

}  // namespace velmora
