// How vehicles come onto a link, from their origins and from upstream, and how their trips end on it.
#include <algorithm>
#include <atomic>
#include <utility>

#include "core/Clock.h"
#include "core/Logging.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Traffic_District.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/api/Calls.h"
#include "traffic_flow/measures/Network_Measures.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {
using namespace Vehicle_Components::Types;

// For the counts that the nodes at both ends of a link, and those that remove vehicles, change in the same step.
void add_shared(int& count, int amount) { std::atomic_ref(count).fetch_add(amount, std::memory_order_relaxed); }

// Copies what the counts need out of the vehicle and its plan, so that a vehicle leaves the same
// counts that it joined, even if its mode changes on the way. The vehicle must have a movement
// plan.
Queued_Vehicle record_of(Vehicle& vehicle) {
  const Scenario& scenario = the_scenario();
  const Vehicle_Characteristics& kind = vehicle.characteristics();
  const Movement_Plan& plan = *vehicle.movement_plan();
  const Vehicle_Type_Keys mode = plan.mode();
  const auto shift = scenario.spacing_shift_by_mode.find(mode);
  const bool is_private = vehicle.use == Vehicle_Use::household;
  return {.vehicle = &vehicle,
          .spacing_shift = shift == scenario.spacing_shift_by_mode.end() ? 0 : shift->second,
          .automated = kind.is_automated(),
          .connected = kind.connected,
          .medium_truck = is_mdt(kind.epa_class),
          .heavy_truck = is_hdt(kind.epa_class),
          .counts_in_network = is_private || !scenario.count_integrated_in_network_vehicles_only,
          .counts_as_passenger = vehicle.use == Vehicle_Use::fleet ||
                                 (is_private && (mode == Vehicle_Type_Keys::SOV || is_drive_to_from_transit(mode))),
          .counts_as_freight = is_freight_vehicle(mode)};
}

// Counts a vehicle into the network with 1, and out of it with -1.
void count_in_network(const Queued_Vehicle& car, int change) {
  // Each thread adds to its own share, so no lock is needed here. The cumulative counts only grow,
  // by departures or by arrivals, while those of who is in the network move by the change. Each 1
  // therefore needs exactly one -1 later.
  auto& counts = the_network().counts;
  const bool departs = change > 0;
  const int thread = __thread_id;
  (departs ? counts.network_cumulative_departed_vehicles : counts.network_cumulative_arrived_vehicles).add(thread);
  counts.network_vht_vehicles.add(thread, change);
  if (car.counts_in_network) counts.network_in_network_vehicles.add(thread, change);
  if (car.counts_as_passenger) {
    (departs ? counts.network_cumulative_departed_passengers : counts.network_cumulative_arrived_passengers)
        .add(thread);
    counts.network_in_network_passengers.add(thread, change);
  }
  if (car.counts_as_freight) {
    (departs ? counts.network_cumulative_departed_freight : counts.network_cumulative_arrived_freight).add(thread);
    counts.network_in_network_freight.add(thread, change);
  }
}

// A trip ends on entering its last road, unless it has to be driven to the middle or is that road and nothing else.
bool ends_on_entry(const Movement_Plan& plan) {
  return plan.origin_link != plan.destination_link && !the_scenario().traffic_midblock_start_end;
}

// No turn means that the car goes no further than this link. Both fields are set together, so that
// a car that had a turn before doesn't keep its old mark.
void set_turn(Queued_Vehicle& car, const Turn_Movement* turn) {
  car.turn = turn ? turn->traffic : nullptr;
  car.turns_off = turn && turn->movement_type != Turn_Movement_Components::Types::THROUGH_TURN;
}

void log_removal(const Vehicle& vehicle, const Link& link) {
  const Movement_Plan& plan = *vehicle.movement_plan();
  Log::infoStream() << "vehicle entering with status of congestion removed at link " << link.uuid
                    << " but the MP is so the trip would not have ended. ";
  Log::infoStream() << "  * Mode        " << static_cast<int>(plan.mode());
  Log::infoStream() << "  * Time        " << plan.departed_time;
  if (vehicle.record) Log::infoStream() << "  * Vehicle ptr " << vehicle.vehicle_id;
  if (vehicle.driver()) Log::infoStream() << "  * Traveler    " << plan.traveler_id;
  if (plan.origin_location) Log::infoStream() << "  * origin      " << plan.origin_location->_uuid;
  if (plan.destination_location) Log::infoStream() << "  * destination " << plan.destination_location->_uuid;
}

}  // namespace

// The status is set before the callback, so a host sees the vehicle as queued. The vehicle goes to
// the district and not straight into the queue, which line_up fills.
void Link_Traffic::_accept_vehicle_from_origin(Vehicle& vehicle) {
  vehicle.status = Vehicle_Status::in_origin_queue;
  invoke_api_load_callback(vehicle);
  district->hand_in(*this, vehicle);
}

void Link_Traffic::line_up(Vehicle& vehicle, float time) {
  auto car = std::make_unique<Queued_Vehicle>(record_of(vehicle));
  // For now the time at which it joined the queue. It is replaced when the vehicle gets onto the
  // road.
  car->enter_time = time;
  origin_vehicle_queue_.push_back(std::move(car));
  ++counts_.origin_arrived_vehicles;
  the_network().counts.network_cumulative_loaded_vehicles.add(__thread_id);
}

void Link_Traffic::_origin_link_loading(Interval interval, int sub_step) {
  if (origin_vehicle_queue_.empty()) return;
  model->load_vehicles(interval, interval.step(sub_step) + 1);
}

// The queue must not be empty. The result is the record of a vehicle that now drives on the link,
// or null if it is looking for parking or its trip has ended.
const Queued_Vehicle* Link_Traffic::load_vehicle(Interval interval, int step) {
  Car car = origin_vehicle_queue_.pop_front();
  ++counts_.origin_departed_vehicles;
  if (car->automated) add_shared(cacc_vehicles_in_link_, 1);
  // Counted in before it moves, because a trip that fails or ends at once goes through
  // count_arrival, which counts it out again.
  count_in_network(*car, 1);
  if (const Link* const entered = car->vehicle->_move_to_origin_link(step))
    return _accept_vehicle_from_network(std::move(car), entered, interval);
  // Reads only the record, not the vehicle, whose trip is already over.
  count_arrival(*car);  // it had no route, and has ended its trip itself
  return nullptr;
}

// The cases are tried in order: a search for parking, a route that can't go on from here, a trip
// that ends on entry, and then driving on. Only the last gives the car to the model and returns
// its record; in the others the caller gets null and must not use the car again.
const Queued_Vehicle* Link_Traffic::_accept_vehicle_from_network(Car car, const Link* entered, Interval interval) {
  Vehicle& vehicle = *car->vehicle;
  if (vehicle.looks_for_parking) {
    district->let_look(*this, std::move(car));
    return nullptr;
  }
  const Movement_Plan& plan = *vehicle.movement_plan();
  const Turn_Movement* const turn = plan._next_turn();
  // Having no next turn is right only on the last road of the plan.
  if (entered != link || (!turn && !plan.is_on_last_road_link())) {
    Log::warnStream() << "The route of vehicle " << vehicle.vehicle_id << " can't be driven on from link " << link->dbid
                      << ", so its trip ends there.";
    // Counted while the record is still at hand, and before the vehicle gives up its trip.
    count_arrival(*car);
    vehicle.abandon(Artificial_Trip::stuck_on_link);
    return nullptr;
  }
  if (!turn && ends_on_entry(plan)) {
    _vehicle_arrived(std::move(car));
    return nullptr;
  }

  // A car may come with the turn of the link before, so the turn is set anew before the model sees
  // it.
  set_turn(*car, turn);
  car->has_looked_round = false;
  car->enter_time = plan.get_nth_unit(0)->enter_time;
  // Reckoned from the start of the interval and not from the moment of entry, with the free-flow
  // time as it is now.
  car->exit_time = interval.start + link->link_fftt;
  if (car->medium_truck) ++counts_.medium_trucks_entered;
  if (car->heavy_truck) ++counts_.heavy_trucks_entered;
  // Taken before the move. The car is on the heap, so the address stays good while the model or a
  // turn owns it.
  const Queued_Vehicle* const record = car.get();
  model->accept(std::move(car));
  return record;
}

void Link_Traffic::accept_removed_vehicle(Car car) {
  const Movement_Plan& plan = *car->vehicle->movement_plan();
  // A removed vehicle is expected only where its trip would end on entry. Otherwise it is logged,
  // but its trip is closed in the same way.
  if (!plan.is_on_last_road_link() || !ends_on_entry(plan)) log_removal(*car->vehicle, *link);
  // The entry is counted so that the arrival has something to balance, both in the link's totals
  // and in the count of automated vehicles. The measures leave this entry out.
  count_entry(*car);
  measures.leave_out_entry();
  if (car->vehicle->looks_for_parking) return district->let_look(*this, std::move(car));
  _vehicle_arrived(std::move(car));
}

void Link_Traffic::end_parking_search(Car car, Interval interval) {
  // Has to be read before the car is accepted again, which sets its turn.
  const bool from_origin = !car->turn;  // it has taken none yet
  Vehicle& vehicle = *car->vehicle;
  vehicle.end_parking_search();
  if (vehicle.artificial_trip == Artificial_Trip::removed_by_congestion) return _vehicle_arrived(std::move(car));
  // The vehicle is used through its own reference, because the car that led to it is moved from in
  // this call.
  const Queued_Vehicle* const record =
      _accept_vehicle_from_network(std::move(car), vehicle.movement_plan()->_current_link(), interval);
  // Null means that the trip ended after the search, and then there is nothing to drive on. The
  // step is the one that follows the last sub-step of the interval.
  if (record) model->drive_on(*record, from_origin, interval.step(the_scenario().lagrangian_coordinates_sub_steps));
}

// Runs for vehicles from upstream and for removed ones. Vehicles from an origin are counted in
// load_vehicle instead.
void Link_Traffic::count_entry(const Queued_Vehicle& car) {
  add_shared(counts_.upstream_arrived_vehicles, 1);
  if (car.automated) add_shared(cacc_vehicles_in_link_, 1);
  district->touch(*this);
}

// The automated count is changed atomically because vehicles that enter the link may change it in
// the same step.
void Link_Traffic::count_exit(const Queued_Vehicle& car) {
  ++counts_.downstream_departed_vehicles;
  --counts_.vehicles_in_turns;
  if (car.automated) add_shared(cacc_vehicles_in_link_, -1);
}

// For a car that is already in a turn when its route changes. It leaves the count of its old turn
// first, then either joins another one or ends its trip here.
void Link_Traffic::change_turn(Car car) {
  --counts_.vehicles_in_turns;
  set_turn(*car, car->vehicle->movement_plan()->_next_turn());
  if (car->turn) {
    // The model is told while the car is still held here, before the turn takes ownership.
    model->_change_turn(*car);
    car->turn->_accept_vehicle(std::move(car));
  } else {
    // The model has to let go of the car before the arrival destroys its record.
    model->_remove_delayed_vehicle(*car);
    _vehicle_arrived(std::move(car));
  }
}

// Undoes what load_vehicle or count_entry added for the automated vehicles and what
// count_in_network added at departure, so it must run once for each vehicle whose trip ends.
void Link_Traffic::count_arrival(const Queued_Vehicle& car) {
  add_shared(counts_.destination_arrived_vehicles, 1);
  if (car.automated) add_shared(cacc_vehicles_in_link_, -1);
  count_in_network(car, -1);
}

void Link_Traffic::_vehicle_arrived(Car car) {
  // The counts and the travel time are taken first, since they need the record and the plan.
  // Ending the drive comes last, as the vehicle may then move on to something else. If it is now
  // 3600, the adjustment is 20 and the drive began at 3590, the time would be -10 and counts as 0.
  count_arrival(*car);
  const Movement_Plan& plan = *car->vehicle->movement_plan();
  // The departure may fall within the iteration that has just begun.
  the_network()._measures->add_trip(std::max(now() - plan.arrival_time_adjustment - plan.drive_start(), 0.0f));
  car->vehicle->end_drive();
}

}  // namespace velmora
