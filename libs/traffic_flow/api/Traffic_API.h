// What a host needs to watch a running world, and to take over its signals and vehicles. Only the standard library is
// needed, the same that the library was built with.
//
// A link is named by its code (twice its id, plus its direction), a vehicle by its API id. Functions take a junction by
// its node id, but records give its position among the network's intersections. -1 in an id means "none".
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace velmora {

struct API_Link_Static_Data {
  double length;               // metres
  double free_flow_speed;      // metres a second
  double backward_wave_speed;  // metres a second
  double jam_density;          // simulated vehicles a mile and lane
  std::int32_t num_lanes;
  std::int32_t reserved[2];
  std::int32_t downstream_signalized;
  std::int32_t upstream_junction;
  std::int32_t downstream_junction;
};

struct API_Vehicle_State {
  std::int32_t time;  // seconds from the start of the run
  std::int32_t vehicle_id;
  std::int32_t link;
  std::int32_t next_link;
  std::int32_t queue;  // only from `get_vehicle_states_at_link`: 0 main lane, 1 through, 2 left and 3 right pocket
  double position;     // metres to the end of the link
  double speed;        // metres a second; 0 in the mesoscopic model
};

struct API_Vehicle_Static_Data {
  std::int32_t vehicle_id;
  std::int32_t in_network;
  std::int32_t reserved_1;
  std::int32_t link;
  std::int32_t next_link;
  std::int32_t reserved_2;
  double position;  // metres from the start of the link
  double speed;
};

struct API_Vehicle_Trip_Data {
  std::int32_t vehicle_id;
  float departure_time;
  std::int32_t origin_location;
  std::int32_t destination_location;
  std::int32_t current_link;
  std::vector<std::int32_t> route;
};

// Times are seconds. Once the traffic of a simulation interval has moved, in the interval's last second, all but `time`
// is as at its end: the next cycle then begins one interval later than `time` + `cycle_remaining`.
struct VelmoraSignalState {
  std::int32_t time;  // the clock at the start of the simulation interval
  std::int32_t indication_duration;
  std::int32_t cycle_length;
  std::int32_t phase;       // from 1; one that has just ended shows red with no time left, unless it is the last
  std::int32_t indication;  // 0 green, 1 yellow, 2 red; -1, like the phase, at a junction without phases
  std::int32_t time_to_change;
  std::int32_t cycle_remaining;
};

enum class API_ROW_TYPE : std::int32_t {};

// A turn movement.
struct API_Connection {
  std::int32_t from_link;
  std::int32_t to_link;
  std::int32_t connection_id;
  std::vector<API_ROW_TYPE> row_types;  // always empty
  std::int32_t turn_type;               // 0 through, 1 left, 2 right, 3 U-turn
  std::int32_t direction;               // 0 eastbound, 1 northbound, 2 westbound, 3 southbound
  std::int32_t num_lanes;
  std::int32_t connection_index;  // among the junction's connections
};

struct API_Phase {
  std::int32_t phase_index;   // from 0
  std::int32_t phase_number;  // from 1
  std::int32_t minimum_green;
  std::int32_t clearance;  // yellow and red
  std::int32_t yellow;
  std::vector<API_Connection> protected_connections;
  std::vector<API_Connection> permitted_connections;
  std::vector<API_Connection> stop_permit_connections;
};

struct API_Intersection_Configuration {
  std::int32_t junction_id;
  std::vector<API_Phase> phases;
  std::vector<API_Connection> connections;
  std::int32_t junction_flag;  // always 0
};

// For a region that is loaded, and for one thread while no step of the traffic runs. Lists are appended to.
//
// A question about an unknown vehicle or detector is answered with "none". An unknown junction or link, and an order
// that can't be carried out, throw a `std::runtime_error` and change nothing.
struct TrafficAPIFunctions {
  std::string (*get_simulation_dir)();

  // A signal keeps its plan, whatever the time of day, from `enable_api_control` until `disable_api_control`. The green
  // times that it was given stay with that plan. At a junction without phases both do nothing.
  void (*enable_api_control)(int junction);
  void (*disable_api_control)(int junction);
  // The cycle as the table Timing states it, until a plan of the host's begins, and the greens that were given last,
  // also before they begin; `get_traffic_signal_state` tells what runs.
  void (*get_current_plan)(int junction, int& cycle_length, int& cycle_end, std::vector<int>& green_times);
  // For a signal under control: at the second `start` of the day its cycle begins anew, with a green for each phase.
  void (*set_next_plan)(int junction, int start, std::vector<int> green_times);
  // Phases count from 1. Another than the one in progress gets green after that one's yellow and red.
  void (*switch_to_phase)(int junction, int phase);

  int (*get_number_of_vehicles_in_link)(int link);
  // Those in the queues of the link and of its turns. The second argument has no meaning.
  int (*get_number_of_vehicles_in_pocket)(int link, int);
  // Pockets hold vehicles only in the Lagrangian model.
  int (*get_number_of_vehicles_heading_left_pocket)(int link);
  int (*get_number_of_vehicles_heading_right_pocket)(int link);
  int (*get_number_of_vehicles_heading_thru_pocket)(int link);

  // The latest value, or -1. There are only the detectors that the host itself has entered in the network.
  float (*get_loop_detector_occupancy)(int detector);
  float (*get_loop_detector_count)(int detector);

  void (*get_traffic_signal_state)(int junction, VelmoraSignalState& state);
  // Lagrangian model only. With "api_strict_cv" only the connected vehicles.
  void (*get_vehicle_states_at_link)(int link, std::vector<API_Vehicle_State>& states);
  void (*get_vehicle_state)(int vehicle, API_Vehicle_State& state);
  void (*get_junction_configuration)(int junction, API_Intersection_Configuration& configuration);
  void (*get_link_static_data)(int link, API_Link_Static_Data& data);

  // In the Lagrangian model the vehicle drives no faster than `control` says, unless that is negative. Any worker may
  // call it, with the present speed, the gap ahead, the speed that the model allows, the lanes and the vehicle.
  void (*enable_vehicle_control)(int vehicle, float (*control)(float, float, float, int, int));
  // With "use_traffic_api", called on any worker when a vehicle joins the queue at its origin; it may then ask about
  // that vehicle and take it over. Null ends the calls, and so does the end of the region.
  void (*register_load_callback)(void (*callback)(int vehicle));
  // The same when a controlled vehicle ends its trip.
  void (*register_unload_callback)(void (*callback)(int vehicle));
  void (*disable_vehicle_control)(int vehicle);
  bool (*is_vehicle_controlled)(int vehicle);
  // In the order of their ids.
  void (*get_vehicles_static_data)(std::vector<API_Vehicle_Static_Data>& vehicles);
  void (*get_vehicle_trip_data)(int vehicle, API_Vehicle_Trip_Data& trip);
};

// Host and library are built apart.
static_assert(sizeof(API_Link_Static_Data) == 56 && offsetof(API_Link_Static_Data, downstream_signalized) == 44);
static_assert(sizeof(API_Vehicle_State) == 40 && offsetof(API_Vehicle_State, position) == 24);
static_assert(sizeof(API_Vehicle_Static_Data) == 40 && offsetof(API_Vehicle_Static_Data, link) == 12);
static_assert(sizeof(API_Vehicle_Trip_Data) == 48 && offsetof(API_Vehicle_Trip_Data, route) == 24);
static_assert(sizeof(VelmoraSignalState) == 28);
static_assert(sizeof(API_Connection) == 56 && offsetof(API_Connection, turn_type) == 40);
static_assert(sizeof(API_Phase) == 96 && offsetof(API_Phase, protected_connections) == 24);
static_assert(sizeof(API_Intersection_Configuration) == 64 &&
              offsetof(API_Intersection_Configuration, junction_flag) == 56);
static_assert(sizeof(TrafficAPIFunctions) == 25 * sizeof(void (*)()));

}  // namespace velmora

namespace API_Components::Implementations {

class TrafficAPIFunctionsImpl {
 public:
  // Fills every slot.
  __attribute__((visibility("default"))) static void register_calls(velmora::TrafficAPIFunctions& functions);
};

}  // namespace API_Components::Implementations
