// What a link holds and carries, and its state from one interval to the next.
#include "traffic_flow/Link_Traffic.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Traffic_District.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/lagrangian/Lanes.h"
#include "traffic_flow/link/Link_Conditions.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using namespace Turn_Movement_Components::Types;

int whole_intervals(float seconds, const Link& link) {
  constexpr float most = 1e6;  // each interval takes a slot in a ring
  const float intervals = std::ceil(seconds / static_cast<float>(the_scenario().simulation_interval_length_in_second));
  if (!(intervals <= most))
    THROW_FATAL_ERROR(link.key() << " is too long for its speed and capacity: traffic takes " << seconds << " s.");
  return std::max(1, static_cast<int>(intervals));
}

int wave_intervals(float mph, const Link& link) {
  return whole_intervals(link.whole_seconds_at(to_meters_per_second(mph)), link);
}

float jam_storage(const Link& link, int num_lanes) {
  const float pocket_share = link.pocket_length / meters_to_feet(link.length);
  const float lanes = pocket_share * static_cast<float>(link.pocket_lanes) + static_cast<float>(num_lanes);
  const float vehicles = lanes * meters_to_miles(link.length) * link.jam_density;
  return std::max(static_cast<float>(vehicles * the_scenario().traffic_scale_factor), 2.0f);
}

// Whole vehicles in a jam on the lanes alone.
int jam_count(const Link& link) {
  const float vehicles = meters_to_miles(link.length) * static_cast<float>(link.num_lanes) * link.jam_density;
  return std::max(static_cast<int>(vehicles * the_scenario().traffic_scale_factor), 2 * link.num_lanes);
}

float share_of(int some, int all) {
  return all > 0 ? std::min(static_cast<float>(some) / static_cast<float>(all), 1.0f) : 0;
}

// The scenario's factor on the capacity of a road of this type, with this share of its vehicles on cruise control.
float capacity_adjustment(Link_Components::Types::Link_Type_Keys type, float automated_share) {
  const Scenario& scenario = the_scenario();
  const float effect = automated_share > 0 ? std::pow(automated_share, scenario.cacc_capacity_adjustment_beta) : 0;
  if (type == Link_Components::Types::ARTERIAL)
    return (1 + effect * scenario.cacc_capacity_adjustment_alpha_arterial) * scenario.capacity_adjustment_arterial;
  if (type != Link_Components::Types::FREEWAY && type != Link_Components::Types::EXPRESSWAY) return 1;
  const float alpha =
      std::max(scenario.cacc_capacity_adjustment_alpha_expressway, scenario.cacc_capacity_adjustment_alpha);
  return (1 + effect * alpha) * scenario.capacity_adjustment_highway;
}

// In mph: a higher capacity at the same jam density has a faster wave.
float adjusted_wave_speed(const Link& link, float adjustment) {
  const float flow = adjustment * link.maximum_flow_rate;
  const float wave = flow * link.free_flow_speed / (link.free_flow_speed * the_scenario().jam_density - flow);
  return wave > link.backward_wave_speed ? wave : link.backward_wave_speed;
}

// The share of its capacity that incidents leave the link now.
float incident_scale(const Link& link) {
  if (!link.extras) return 1;
  const double now = velmora::now();
  for (const Link_Components::Types::TrafficIncident& incident : link.extras->traffic_incidents)
    if (incident.start_time <= now && now < incident.end_time) return incident.capacity_scale;
  return 1;
}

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
  return static_cast<int>(link.length / 1000 * 250 * static_cast<float>(link.num_lanes) *
                          the_scenario().traffic_scale_factor * 0.67);
}

}  // namespace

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
      link_fftt_intervals_(whole_intervals(road.link_fftt, road)),
      link_bwtt_intervals_(wave_intervals(road.backward_wave_speed, road)),
      wave_lag_(link_bwtt_intervals_) {
  const std::span<int> rings = network.make_array<int>(link_fftt_intervals_ + link_bwtt_intervals_);
  entered_ = Count_History(rings.first(link_fftt_intervals_));
  departed_ = Count_History(rings.last(link_bwtt_intervals_));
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

void Link_Traffic::refresh_capacity() {
  const Scenario& scenario = the_scenario();
  const float share = scenario.simulate_cacc ? share_of(cacc_vehicles_in_link_, counts_.vehicles_in_link) : 0;
  const float adjustment = capacity_adjustment(link->link_type, share);
  const float lane_seconds =
      static_cast<float>(scenario.simulation_interval_length_in_second) * static_cast<float>(link->num_lanes);
  link_capacity_ = lane_seconds * link->maximum_flow_rate / 3600 *
                   static_cast<float>(adjustment * scenario.traffic_scale_factor) * incident_scale(*link);
  if (scenario.simulate_cacc) wave_lag_ = wave_intervals(adjusted_wave_speed(*link, adjustment), *link);
}

void Link_Traffic::set_room(int lanes) {
  vehicle_storage = std::max(vehicle_storage, jam_storage(*link, lanes));
  for (Turn_Traffic& turn : turns)
    if (turn.movement_type == THROUGH_TURN) turn.set_lanes(lanes);
}

float Link_Traffic::_get_capacity(float spacing_shift) const {
  if (spacing_shift == 0) return link_capacity_;
  const float spacing = meters_in_a_jam_mile / link->jam_density;
  return link_capacity_ * spacing / (spacing + spacing_shift);
}

float Link_Traffic::capacity_beside_blocked_lanes(float blocked) const {
  const auto all = static_cast<float>(link->num_lanes);
  return all > blocked ? link_capacity_ * (all - blocked) / all : 0;
}

// Room that a vehicle frees at the end reaches the start with the backward wave. Where the jam density isn't enforced,
// a link that is fuller than its lanes allow counts as just full: it goes on taking what its pockets would hold.
float Link_Traffic::room(int interval) const {
  int entered = entered_.latest();
  if (!the_scenario().jam_density_constraints_enforced)
    entered = std::min(entered, departed_.at(interval - 1 - link_bwtt_intervals_) + jam_count(*link));
  return std::max(static_cast<float>(departed_.at(interval - wave_lag_) - entered) + vehicle_storage, 0.0f);
}

float Link_Traffic::room_for_origin(Interval interval) const {
  return room(interval.index) -
         static_cast<float>(counts_.upstream_arrived_vehicles - upstream_arrived_before_interval_);
}

// Only a link to which something has happened can have lost its lanes, and then it carries nothing.
bool Link_Traffic::is_closed() const { return link_capacity_ == 0 && link->num_lanes == 0; }

float Link_Traffic::link_supply(int interval) const {
  if (is_closed()) return 0;
  return std::max(room(interval) - static_cast<float>(origin_vehicle_queue_.size()), 0.0f);
}

bool Link_Traffic::has_waited_too_long(const Queued_Vehicle& car, Interval interval) const {
  return car.delay(interval.start, link->link_fftt) / link->link_fftt >= the_scenario().maximum_link_delay_ratio;
}

void Link_Traffic::publish_again() { district->publish_again(*this); }

int Link_Traffic::_get_number_of_vehicles_in_link() const {
  const int count = model->size() + counts_.vehicles_in_turns;
  if (count != counts_.vehicles_in_link)
    THROW_FATAL_ERROR("link counter different from the aggregated counter " << count << ' '
                                                                            << counts_.vehicles_in_link);
  return count;
}

int Link_Traffic::_network_state_update(Interval interval) {
  model->end_interval(interval);
  upstream_arrived_before_interval_ = counts_.upstream_arrived_vehicles;
  entered_.record(interval.index, counts_.upstream_departed_vehicles());
  departed_.record(interval.index, counts_.downstream_departed_vehicles);
  counts_.vehicles_in_link = entered_.latest() - counts_.downstream_departed_vehicles;
  const int overdue = entered_.at(interval.index - link_fftt_intervals_) - counts_.downstream_departed_vehicles;
  counts_.queue_length = std::clamp(overdue, 0, counts_.vehicles_in_link);
  measures.count_interval(counts_.queue_length, _get_number_of_vehicles_in_link());

  if (the_scenario().simulate_cacc) refresh_capacity();
  if (counts_.vehicles_in_turns > 0) note_spill_back(interval);
  tell_travellers(interval);
  if (counts_.vehicles_in_link == 0) return Interval::never;
  return counts_.vehicles_in_turns > 0 ? interval.index + 1 : model->next_due(interval);
}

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
  if (!std::exchange(told_travellers_, first || is_full) && !told_travellers_) return;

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
