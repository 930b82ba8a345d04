#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Matrix.h"
#include "core/Model.h"
#include "transit_agencies_operations/Timetable.h"

namespace Transit_Pattern_Components::Implementations {

// One sequence of stops of a route, with the trips that run it. Its capacities hold for trips that give none.
template <>
class Transit_Pattern_Implementation<MasterType_IntegratedModel> final
    : public Component<Transit_Pattern, Data_Object> {
 public:
  static constexpr std::size_t prior_hours = 24;

  // A trip with its times at each of the pattern's stops.
  struct Run {
    Transit_Vehicle_Trip* trip;
    std::span<const Stop_Time> times;
  };

  // Fills `_trips` and `_timetable`, and gives each trip its view of the timetable.
  void set_trips(std::vector<Run> runs);

  int _number_of_links() const { return static_cast<int>(_pattern_links.size()); }

  std::int64_t _uuid = -1;
  int _internal_id = -1;  // position in the network's `_transit_patterns_container`
  Transit_Route* _route = nullptr;
  std::vector<Link*> _pattern_links;          // a link's `index_along_pattern` is its position here
  std::vector<Transit_Vehicle_Trip*> _trips;  // by first departure; equal ones in reading order
  Timetable _timetable;                       // a trip's number in it is its position in `_trips`
  int _seated_capacity = 0;
  int _standing_capacity = 0;

  // By hour of the day and position of the link: the table "Transit_Priors", for a host to read.
  matrix<float> _prior_alpha;
  matrix<float> _prior_beta;
};

}  // namespace Transit_Pattern_Components::Implementations
