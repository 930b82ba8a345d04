#pragma once

#include <cstdint>
#include <vector>

#include "core/Component.h"
#include "core/Execution_Object.h"
#include "core/Model.h"
#include "transit_agencies_operations/Timetable.h"

namespace Transit_Vehicle_Trip_Components::Implementations {

// A time without service: from the begin until before the end.
struct Interruption {
  int begin;
  int end;
};

// One scheduled run of a vehicle along a pattern. Times are whole seconds from the start of the simulation.
template <>
class Transit_Vehicle_Trip_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Transit_Vehicle_Trip, velmora::Execution_Object> {
 public:
  template <class Value>
  using By_Stop = Transit_Pattern_Components::Types::By_Stop<Value>;

  // Whether `time` lies in one of the trip's interruptions.
  bool is_interrupted_at(int time) const {
    for (const auto& [begin, end] : _interruptions)
      if (begin <= time && time < end) return true;
    return false;
  }

  // Whether a route may count on the trip leaving a stop at `departure`. It holds also in a world that doesn't run.
  bool serves_at(int departure) const { return _in_service && !is_interrupted_at(departure); }

  std::int64_t _uuid = -1;
  int _internal_id = -1;  // position in the network's `_transit_vehicle_trips_container`
  int _direction = 0;
  Transit_Pattern* _pattern = nullptr;

  // Arrivals and departures both rise strictly along the stops, and no stop is left before it is reached.
  int _number_of_stops = 0;
  By_Stop<const int> _scheduled_arrival_times;
  By_Stop<const int> _scheduled_departure_times;
  By_Stop<float> _expected_loads;  // passengers

  int _seated_capacity = 0;
  int _standing_capacity = 0;

  bool _in_service = true;                       // now, as the event keeps it
  std::vector<Interruption> _interruptions;      // in any order; they may overlap
  Transit_Vehicle_Trip_Event* _event = nullptr;  // its vehicle; null in a world that can't run
};

}  // namespace Transit_Vehicle_Trip_Components::Implementations
