// The four kinds of network event. Each one's `set_variable` takes the value of a key that the kind knows and ignores
// any other; for a value that isn't of the key's type it throws a `std::logic_error`. Hosts may read values that the
// library has no use for.
#pragma once

#include <string>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/events/Network_Event.h"

namespace Network_Event_Components::Types {

enum Weather_Type_Keys { CLEAR_DRY_PAVEMENT, CLEAR_WET_PAVEMENT, RAIN, SNOW, TEMPERATURE, WIND, VISIBILITY };

// The key of "rain", "snow" and so on. Throws `std::invalid_argument` for an unknown text.
Weather_Type_Keys weather_type_from_string(const std::string& text);

}  // namespace Network_Event_Components::Types

namespace velmora {

template <class Kind>
using Event_Component = Component<Kind, Network_Event_Of_Kind<Kind>>;

}  // namespace velmora

namespace Network_Event_Components::Implementations {

template <>
class Weather_Network_Event<MasterType_IntegratedModel> final : public Event_Component<::Weather_Network_Event> {
 public:
  void set_variable(const std::string& key, const std::string& value);

  Types::Weather_Type_Keys _weather_type = Types::CLEAR_DRY_PAVEMENT;
  float _precipitation = 0;
  float _snow_depth = 0;
  float _visibility = 0;
  std::string _county;
  float _temperature = 0;
  float _wind_speed = 0;
};

template <>
class Accident_Network_Event<MasterType_IntegratedModel> final : public Event_Component<::Accident_Network_Event> {
 public:
  void set_variable(const std::string& key, const std::string& value);

  int _lanes = 0;
  int _lanes_closed = 0;
  int _severity = 0;
  std::string _accident_type;
  int _vehicles = 0;
  std::string _vehicle_type;
  std::string _injury;
};

template <>
class Congestion_Network_Event<MasterType_IntegratedModel> final : public Event_Component<::Congestion_Network_Event> {
 public:
  void set_variable(const std::string& key, const std::string& value);

  int _travel_time = 0;
  float _slowdown_index = 0;
};

template <>
class Lane_Closure_Network_Event<MasterType_IntegratedModel> final
    : public Event_Component<::Lane_Closure_Network_Event> {
 public:
  void set_variable(const std::string& key, const std::string& value);

  int _lanes_closed = 0;
};

}  // namespace Network_Event_Components::Implementations
