#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "routing/multimodal/Estimate.h"
#include "routing/multimodal/Multimodal_Graph.h"
#include "routing/multimodal/Multimodal_Labels.h"
#include "routing/multimodal/Routing_Data.h"

namespace velmora {

// Every cost rule of a multimodal route: where a mode may go on from a label, and what that takes. It serves one
// search. Skims have faster rules of their own, in `Transit_Skim_Search`, which have to find the same trips only where
// neither waits nor fares count.
class Evaluator {
 public:
  // All arguments have to outlive it. Without an estimate, labels are queued by their cost alone.
  Evaluator(const Multimodal_Graph& graph, const Routing_Data& data, Multimodal_Labels& labels,
            std::span<const Destination> destinations = {}, Estimate* estimate = nullptr);

  // The label of a traveller who sets out on an edge: for `seconds` along a walkway or bikeway, or at the
  // start of a road.
  Multimodal_Label origin_label(Edge edge, float seconds) const;

  // Labels the edges that are better reached over the closed edge `from` than in any way known so far, and says
  // whether there were any.
  bool Visit_Multimodal_Neighbors(Edge from);

 private:
  // From the end of one edge to the end of the next.
  struct Move {
    Edge from;
    const Multimodal_Label& label;
    const Multimodal_Edge& current;
    Edge to;
    const Multimodal_Edge& next;
    Turn turn;
    std::uint32_t rank;
  };

  // One hop on one trip. Times are seconds.
  struct Ride {
    const Transit_Vehicle_Trip* trip;
    bool boards = false;
    float wait = 0;
    float in_vehicle;
    float time_after;  // from the departure of the traveller's trip
    float load;
    float crowding_penalty = 0;
  };

  const Multimodal_Edge& edge(Edge edge) const;
  const Link& link(Edge edge) const { return *graph_.links().link(edge); }

  bool may_walk(Edge from, const Multimodal_Label& label) const;

  void Evaluate_Walk_Neighbor(const Move& move);
  void Evaluate_Bike_Neighbor(const Move& move);
  void Evaluate_Drive_Neighbor(const Move& move);
  void Evaluate_TNC_Drive_Neighbor(const Move& move);
  void Evaluate_Transit_Neighbor(const Move& move);

  void go_by_muscle(const Move& move, float Path_Measures::*total, float weight, float limit, std::int32_t seq);
  Ride ride_from(const Transit_Vehicle_Trip& trip, std::uint32_t stop, double start) const;
  std::optional<Ride> ride_on(const Move& move) const;
  std::optional<Ride> next_boarding(const Move& move) const;
  void take(const Move& move, const Ride& ride);
  float road_time(const Move& move) const;

  // Gives the move's edge a label at `cost` if that is better: the one before, with what `finish(label)` adds.
  template <class Finish>
  void relax(const Move& move, float cost, Finish finish);

  const Multimodal_Graph& graph_;
  const Routing_Data& data_;
  Multimodal_Labels& labels_;
  const std::span<const Destination> destinations_;
  Estimate* const estimate_;
  const Mode_Rules rules_;
  const Ways ways_;           // that the mode may use at all
  const Ways ways_off_road_;  // those that may follow anything but a road
  bool improved_ = false;
};

}  // namespace velmora
