// The order of the work within one iteration. All that is due at a sub-iteration runs side by side on the workers, and
// has ended before the world goes on to the lowest one at which anything is due then. That may be an earlier one: who
// finds no place to park at 45 arrives at 40 of the same iteration. Every agent takes the number of its step from here.
//
// A trip in a person's own car, as an example. In `libs/activity_simulator/mover`, just before its departure:
//   14       the person hears of the weather                                         Preparation.cpp
//   16       settles the mode, and makes the plan of the trip                        Preparation.cpp
//   10,000+  in turn with the other drivers, chooses a facility and keeps a space    Drive.cpp
//   3        finds the route                                                         Preparation.cpp
//   18       sets out, on foot if the car stands elsewhere                           Departure.cpp, Drive.cpp
//   41       has reached it, and drives off: its first link gets the car             Drive.cpp, Own_Car.cpp
// In `libs/traffic_flow`, in the last second of every simulation interval:
//   9        the car lines up at its origin                                          Traffic_District.cpp
//   44       starts, as soon as there is room on the road (Lagrangian: 14, 17, ...)  link/Link_Entry.cpp
//   11       crosses a node (Lagrangian: 13, 16, ...)                                node/Turn_Transfers.cpp
//   45       near its end, looks for a place to park if none is kept                 Parking_Queue.cpp
// And back in `mover`:
//   40       when the driver has walked from the car, the trip ends                  Journey.cpp, Arrival.cpp
//
// A trip by bus is prepared and routed in the same steps. Then the person, in `mover`:
//   18       walks off                                                               Departure.cpp
//   22       has come to the stop, and waits                                         Multimodal_Movement.cpp
//   25       gets on as the bus leaves (`libs/transit_agencies_operations`)          Transit_Ride.cpp
//   26       or, left behind, looks for another way                                  Rerouting.cpp
//   22       gets off at another stop, and in the end arrives                        Multimodal_Movement.cpp
#pragma once

#include <cstdint>

namespace velmora::sub_iteration {

using Step = std::uint32_t;

// Routing
inline constexpr Step tree = 0;
inline constexpr Step driving_tree = 1;  // it looks for the marks of the unparking trees
inline constexpr Step location_route = 3;
inline constexpr Step link_route = 4;

// Network events and traffic management
inline constexpr Step network_event_start = 0;
inline constexpr Step network_event_end = 1;
inline constexpr Step traffic_management_center = 1;
inline constexpr Step ramp_meter = 7;
inline constexpr Step intersection_control = 8;

// Traffic flow
inline constexpr Step vehicle_departure = 3;  // of a trip without a person, which is routed then
inline constexpr Step link_events = 2;
inline constexpr Step link_departures = 9;  // those handed in by now count against the link's supply
inline constexpr Step node_transfer = 11;
inline constexpr Step first_lagrangian_move = 13;  // the vehicles that came are merged one later
inline constexpr Step lagrangian_stride = 3;       // to the next sub-step's, of ten at most
inline constexpr Step origin_loading = 44;
inline constexpr Step parking_search = 45;  // of the drivers who have come near their destinations by now
inline constexpr Step link_state = 46;
inline constexpr Step link_costs = 47;
inline constexpr Step link_overrides = 49;

// The network as a whole
inline constexpr Step network = 1;
inline constexpr Step first_of_zone = 0;
inline constexpr Step zone = 20;
inline constexpr Step end_of_interval = 53;

// Skims
inline constexpr Step skim_period_start = 0;
inline constexpr Step skim_update = 20;
inline constexpr Step skim_tree = 21;
inline constexpr Step skim_rows = 22;
inline constexpr Step skim_update_end = 23;

// Parking and charging
inline constexpr Step end_of_parking = 0;
inline constexpr Step charging_station = 2000;

// Activity planning
inline constexpr Step copied_activity_route = 0;
inline constexpr Step first_activity_attribute = 1;  // to 5, in the order that each plan draws
inline constexpr Step escort_mode = 1;
inline constexpr Step escort_route = 2;
inline constexpr Step home_stay_route = 5;
inline constexpr Step activity_route = 6;
inline constexpr Step charging_stop_route = 17;
inline constexpr Step add_to_schedule = 25;  // to 99, by the person's planning index
inline constexpr Step activity_release = 9823247;

// Persons on their way
inline constexpr Step artificial_arrival = 0;
inline constexpr Step pretrip_information = 14;
inline constexpr Step pretrip_routing = 16;
inline constexpr Step departure = 18;
inline constexpr Step multimodal_link = 22;
inline constexpr Step multimodal_stop = 24;
inline constexpr Step multimodal_rerouting = 26;
inline constexpr Step multimodal_move = 28;
inline constexpr Step arrival_by_car = 40;
inline constexpr Step unparking = 41;
inline constexpr Step end_of_hailed_ride = 99;
inline constexpr Step escooter_route = 4999;
inline constexpr Step escooter_ride = 5000;
inline constexpr Step escooter_drop_off = 5001;
inline constexpr Step end_of_trips = 6000;  // in the last iteration that runs, when all vehicles have stopped

// A step of a person's own, for what changes the next one's choice: a last space, plug or e-scooter. It goes by the id,
// and not by which worker is faster.
constexpr Step in_turn(std::int64_t person) {
  return 10'000 + static_cast<Step>(static_cast<std::uint64_t>(person) % 2'000'000'000);
}

// Transit
inline constexpr Step transit_interruption = 19;
inline constexpr Step transit_departure = 25;  // after passengers have reached the stop, before they give up

// Ride-hailing
inline constexpr Step tnc_matching = 89;  // when traffic and passengers are done, before any car acts
inline constexpr Step tnc_pickup = 90;
inline constexpr Step tnc_dropoff = 92;
inline constexpr Step tnc_reposition = 94;
inline constexpr Step tnc_idle_stay = 95;
inline constexpr Step tnc_arrival = 100;
inline constexpr Step tnc_charging = 101;
inline constexpr Step tnc_charging_decision = 102;
inline constexpr Step tnc_service_decision = 103;
inline constexpr Step tnc_service = 104;
inline constexpr Step tnc_cleaning_decision = 105;
inline constexpr Step tnc_cleaning = 106;
inline constexpr Step tnc_parking = 107;
inline constexpr Step tnc_reposition_decision = 108;

// Freight
inline constexpr Step freight_departure = 0;
inline constexpr Step freight_planning = 2;

// Records
inline constexpr Step demand_logging = 57;

// For agents of a host that look at an iteration when all else in it is done.
inline constexpr Step host = 0x7FFFFFFF;

// With the iteration limit, which never runs: the agent has finished.
inline constexpr Step finished = 0xFFFFFFFF;

}  // namespace velmora::sub_iteration
