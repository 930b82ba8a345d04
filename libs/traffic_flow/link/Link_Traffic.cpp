// A link's make-up, and its state from one interval to the next.
#include "traffic_flow/Link_Traffic.h"

#include <algorithm>
#include <cmath>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Traffic_District.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/lagrangian/Lanes.h"
#include "traffic_flow/link/Link_Conditions.h"
#include "traffic_flow/link/Road_Capacity.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using namespace Turn_Movement_Components::Types;

// At least one for each side to which the link has a turn.
int pocket_lanes(const Link& link, Turn_Movement_Type_Keys side, const Network& network) {
  const bool has_turn = std::ranges::any_of(link.outbound_turn_movements, [&](const Turn_Movement* movement) {
    return network._junction_rules.side_of(movement->movement_type) == side;
  });
  return std::max(side == LEFT_TURN ? link.left_pocket_lanes : link.right_pocket_lanes, has_turn ? 1 : 0);
}

// In metres. No vehicle may leap over the pockets in one sub-step.
float pocket_length(const Link& link) {
  const Scenario& scenario = the_scenario();
  const float sub_step_distance = to_meters_per_second(link.free_flow_speed) * sub_step_length(scenario);
  return std::max({feet_to_meters(link.pocket_length), sub_step_distance, scenario.minimum_pocket_length_lc});
}

// Two thirds of a jam of 250 vehicles a kilometre and lane: from so many on, those that wait for some turns are in
// the way of the others.
int spill_back_count(const Link& link) {
  // A kilometre of 2 lanes at scale 1 gives 250 * 2 * 0.67 = 335. A single lane of 5 m gives 0.84,
  // cut to 0, so there one vehicle in the turns is enough.
  return static_cast<int>(link.length / 1000 * 250 * static_cast<float>(link.num_lanes) *
                          the_scenario().traffic_scale_factor * 0.67);
}

}  // namespace

// C++ initialises members in the order the class declares them, not the order written here: the
// pocket counts must come before shares_capacity, and queues and lanes before model. The queues
// exist for each link, but model points to lanes if the link has them.
Link_Traffic::Link_Traffic(Link& road, Intersection_Traffic& end, Traffic_District& home, Network& network)
    : link(&road),
      node(&end),
      district(&home),
      left_pocket_lanes(pocket_lanes(road, LEFT_TURN, network)),
      right_pocket_lanes(pocket_lanes(road, RIGHT_TURN, network)),
      pocket_length_meters(pocket_length(road)),
      shares_capacity(Link_Components::Types::is_street(road.link_type) &&
                      (left_pocket_lanes == 0 || right_pocket_lanes == 0)),
      vehicle_storage(jam_storage(road, road.num_lanes)),
      queues(*this),
      lanes(road.traffic_flow_model == Link_Components::Types::Traffic_Flow_Model::LAGRANGIAN
                ? std::make_unique<Lanes>(*this)
                : nullptr),
      model(lanes ? static_cast<Flow_Model*>(lanes.get()) : &queues),
      wave_(road, network) {
  refresh_capacity();
}

Link_Traffic::Link_Traffic(Link_Traffic&&) noexcept = default;

Link_Traffic::~Link_Traffic() = default;

Link_Conditions& Link_Traffic::conditions() {
  if (!conditions_) conditions_ = std::make_unique<Link_Conditions>(*this);
  return *conditions_;
}

float Link_Traffic::full_flow_rate() const {
  return link->base_maximum_flow_rate * (conditions_ ? conditions_->capacity_factor() : 1);
}

void Link_Traffic::set_maximum_flow_rate(float rate) {
  link->maximum_flow_rate = rate;
  refresh_capacity();
}

// The wave is handed just the adjustment, while link_capacity_ also holds what incidents leave at
// the time of the call. An incident that begins or ends later shows up at the next call.
void Link_Traffic::refresh_capacity() {
  const bool has_cruise_control = the_scenario().simulate_cacc;
  const float adjustment = capacity_adjustment(*link, has_cruise_control ? automated_share() : 0);
  link_capacity_ = capacity_of(*link, adjustment);
  if (has_cruise_control) wave_.follow_capacity(adjustment);
}

float Link_Traffic::automated_share() const {
  const auto vehicles = static_cast<float>(counts_.vehicles_in_link);
  return vehicles > 0 ? std::min(static_cast<float>(cacc_vehicles_in_link_) / vehicles, 1.0f) : 0;
}

// Storage doesn't shrink here: after a cut from 3 lanes to 1 it keeps the larger figure, while the
// through turns do get 1 lane.
void Link_Traffic::set_room(int lanes) {
  vehicle_storage = std::max(vehicle_storage, jam_storage(*link, lanes));
  for (Turn_Traffic& turn : turns)
    if (turn.movement_type == THROUGH_TURN) turn.set_lanes(lanes);
}

// A vehicle takes up its jam spacing plus the shift, and capacity changes to match: with 8 m and a
// shift of 2 m, 8 / 10 leaves 80%. A negative shift raises it and must stay smaller than the
// spacing.
float Link_Traffic::_get_capacity(float spacing_shift) const {
  if (spacing_shift == 0) return link_capacity_;
  const float spacing = meters_in_a_jam_mile / link->jam_density;
  return link_capacity_ * spacing / (spacing + spacing_shift);
}

float Link_Traffic::capacity_beside_blocked_lanes(float blocked) const {
  const auto all = static_cast<float>(link->num_lanes);
  return all > blocked ? link_capacity_ * (all - blocked) / all : 0;
}

// Arrivals since the last count_vehicles are taken off here: with room for 10, and 50 arrivals
// against 46 at that count, 6 remain. The result may be negative; the mesoscopic loader clamps it.
float Link_Traffic::room_for_origin(Interval interval) const {
  return wave_.room(interval.index, vehicle_storage) -
         static_cast<float>(counts_.upstream_arrived_vehicles - upstream_arrived_before_interval_);
}

// Only a link to which something has happened can have lost its lanes, and then it carries nothing.
bool Link_Traffic::is_closed() const { return link_capacity_ == 0 && link->num_lanes == 0; }

float Link_Traffic::link_supply(int interval) const {
  if (is_closed()) return 0;
  // Vehicles waiting at the origin come first: with room for 12 and 5 waiting, upstream may send
  // 7, and with 15 waiting none.
  return std::max(wave_.room(interval, vehicle_storage) - static_cast<float>(origin_vehicle_queue_.size()), 0.0f);
}

float Link_Traffic::delay_of(const Queued_Vehicle& car, Interval interval) const {
  return std::max(0.0f, std::round(interval.start - car.enter_time - link->link_fftt));
}

bool Link_Traffic::has_waited_too_long(const Queued_Vehicle& car, Interval interval) const {
  return delay_of(car, interval) / link->link_fftt >= the_scenario().maximum_link_delay_ratio;
}

void Link_Traffic::publish_again() { district->publish_again(*this); }

// Two separate tallies must agree: the vehicles held by the model and the turns, and those entered
// less those departed. Moving a vehicle without its counter stops the run here.
int Link_Traffic::_get_number_of_vehicles_in_link() const {
  const int count = model->size() + counts_.vehicles_in_turns;
  if (count != counts_.vehicles_in_link)
    THROW_FATAL_ERROR("link counter different from the aggregated counter " << count << ' '
                                                                            << counts_.vehicles_in_link);
  return count;
}

// Returns the index of the next interval in which the link is due. end_interval comes first
// because the mesoscopic model then sorts new vehicles into the queues whose front next_due reads.
// Counting precedes refresh_capacity, which takes the automated share from the new count. next_due
// needs a vehicle in the model: by then the link isn't empty and none are in the turns.
int Link_Traffic::_network_state_update(Interval interval) {
  model->end_interval(interval);
  count_vehicles(interval.index);
  if (the_scenario().simulate_cacc) refresh_capacity();
  if (counts_.vehicles_in_turns > 0) note_spill_back(interval);
  tell_travellers(interval);
  if (counts_.vehicles_in_link == 0) return Interval::never;
  return counts_.vehicles_in_turns > 0 ? interval.index + 1 : model->next_due(interval);
}

void Link_Traffic::count_vehicles(int interval) {
  upstream_arrived_before_interval_ = counts_.upstream_arrived_vehicles;
  const int entered = counts_.upstream_departed_vehicles(), departed = counts_.downstream_departed_vehicles;
  wave_.record(interval, entered, departed);
  counts_.vehicles_in_link = entered - departed;
  // Who should have left by now but hasn't is queuing: 40 entered, 25 departed and 33 due give 8
  // of the 15 on the link.
  counts_.queue_length = std::clamp(wave_.due_by(interval) - departed, 0, counts_.vehicles_in_link);
  measures.count_interval(counts_.queue_length, _get_number_of_vehicles_in_link());
}

// A turn for which nobody waits would look free although its vehicles may be stuck behind others,
// so it is charged the longest delay at the head of the link's turns.
void Link_Traffic::note_spill_back(Interval interval) {
  if (counts_.vehicles_in_turns < spill_back_count(*link)) return;
  float longest = 0;
  for (const Turn_Traffic& turn : turns) longest = std::max(longest, turn.head_delay(interval));
  for (Turn_Traffic& turn : turns)
    if (turn.waiting_vehicles.empty()) turn.note_penalty(longest, interval);
}

void Link_Traffic::tell_travellers(Interval interval) {
  const Queued_Vehicle* const first = origin_vehicle_queue_.front();
  const bool is_full = vehicle_storage - static_cast<float>(counts_.vehicles_in_link) <= 1;
  const bool has_trouble = first || is_full;
  // One more pass after trouble has ended resets the delay and the gridlock flag; after that
  // nothing is written until trouble returns.
  if (!has_trouble && !told_travellers_) return;

  told_travellers_ = has_trouble;
  link->loading_delay = first ? std::max(0.0f, interval.start - first->enter_time) : 0;
  link->close_to_gridlock =
      is_full && model->head_delay(interval) > the_scenario().minimum_delay_seconds_for_enroute_switching;
}

Link_Traffic::Vehicles_Left Link_Traffic::take_vehicles() {
  district->admit_departures();
  Vehicles_Left left;
  origin_vehicle_queue_.move_to(left.at_origin);
  for (Turn_Traffic& turn : turns) turn.waiting_vehicles.move_to(left.on_the_road);
  model->take_vehicles(left.on_the_road);
  district->take_searching_cars(*this, left.on_the_road);
  counts_.vehicles_in_turns = counts_.vehicles_in_link = 0;
  return left;
}

}  // namespace velmora
