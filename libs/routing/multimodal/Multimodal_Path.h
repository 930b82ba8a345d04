// The question and the answer of a multimodal search. Times are seconds, money is dollars.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/Model.h"
#include "routing/Edge.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// A link on which a trip may start or end, with the metres that the traveller then covers on it.
struct Candidate {
  Link* link;
  float distance;
  std::optional<float> setback = {};  // of a place beside the link: those of the metres that lie between the two
};

// From any of the origins to any of the destinations. Null links are passed over.
struct Multimodal_Query {
  std::span<const Candidate> origins;
  std::span<const Candidate> destinations;
  Vehicle_Type_Keys mode = Vehicle_Type_Keys::BUS;
  float departure = 0;       // counts from the whole second at or before it
  bool unbounded = false;    // no limits on walking, cycling, waiting and cost
  bool zero_origin = false;  // the first link is free
  bool exhaustive = false;   // no estimate and no scan limit: slow, and what the estimate is checked against
};

// The time of one kind of travel with that of another link. Every link adds to it, also where rounding would swallow
// it: a trajectory insists on that.
inline float longer(float total, float time) {
  return total + time > total ? total + time : std::nextafter(total, no_route);
}

// What a stretch of a trip takes.
struct Path_Measures {
  float transit_ivt_time() const { return bus_ivt_time + rail_ivt_time + comm_rail_ivt_time; }

  float cost = 0;  // weighted seconds
  float time = 0;  // without the waits for ride-hailing
  float bus_wait_time = 0;
  float rail_wait_time = 0;
  float comm_rail_wait_time = 0;
  float walk_time = 0;
  float bike_time = 0;
  float bus_ivt_time = 0;
  float rail_ivt_time = 0;
  float comm_rail_ivt_time = 0;
  float car_time = 0;
  std::int32_t wait_count = 0;  // boardings
  float transfer_pen = 0;
  float standing_pen = 0;
  float capacity_pen = 0;
  float monetary_cost = 0;
  std::int32_t tnc_count = 0;  // pick-ups
  float tnc_wait_time = 0;
};

// A traveller's `seq` on a transit link is the position of the next stop in the pattern, and elsewhere one of these.
inline constexpr std::int32_t seq_by_own_means = -1;
inline constexpr std::int32_t seq_on_dockless_vehicle = -2;
inline constexpr std::int32_t seq_on_docked_vehicle = -3;

enum class Leg_Mode : std::int32_t { walk = 2, car = 3, transit = 5, bike = 10, dockless = 11, docked = 12 };

// One link of a path.
struct Multimodal_Path_Element {
  Link* link = nullptr;
  const Transit_Vehicle_Trip* trip = nullptr;  // on a transit link
  std::int32_t seq = seq_by_own_means;
  Leg_Mode leg_mode = Leg_Mode::walk;
  float arr_time = 0;  // the clock at its end
  float est_cost = 0;  // what the search expected the rest of the trip to cost
  Path_Measures out;   // from the departure to its end, fares included
};

struct Multimodal_Path {
  bool found() const { return !elements.empty(); }

  std::vector<Multimodal_Path_Element> elements;  // from the chosen origin to the chosen destination
  float travel_time = no_route;                   // until the last link is entered; a path of one link counts all of it
  std::size_t scans = 0;                          // the work that the search took, as the scan limit counts it
};

}  // namespace velmora
