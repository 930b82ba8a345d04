#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "traffic_simulator/places/charging/Station_Visit.h"

namespace EV_Charging_Station_Components::Implementations {

// Plugs, and bays in which ride-hailing vehicles are serviced, with one queue for both. It charges in steps, and runs
// only while somebody is there. Any thread may call its operations. Times are seconds from the start of the run.
template <>
class EV_Charging_Station_Implementation<MasterType_IntegratedModel> final
    : public Component<EV_Charging_Station, Execution_Object> {
 public:
  static constexpr float update_interval = 300;

  // A station without plugs or bays. The plug types, those of the network, have to outlive it.
  explicit EV_Charging_Station_Implementation(std::span<const Plug_Type> plug_types);

  // Equip it, before anybody visits. `type` is an index into the plug types.
  void set_plugs(std::size_t type, std::int32_t count);
  void set_service_bays(std::int32_t count) { num_service_bays = num_available_service_bays = count; }

  // Queues a vehicle for the best plug that is free; one that isn't electric is fatal. It stays until its battery holds
  // its target or, unless it is of the fleet type TNC, until the last step before `leave_time`.
  void _add_to_charging_queue(Charging_Customer& vehicle, float leave_time, Types::Charging_Fleet_Type_Keys fleet_type);

  // Queues a ride-hailing vehicle for `duration` in a bay. There an electric one also charges, unless only cleaned.
  void _add_TNC_to_service_queue(Charging_Customer& vehicle, float duration, bool is_cleaning_only);

  // Ends the vehicle's visit, of either kind, and hands its plug or bay on. Nothing happens if it isn't here.
  void _remove_from_charging_queue(Charging_Customer& vehicle);

  // Ends every visit, for the end of the run.
  void end_all_visits();

  // Adds a plug of the type `fast_plug`, if there is such a type and the station has fewer than `limit` of it.
  void add_fast_plug(std::int32_t limit);

  // Those who are here and not in a bay.
  std::int32_t _get_number_of_vehicles_at_charger() const;

  // The seconds that a vehicle would wait if it came now and there were `extra_plugs` more fast plugs; huge if no plug
  // will ever be free.
  float _get_wait_time(std::int32_t extra_plugs) const;

  // The plugs of all types together.
  std::int32_t plug_count() const;
  bool has_fast_charging() const;
  bool has_service_bays() const { return num_service_bays > 0; }
  // The watts of the last type of which it has a plug.
  std::optional<float> best_plug_power() const;
  // The range that its `fast_plug` adds; 0 if it isn't equipped for that type.
  float fast_miles_per_minute() const;
  // The price of a kWh.
  float unit_price_at(float time) const;

  std::int32_t _uuid = -1;
  std::int32_t _internal_id = -1;  // position in the network's list of stations
  Types::Charging_Station_Type_Keys station_type = {};
  Activity_Location* location = nullptr;
  Zone* zone = nullptr;
  std::array<float, 24> hourly_unit_price = {};

 private:
  using Visit = Charging_and_Servicing_Info;

  // The plugs of one type.
  struct Plugs {
    std::int32_t count = 0;
    std::int32_t available = 0;
    float power = 0;  // watts; 0 where the station isn't equipped for the type
  };

  static void update_charge_level(EV_Charging_Station* station, Event_Response& response);

  void join(Visit visit);
  // Charges one step, and returns those who have finished.
  std::vector<Charging_Customer*> step();
  void hand_back(const Visit& visit, float input_power) const;

  // For the holder of the lock.
  void serve_waiting();
  void give_plug(Visit& visit);
  void give_bay(Visit& visit);
  void take_back(Visit& visit);
  void grow(std::int32_t limit);
  void _update_battery_level_and_cost(Visit& visit) const;

  const std::span<const Plug_Type> plug_types_;

  mutable Spin_Lock queue_lock = 0;   // guards all below
  std::vector<Visit> charging_queue;  // in order of arrival
  std::vector<Plugs> plugs_;          // by type
  std::int32_t num_service_bays = 0;
  std::int32_t num_available_service_bays = 0;
};

}  // namespace EV_Charging_Station_Components::Implementations
