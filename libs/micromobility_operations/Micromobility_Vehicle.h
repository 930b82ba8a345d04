#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "core/Model.h"
#include "database_schema/demand/Shared_Mobility.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Vehicle_Components::Types {

// Why an e-scooter moves, as the column "status" of "MM_Trip" says it.
enum class MM_Status : std::int32_t { ridden = 1 };

}  // namespace Vehicle_Components::Types

namespace Vehicle_Components::Implementations {

// A dockless e-scooter. It doesn't take part in traffic: a ride takes as long as its route by bicycle. Its agency makes
// it, and whoever has claimed it there may use it until `put_back`.
class Micromobility_Vehicle_Implementation final : public Vehicle {
 public:
  Micromobility_Vehicle_Implementation(Micromobility_Agency& agency, std::int32_t internal_id,
                                       std::shared_ptr<io::Vehicle> row, Activity_Location& location);
  ~Micromobility_Vehicle_Implementation() override;

  // Has a ride from where it stands routed, ahead of its `departure`.
  void plan_trip(Activity_Location& destination, float departure);
  // Starts the planned ride now, and returns its seconds. If there is no route it stays, and returns nothing.
  std::optional<float> _schedule_trip(std::shared_ptr<io::Person> rider);

  // Ends its ride, if it is on one, with an "MM_Trip" row, and leaves it for the next traveller.
  void put_back();

  const std::int32_t _internal_id;  // its position among the vehicles of its agency
  Activity_Location* _location;     // where it stands, or where its ride ends

 private:
  void _create_trip_record(Movement_Plan& ride, Types::MM_Status status, std::shared_ptr<io::Person> rider);
  void _extract_mm_trip_info_from_movement_plan(Movement_Plan& ride);

  Micromobility_Agency& _agency;
  std::unique_ptr<Movement_Plan> planned_ride_;
  std::optional<io::MM_Trip> _trip_record;  // while it is ridden
};

}  // namespace Vehicle_Components::Implementations
