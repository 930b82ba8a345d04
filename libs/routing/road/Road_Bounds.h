#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <mutex>
#include <span>

#include "routing/Routable_Agent.h"
#include "routing/road/Passing_Tables.h"
#include "routing/road/Road_Bound.h"
#include "routing/road/Road_Graph.h"

namespace velmora {

// The source of lower bounds for every traveller on every graph of the roads. They rest on the length of a link, and on
// the least time that it or a turn has ever had: delays, tolls and stops only add to that. Where many search in
// traffic, they rest on its times instead, for as long as these hold.
//
// The least cost is concave in the price of distance, so the landmark tables of two prices can be mixed for any between
// them. Each table is made when a search first needs it, or has earned it, and all threads share it.
class Road_Bounds {
 public:
  // Starts from the costs of `roads`, and the seconds that history may take off each turn. At `usual_price`, as
  // `price_of_distance` gives it, one table serves alone.
  Road_Bounds(const Road_Graph& roads, By_Turn<float> savings, float usual_price);

  // For any thread. There has to be a destination. The bound is for searches by these times, until `allow_for` is
  // called.
  Road_Bound towards(std::span<const Edge> destinations, const Routable_Agent& agent, const Time_Source& times);

  // For any thread. Tells how many links such a search looked at: where many search, their times get own tables.
  void note_search(std::size_t links, const Routable_Agent& agent, const Time_Source& times);

  // Whoever calls `Road_Graph::update` on any graph calls this too, with the same values. Threads may call it for
  // different edges at once, but no search may run meanwhile. Costs lower than any before have the tables made anew.
  void allow_for(Edge edge, float travel_time, const Tolls& tolls, std::uint32_t turn_index, float turn_penalty);

  // To be called once traffic has published the cost of every turn to these graphs. Before, turns count as free;
  // from then on they count as what they cost there, until one gets cheaper. No search may run meanwhile.
  void count_on_turns(std::span<const Road_Graph* const> graphs);

  // The most seconds that any turn takes off its link's time.
  float largest_saving() const { return savings_.empty() ? 0 : std::ranges::max(savings_); }

 private:
  static constexpr std::array price_factors = {0.0f, 1.0f, 4.0f, 16.0f};

  // What a search at least pays for an edge.
  struct Floor {
    float travel_time;  // seconds
    float length;       // metres
  };

  struct Rung {
    float price;
    Road_Bound::Table table;
    std::atomic<bool> is_current = false;
  };

  // A price as a mixture of two rungs; of one, if both are the same.
  struct Mixture {
    Rung& below;
    Rung& above;
    float share;  // of the one above
  };

  static Floor floor_of(float travel_time, float length, const Tolls& tolls);
  void outdate_tables();
  Mixture mixture_for(const Routable_Agent& agent);
  const Road_Bound::Table& table_of(Rung& rung);
  bool may_earn_tables(const Time_Source& times) const;
  By_Turn<float> least_costs(float price) const;
  By_Turn<float> least_costs(float price, const Time_Source& times) const;

  const Link_Graph& links_;
  By_Edge<Floor> floors_;
  By_Turn<float> savings_;                        // seconds; below 0 for a turn that always adds some
  std::array<Rung, price_factors.size()> rungs_;  // by rising price
  std::mutex making_;
  Passing_Tables own_tables_;
  std::atomic<bool> has_traffic_ = false;  // a cost has been published
};

// The seconds that a metre is worth to a traveller.
float price_of_distance(const Routable_Agent& agent);

}  // namespace velmora
