// What a station needs of the vehicles that visit it, and what it tells them.
#pragma once

#include <cstdint>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/places/charging/Battery.h"
#include "traffic_simulator/places/charging/Charging_Types.h"

namespace EV_Charging_Station_Components::Implementations {

// One stay to charge, at a station or at home. Times are seconds from the start of the run; -1 is "none".
template <>
class EV_Charging_Record_Implementation<MasterType_IntegratedModel> final
    : public Component<EV_Charging_Record, Data_Object> {
 public:
  std::int32_t station_id = -1;
  std::int32_t location_id = -1;
  Types::Charging_Fleet_Type_Keys fleet_type = {};
  Types::Charging_Station_Type_Keys station_type = {};
  float input_power = -1;  // watts
  float time_in = -1;
  float time_start = -1;
  float time_out = -1;
  float energy_in_wh = -1;
  float energy_out_wh = -1;
  float battery_in = -1;  // percent
  float battery_out = -1;
  float charged_money = -1;
  float miles_in = -1;  // the range of a fleet vehicle
  float miles_out = -1;
  bool is_negative_battery = false;
};

}  // namespace EV_Charging_Station_Components::Implementations

namespace velmora {

// One stay of a ride-hailing vehicle for a service bay. Times are seconds from the start of the run.
struct Service_Record {
  std::int32_t station_id;
  float time_in;
  float time_start;
  float time_out;
  bool is_cleaning_only;
  bool is_negative_battery;
};

// How a visit went: a charging visit has the first record, a service visit the second, and both if it charged.
struct Ended_Visit {
  const EV_Charging_Record* charging = nullptr;
  const Service_Record* service = nullptr;
};

// A vehicle at a station. It has to outlive its visit, during which the station alone changes its battery.
class Charging_Customer {
 public:
  // Orders those that arrive at the same moment.
  virtual std::int64_t customer_id() const = 0;

  // Null unless the vehicle is electric.
  virtual Battery* battery_to_charge() = 0;

  // Called once for each visit, by whichever thread ends it; the station is not locked then.
  virtual void visit_ended(const Ended_Visit& visit) = 0;

 protected:
  ~Charging_Customer() = default;
};

}  // namespace velmora
