#pragma once

#include <optional>

#include "Options.h"
#include "Vehicle_Trips.h"
#include "quendar/Region.h"

namespace day {

// A region with all its agents: the households and trips of its demand database, and the fleets that the options ask
// for. One at a time. The scenario's files are looked for in the working directory first.
class Day {
 public:
  // Throws if anything can't be read.
  explicit Day(const Options& options);

  // See `quendar::Region::run`.
  void run() { region_.run(); }

  const Vehicle_Trips& vehicle_trips() const { return *vehicle_trips_; }

 private:
  quendar::Region region_;
  std::optional<Vehicle_Trips> vehicle_trips_;
};

}  // namespace day
