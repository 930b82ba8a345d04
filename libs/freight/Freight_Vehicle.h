#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "core/Allocation.h"
#include "core/Component.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traffic_simulator/places/charging/Charging_Customer.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {

// A drive from one location to another, by their ids, and the stop at its end.
struct Freight_Leg {
  std::int32_t origin;
  std::int32_t destination;
  float value = 0;                         // of the goods; `_leg_value` shows it to a host
  float stop_duration = 0;                 // seconds until the next leg is planned
  EV_Charging_Station* station = nullptr;  // where an electric vehicle first charges to its target
};

// A vehicle's work for the day. Times are seconds from the start of the run.
struct Freight_Tour {
  Vehicle_Type_Keys mode = Vehicle_Type_Keys::MD_TRUCK;
  std::vector<Freight_Leg> legs = {};
  float start_time = 0;
  // A leg that is planned after it leads straight to the last destination; by default none is.
  float end_time = std::numeric_limits<float>::infinity();
};

enum class Freight_Status { not_started, in_network, at_stop, leg_planned, tour_finished };

}  // namespace velmora

namespace Vehicle_Components::Implementations {

// A truck that drives a tour, each leg of which is recorded as a trip. Make it with `Allocate`, and leave it:
// it starts by itself, and frees itself after its last stop or with the world. A leg's location that doesn't exist or
// has no road is fatal when the leg is planned. A leg without a route takes no time, and its trip isn't simulated.
template <>
class Freight_Vehicle_Implementation<MasterType_IntegratedModel> final
    : public Component<Freight_Vehicle, Execution_Object>,
      public Vehicle,
      private Charging_Customer {
 public:
  Freight_Vehicle_Implementation(std::int32_t id, const velmora::Vehicle_Characteristics& characteristics,
                                 Freight_Tour tour, std::shared_ptr<io::Vehicle> record = nullptr);

  // How far it has come, for a host that looks on.
  Freight_Status _freight_status = {};
  float _leg_value = 0;  // of the leg under way; 0 once the tour has been cut short
  std::int32_t _stops = 0;

 private:
  static void event_controller(Freight_Vehicle* vehicle, Event_Response& response);

  // The steps of a leg. Each returns when the next is due.
  Revision _plan_next_leg();
  Revision route_leg();
  Revision depart();

  Owned<Movement_Plan> plan_drive(Activity_Location& origin, Activity_Location& destination) const;
  void unloaded() override;
  void resume_tour();

  std::int64_t customer_id() const override { return vehicle_id; }
  Battery* battery_to_charge() override;
  void visit_ended(const Ended_Visit& visit) override;

  const velmora::Freight_Leg& last_planned() const { return tour_.legs[_current_leg - 1]; }

  const Freight_Tour tour_;
  std::size_t _current_leg = 0;  // the next to plan
};

}  // namespace Vehicle_Components::Implementations
