#pragma once

#include <cstddef>
#include <optional>

#include "traffic_simulator/places/charging/Charging_Customer.h"

namespace velmora {

// One vehicle in a station's queue. Times are seconds from the start of the run.
struct Charging_and_Servicing_Info {
  enum class Purpose { charging, service, cleaning };

  bool needs_bay() const { return purpose != Purpose::charging; }
  bool is_waiting() const { return !time_start; }
  bool is_fleet_vehicle() const {
    return fleet_type == EV_Charging_Station_Components::Types::Charging_Fleet_Type_Keys::TNC;
  }

  Charging_Customer* customer;
  Battery* battery;  // null in a vehicle that isn't electric
  Purpose purpose;
  EV_Charging_Station_Components::Types::Charging_Fleet_Type_Keys fleet_type;
  float time_leave = 0;        // for all but fleet vehicles
  float service_duration = 0;  // in a bay

  float time_in = 0;
  Battery battery_in = {};
  std::optional<float> time_start = {};          // when it got its plug or bay
  std::optional<std::size_t> charger_type = {};  // the index of the plug type that charges it
  float charged_money = 0;
};

}  // namespace velmora
