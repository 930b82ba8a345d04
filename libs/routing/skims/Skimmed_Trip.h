#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "core/Huge_Pages.h"
#include "routing/Edge.h"
#include "routing/Open_Set.h"
#include "routing/multimodal/Fare_Ledger.h"

namespace velmora {

// What a trip takes to the end of some link. Times are seconds.
struct alignas(64) Skimmed_Trip {
  float transit_time() const { return ride_times[0] + ride_times[1] + ride_times[2]; }
  float transit_wait() const { return waits[0] + waits[1] + waits[2]; }

  float cost = 0;  // weighted seconds
  float time = 0;  // without the waits for ride-hailing
  float walk_time = 0;
  float car_time = 0;
  float hailed_wait = 0;
  std::array<float, 3> waits = {};  // by `Line_Class`
  std::array<float, 3> ride_times = {};
  float money = 0;  // dollars
  std::uint16_t boardings = 0;
  std::uint16_t pick_ups = 0;
  Fare_Ledger::Entry latest_boarding = Fare_Ledger::no_entry;
  std::uint32_t run = 0;  // on a transit link, the number of the vehicle's trip in its pattern
};

// What the searches of one thread use again and again, so that they allocate nothing once they are warm.
struct Skim_Memory {
  std::vector<Skimmed_Trip> trips;
  // What is known of the cheapest trip to the end of a link. Four fill a cache line.
  struct Label {
    float cost = unreached;
    float time = 0;      // of the whole trip
    float leg_time = 0;  // all of it on foot, or by car
    std::uint32_t trip = 0;
  };
  Lined_Vector<Label> labels;  // by vertex
  Open_Set open;
  struct Node_State {
    float least_walk;  // of those who have tried the walkways that leave it
    float first_cost;  // of the first who comes on foot without a fare to pay, and how long he has walked then
    float first_walk;
    std::uint32_t roads_left;  // that leave it and haven't been reached
  };
  std::vector<Node_State> nodes;
  Fare_Ledger fares;
};

}  // namespace velmora
