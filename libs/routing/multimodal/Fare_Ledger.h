#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "core/Model.h"

namespace velmora {

// The boardings of any number of trips that may share their beginnings, and what each ride costs in dollars.
// A trip is known by the entry of its latest boarding.
class Fare_Ledger {
 public:
  using Entry = std::uint32_t;
  static constexpr Entry no_entry = std::numeric_limits<Entry>::max();

  struct Boarding {
    Entry previous;
    const Transit_Agency* agency;
    const Transit_Zone* zone;  // of the stop
    std::uint32_t count;       // its place, from 1, in the agency's run of fares; 0 if the agency has no such fares
    float window_start;        // the time of the run's first boarding
    float fare;
  };

  // Boarding `trip` at the start of a link of its pattern, after the boarding `previous`.
  Boarding price(Entry previous, const Transit_Vehicle_Trip& trip, const Link& link) const;
  // The same for a vehicle of the agency that leaves a stop in the zone at `time`.
  Boarding price(Entry previous, const Transit_Agency& agency, const Transit_Zone* zone, float time) const;
  Entry add(const Boarding& boarding);
  // What is due when the ride that began with `entry` ends with this link.
  float alighting_fare(Entry entry, const Link& link) const;
  float alighting_fare(Entry entry, const Transit_Zone* zone) const;

  void clear() { boardings_.clear(); }

 private:
  std::vector<Boarding> boardings_;
};

}  // namespace velmora
