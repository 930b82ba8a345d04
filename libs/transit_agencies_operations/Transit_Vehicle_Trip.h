#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "core/Clock.h"
#include "core/Component.h"
#include "core/Execution_Object.h"
#include "core/Model.h"
#include "core/Revision.h"
#include "transit_agencies_operations/Timetable.h"

namespace velmora {

// A time without service, in seconds of the run: from the iteration in which it begins to the one before its end.
struct Interruption {
  bool holds_at(float time) const {
    const std::uint32_t iteration = Time_To_Timestep(Seconds(time));
    return Time_To_Timestep(Seconds(begin)) <= iteration && iteration < Time_To_Timestep(Seconds(end));
  }

  int begin;
  int end;
};

}  // namespace velmora

namespace Transit_Vehicle_Trip_Components::Implementations {

// One scheduled run of a vehicle along a pattern. Times are whole seconds from the start of the simulation.
template <>
class Transit_Vehicle_Trip_Implementation<MasterType_IntegratedModel> final
    : public Component<Transit_Vehicle_Trip, Execution_Object> {
 public:
  template <class Value>
  using By_Stop = By_Stop<Value>;

  // Whether the vehicle is out of service then: it takes on nobody, and whoever is on board has to get off.
  bool is_interrupted_at(float time) const {
    return std::ranges::any_of(_interruptions, [time](Interruption each) { return each.holds_at(time); });
  }

  // Whether a route may count on the trip leaving a stop at `departure`. In a world that can run, nobody knows of an
  // interruption before it begins; where nothing runs, every one is known.
  bool serves_at(int departure) const {
    return _in_service && (_event || !is_interrupted_at(static_cast<float>(departure)));
  }

  std::int64_t _uuid = -1;
  int _internal_id = -1;  // position in the network's `_transit_vehicle_trips_container`
  int _direction = 0;     // for a host to read
  Transit_Pattern* _pattern = nullptr;

  // Arrivals and departures both rise strictly along the stops, and no stop is left before it is reached.
  int _number_of_stops = 0;
  By_Stop<const int> _scheduled_arrival_times;
  By_Stop<const int> _scheduled_departure_times;
  By_Stop<float> _expected_loads;  // passengers

  int _seated_capacity = 0;
  int _standing_capacity = 0;

  bool _in_service = true;                       // now; `_event` keeps it up to date
  std::vector<Interruption> _interruptions;      // in any order; they may overlap
  Transit_Vehicle_Trip_Event* _event = nullptr;  // its vehicle; null in a world that can't run
};

}  // namespace Transit_Vehicle_Trip_Components::Implementations
