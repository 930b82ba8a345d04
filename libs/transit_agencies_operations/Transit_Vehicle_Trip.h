#pragma once

#include <cstdint>

#include "core/Component.h"
#include "core/Execution_Object.h"
#include "core/Model.h"
#include "transit_agencies_operations/Timetable.h"

namespace Transit_Vehicle_Trip_Components::Implementations {

// One scheduled run of a vehicle along a pattern. Times are whole seconds from the start of the simulation.
template <>
class Transit_Vehicle_Trip_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Transit_Vehicle_Trip, velmora::Execution_Object> {
 public:
  template <class Value>
  using By_Stop = Transit_Pattern_Components::Types::By_Stop<Value>;

  // Whether `time` lies in the trip's interruption.
  bool is_interrupted_at(int time) const { return _interruption_begin <= time && time < _interruption_end; }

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

  // Out of service from the begin until before the end. Only a trip with an interruption has an event.
  int _interruption_begin = 0;
  int _interruption_end = 0;
  Transit_Vehicle_Trip_Event* _event = nullptr;
  bool _in_service = true;  // now, as the event keeps it
};

// Takes a trip out of service when its interruption begins, and back when it ends.
template <>
class Transit_Vehicle_Trip_Event_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Transit_Vehicle_Trip_Event, velmora::Execution_Object> {
 public:
  // Schedules the event for the begin of its trip's interruption.
  void schedule();

  static void manage_transit_vehicle_events_in_transit_network_conditional(Transit_Vehicle_Trip_Event* event,
                                                                           velmora::Event_Response& response);

  Transit_Vehicle_Trip* _trip = nullptr;
};

}  // namespace Transit_Vehicle_Trip_Components::Implementations
