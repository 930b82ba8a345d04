#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "core/Model.h"

namespace velmora {

struct Link_Traffic;

// What weather, accidents and overrides make of a road: it keeps the link's lanes, speed, free-flow time and maximum
// flow rate those of the moment.
class Link_Conditions {
 public:
  explicit Link_Conditions(Link_Traffic& traffic);

  // An event has begun or ended. Nothing changes until `apply`.
  void note(const Weather_Network_Event& event);
  void note(const Accident_Network_Event& event);

  // Sets the road's lanes, speeds and capacity anew from the events that are active. Of several weathers the latest
  // holds; the lanes that accidents close add up.
  void apply();

  // Applies the link's next override if its time has come.
  void Set_Link_Override();

  // The events that are in force on the road.
  std::span<const Weather_Network_Event* const> weathers() const { return weathers_; }
  std::span<const Accident_Network_Event* const> accidents() const { return accidents_; }

  // The share of a lane's capacity that the events leave.
  float capacity_factor() const { return capacity_factor_; }

 private:
  void _reset_features();

  Link_Traffic& traffic_;
  std::vector<const Weather_Network_Event*> weathers_;
  std::vector<const Accident_Network_Event*> accidents_;
  std::size_t next_override_ = 0;
  int lanes_;    // without events
  float speed_;  // mph, without events
  float capacity_factor_ = 1;
};

// Has weather and accidents tell the roads that they affect when they begin and end.
void subscribe_links_to_events();

}  // namespace velmora
