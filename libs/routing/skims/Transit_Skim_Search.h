#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "routing/multimodal/Routing_Data.h"
#include "routing/skims/Skim_Timetable.h"
#include "routing/skims/Skimmed_Trip.h"
#include "routing/skims/Transit_Skim_Graph.h"

namespace velmora {

// The search for the cheapest trips by one transit mode from some links to everywhere, from which a skim is made.
//
// Each link keeps one trip to its end: the cheapest, and among equals the one that was found first. An `exhaustive`
// search follows all of them. Otherwise those are left out that can't change a trip to a destination: who comes to a
// node later than another, and has walked no less, gains nothing from the walkways there.
class Transit_Skim_Search {
 public:
  using Vertex = Transit_Skim_Graph::Vertex;

  // All arguments have to outlive it; `memory` is its own meanwhile.
  Transit_Skim_Search(const Multimodal_Graph& network, const Transit_Skim_Graph& graph, const Skim_Timetable& timetable,
                      const Routing_Data& data, Skim_Memory& memory, bool exhaustive = false);

  // Finds the trips from the starts of these links, each of which may come twice.
  void run(std::span<const Vertex> origins);

  bool is_reached(Vertex vertex) const { return label(vertex).cost < unreached; }
  // To a destination that is reached.
  Skimmed_Trip trip_to(Vertex destination) const;

 private:
  using Skim_Link = Transit_Skim_Graph::Skim_Link;
  using Hop = Skim_Timetable::Hop;
  using Run = Skim_Timetable::Run;

  // The trip in a link's label is the one to its end with `own_trip` set, or else the one that a leg on foot or by car
  // continues: only where that leg ends is the longer trip worth spelling out. `settled` bars the link for good.
  static constexpr std::uint32_t own_trip = 1u << 31;
  static constexpr std::uint32_t settled = 1u << 30;
  static constexpr std::uint32_t no_trip = settled - 1;

  const Link& network_link(Vertex vertex) const { return *network_.links().link(graph_.edge(vertex)); }

  using Label = Skim_Memory::Label;
  const Label& label(Vertex vertex) const { return memory_.labels[vertex]; }
  static std::uint32_t trip_in(const Label& label) { return label.trip & no_trip; }
  bool improves(Vertex next, float cost) const { return cost < label(next).cost && !(label(next).trip & settled); }
  void queue(Vertex next);  // with its new label

  void start(Vertex origin);
  void settle(Vertex vertex, float cost);
  void load_ahead(bool is_new_batch) const;
  bool gains_nothing(const Skim_Link& link, float walk_time) const;
  float last_cost() const;

  // The steps from the end of the link that is being settled.
  void go_on_by_road(const Skim_Link& link);
  void leave_road_or_vehicle(const Skim_Link& link);
  void prepare_to_ride();
  float fare_due(const Skimmed_Trip& trip, const Hop& last) const;
  bool may_walk(const Skim_Link& link);
  void walk(Vertex next);
  void drive(Vertex next, Turn turn);
  void hail(Vertex next, Turn turn, bool pick_up);
  float road_time(Vertex next, Turn turn) const;
  bool is_closed(Vertex road) const { return data_.has_closed_roads && is_closed_road(network_link(road)); }
  void ride(Vertex next);
  void board(Vertex next, const Hop& hop, bool from_same_line);
  float first_wait(std::span<const Run> runs, std::size_t run, float wait) const;
  void take(Vertex next, const Hop& hop, std::uint32_t run, double start, float wait, bool boards);

  // Its trip, which is stored if it wasn't yet.
  std::uint32_t stored_trip();
  const Skimmed_Trip& trip() { return memory_.trips[stored_trip()]; }
  // The trip that a leg goes on from there, if it is of the same kind as the link that is being settled.
  std::uint32_t trip_before(Way leg);

  void count(Vertex next) { destinations_left_ -= graph_.link(next).is_destination && !is_reached(next); }
  void reach(Vertex next, const Skimmed_Trip& trip);

  const Multimodal_Graph& network_;
  const Transit_Skim_Graph& graph_;
  const Skim_Timetable& timetable_;
  const Routing_Data& data_;
  Skim_Memory& memory_;
  const bool exhaustive_;
  const bool roads_end_;  // whether a road is reached best by the first who come to its start
  std::size_t destinations_left_;

  // Of the link that is being settled.
  Vertex from_ = 0;
  std::uint32_t trip_ = no_trip;
  std::uint32_t trip_before_ = no_trip;  // the leg that ends there, if `trip_` isn't stored
  float cost_ = 0;
  float time_ = 0;
  float walk_time_ = 0;
  float car_time_ = 0;
  float alighting_fare_ = 0;  // due when the traveller leaves the vehicle
  float next_penalty_ = 0;    // of another boarding
};

}  // namespace velmora
