// What the traffic API tells of vehicles, and lets a host do with them.
#include <vector>

#include "core/Clock.h"
#include "core/Refusal.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/api/Calls.h"
#include "traffic_flow/lagrangian/Lanes.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"
#include "traveler_simulator/vehicle/Vehicle_Map.h"

namespace velmora {
namespace {

constexpr int none = -1;

// Pairs a member function of `Lanes` with the code that a host reads in
// `API_Vehicle_State::queue`.
struct Queue {
  const Lanes::File& (Lanes::*vehicles)() const;
  int code;
};
// The order here is the order in which one call appends its records: the three pockets first, then
// the main lane.
constexpr Queue queues[] = {{&Lanes::thru_section_queue, 1},
                            {&Lanes::left_pocket_queue, 2},
                            {&Lanes::right_pocket_queue, 3},
                            {&Lanes::main_lane_queue, 0}};

// Null means that nobody is told. It is static, so it outlasts a region unless `drop_callbacks`
// clears it.
void (*load_callback)(int) = nullptr;

int code_of(const Link* link) { return link ? link->uuid : none; }

int id_of(const Activity_Location* location) { return location ? location->_uuid : none; }

// Leaves `queue` as it is.
void get_state(int api_id, const Vehicle* vehicle, API_Vehicle_State& state) {
  // Every field but `queue` is written before the early return below, so a reused record can't
  // keep the values of another vehicle.
  state.time = static_cast<int>(now());
  state.vehicle_id = vehicle ? api_id : none;
  state.link = state.next_link = none;
  state.position = state.speed = 0;
  // A vehicle without a plan, or one that is unloaded, still answers with its id, but with no link
  // and zeros.
  if (!vehicle || !vehicle->movement_plan() || vehicle->status == Vehicle_Status::unloaded) return;

  const Link* const link = vehicle->movement_plan()->_current_link();
  const Vehicle::State motion = vehicle->_get_state();
  state.link = code_of(link);
  state.next_link = code_of(vehicle->movement_plan()->_next_link());
  // The motion counts metres from the start of the link, the record those to its end: 50 m into a
  // link of 200 m gives 150.
  state.position = link ? link->length - motion.position : motion.position;
  state.speed = motion.speed;
}

void get_vehicle_state(int vehicle, API_Vehicle_State& state) {
  get_state(vehicle, Vehicle_Map::instance().find(vehicle), state);
}

// Vehicles only know where they are if the scenario asks them to; the road always does.
void get_vehicle_states_at_link(int link, std::vector<API_Vehicle_State>& states) {
  const Link& road = road_with_traffic(link);
  const Lanes* const lanes = road.traffic->lanes.get();
  // Without lanes the list stays as it was, which is no error.
  if (!lanes) return;
  for (const auto& [vehicles, code] : queues) {
    for (const auto& driver : (lanes->*vehicles)()) {
      // This comes before `emplace_back`, so a vehicle that is left out leaves no blank record
      // behind.
      if (the_scenario().api_strict_cv && !driver.car->connected) continue;
      API_Vehicle_State& state = states.emplace_back();
      // The order matters: `get_state` also writes position and speed, and the values of the
      // lane's own entry must replace them afterwards.
      get_state(driver.vehicle->api_id, driver.vehicle, state);
      state.queue = code;
      state.position = road.length - driver.position;
      state.speed = driver.speed;
    }
  }
}

void get_vehicles_static_data(std::vector<API_Vehicle_Static_Data>& vehicles) {
  Vehicle_Map::instance().for_each([&](const Vehicle& vehicle) {
    API_Vehicle_Static_Data& data = vehicles.emplace_back();
    data.vehicle_id = vehicle.api_id;
    data.in_network = vehicle.status == Vehicle_Status::in_network;
    data.link = data.next_link = none;
    // `emplace_back` has zeroed the new record, so a vehicle outside the network reports position
    // and speed 0. Past this line the movement plan is used without a check, so a vehicle in the
    // network must have one.
    if (!data.in_network) return;
    const Vehicle::State motion = vehicle._get_state();
    data.link = code_of(vehicle.movement_plan()->_current_link());
    data.next_link = code_of(vehicle.movement_plan()->_next_link());
    // This stays the distance from the start of the link, unlike the position that `get_state`
    // gives.
    data.position = motion.position;
    data.speed = motion.speed;
  });
}

void get_vehicle_trip_data(int api_id, API_Vehicle_Trip_Data& trip) {
  const Vehicle* const vehicle = Vehicle_Map::instance().find(api_id);
  const Movement_Plan* const plan = vehicle ? vehicle->movement_plan() : nullptr;
  trip.vehicle_id = vehicle ? api_id : none;
  trip.departure_time = none;
  trip.origin_location = trip.destination_location = trip.current_link = none;
  // Without a plan the route is left just as the caller passed it, while the other fields already
  // say "none".
  if (!plan) return;
  trip.departure_time = plan->departed_time;
  trip.origin_location = id_of(plan->origin_location);
  trip.destination_location = id_of(plan->destination_location);
  trip.current_link = code_of(plan->_current_link());
  for (const Trajectory_Unit& unit : plan->trajectory_container) trip.route.push_back(code_of(unit.link));
}

void enable_vehicle_control(int api_id, Speed_Control control) {
  Vehicle* const vehicle = Vehicle_Map::instance().find(api_id);
  if (!vehicle) THROW_REFUSAL("The traffic API knows no vehicle " << api_id << '.');
  // Null can't be stored as a control, since a null `api_control` is what marks a vehicle as not
  // controlled.
  if (!control) THROW_REFUSAL("Vehicle " << api_id << " can't be controlled without a function.");
  vehicle->api_control = control;
}

void disable_vehicle_control(int api_id) {
  // An unknown id is ignored here, whereas `enable_vehicle_control` refuses it.
  if (Vehicle* const vehicle = Vehicle_Map::instance().find(api_id)) vehicle->api_control = nullptr;
}

bool is_vehicle_controlled(int api_id) {
  const Vehicle* const vehicle = Vehicle_Map::instance().find(api_id);
  return vehicle && vehicle->api_control;
}

void register_load_callback(void (*callback)(int)) { load_callback = callback; }

void register_unload_callback(void (*callback)(int)) { Vehicle::api_unload_callback = callback; }

}  // namespace

// The vehicle enters the map before the host hears of it, because the callback may pass the id
// straight to the functions above, which look it up there. It is added even if no callback is
// registered, so that later questions find it.
void invoke_api_load_callback(Vehicle& vehicle) {
  if (!the_scenario().use_traffic_api) return;
  Vehicle_Map::instance().add(vehicle);
  if (load_callback) load_callback(vehicle.api_id);
}

// The two pointers live in different places, one here and one in `Vehicle`, so both have to be
// reset.
void drop_callbacks() {
  register_load_callback(nullptr);
  register_unload_callback(nullptr);
}

void register_vehicle_calls(TrafficAPIFunctions& functions) {
  functions.get_vehicle_states_at_link = get_vehicle_states_at_link;
  functions.get_vehicle_state = get_vehicle_state;
  functions.enable_vehicle_control = enable_vehicle_control;
  functions.register_load_callback = register_load_callback;
  functions.register_unload_callback = register_unload_callback;
  functions.disable_vehicle_control = disable_vehicle_control;
  functions.is_vehicle_controlled = is_vehicle_controlled;
  functions.get_vehicles_static_data = get_vehicles_static_data;
  functions.get_vehicle_trip_data = get_vehicle_trip_data;
}

}  // namespace velmora
