/*
 * Runs a district as an agent whose event handler does one step of a simulation interval and names
 * the next. An interval goes from events and departures over node transfers or Lagrangian
 * sub-steps to origin loading, parking and link state; costs follow at the end of an assignment
 * interval. Bit sets and due times tell which links need a visit. They are gathered in `visited_`,
 * which in the Lagrangian model also carries them from one sub-step to the next. With no work
 * left, the district stops scheduling itself until `wake`.
 */
#include "traffic_flow/Traffic_District.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "core/Clock.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Fetch_Ahead.h"
#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_flow/lagrangian/Lanes.h"
#include "traffic_simulator/Link.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Network_Components::Implementations {
namespace {

bool is_lagrangian() { return the_scenario().traffic_model == Link_Components::Types::Traffic_Flow_Model::LAGRANGIAN; }

// The sub-iteration in which vehicles move in a Lagrangian sub-step.
sub_iteration::Step move_step(int sub_step) {
  // The merge of a sub-step runs one sub-iteration after its move.
  return sub_iteration::first_lagrangian_move + sub_step * sub_iteration::lagrangian_stride;
}

// Whether an output shows all turns in every interval, also those where nobody drives.
bool shows_every_turn() {
  const Scenario& scenario = the_scenario();
  return scenario.write_network_link_turn_time || scenario.output_network_moe_for_simulation_interval ||
         scenario.output_link_moe_for_simulation_interval || scenario.output_turn_movement_moe_for_simulation_interval;
}

bool shows_supplies() { return the_scenario().write_network_link_turn_time; }

// Such links have work by the clock even without traffic, so a single one keeps its district
// awake.
bool has_schedule(const Link& link) {
  const auto* extras = link.extras;
  return link.managed_lane_reference || (extras && !(extras->traffic_incidents.empty() && extras->overrides.empty() &&
                                                     extras->toll_by_time_auto.entries().empty()));
}

// Calls `visit(node, its links)` for each run of links that end at the same node.
template <class Visit>
void for_each_node(std::span<Link_Traffic* const> links, Visit visit) {
  // Joins neighbours only, so the links of a node must be adjacent. Lists filled by rising
  // position keep the grouping that `start` was given.
  for (auto first = links.begin(), last = first; first != links.end(); first = last) {
    while (last != links.end() && (*last)->node == (*first)->node) ++last;
    visit(*(*first)->node, std::span(first, last));
  }
}

}  // namespace

void Traffic_District::start(std::span<Link_Traffic> links, Parking_Queue& parking_queue) {
  links_ = links;
  parking_queue_ = &parking_queue;
  due_.assign(links.size(), Interval::never);
  for (Link_Set* set : {&notified_, &touched_, &loading_, &used_[0], &used_[1], &used_[2]})
    *set = Link_Set(links.size());
  // Being in the oldest set gets each link published at the end of the first assignment interval,
  // even without traffic.
  for (Link_Traffic& link : links) {
    used_.back().insert(position(link));  // routing knows no turn costs yet
    if (has_schedule(*link.link)) scheduled_.push_back(&link);
  }
  // Comes after the loop, because `first_step` depends on whether `scheduled_` is empty.
  Load_Event(Newells_Conditional, Interval::revision_of(0, first_step()));
}

void Traffic_District::hand_in(Link_Traffic& link, Vehicle& vehicle) {
  // The revision and id later give an order that doesn't depend on which thread got the lock
  // first.
  const Departure departure = {World::Instance().revision(), vehicle.vehicle_id, &vehicle, &link};
  const ScopedLock guard(lock_);
  departures_.push_back(departure);
  // `falls_asleep` decides under the same lock, so a departure is either seen there or finds
  // `asleep_` set here.
  if (asleep_) wake();
}

void Traffic_District::expect(const Link_Traffic& link, int interval) {
  int& due = due_[position(link)];
  due = std::min(due, interval);
  earliest_due_ = std::min(earliest_due_, due);
}

void Traffic_District::let_look(Link_Traffic& link, Link_Traffic::Car car) {
  // Has to come before the move, which leaves `car` null.
  parking_queue_->add(*car->vehicle);
  const ScopedLock guard(lock_);
  searching_cars_.push_back({std::move(car), &link});
}

void Traffic_District::take_searching_cars(const Link_Traffic& link, std::vector<Vehicle*>& vehicles) {
  sort_searching_cars();
  for (const Searching_Car& it : searching_cars_)
    if (it.link == &link) vehicles.push_back(it.car->vehicle);
  std::erase_if(searching_cars_, [&](const Searching_Car& it) { return it.link == &link; });
}

void Traffic_District::sort_searching_cars() {
  std::ranges::sort(searching_cars_, {}, [](const Searching_Car& it) { return it.car->vehicle->vehicle_id; });
}

void Traffic_District::admit_departures() {
  {
    // Swapping keeps the lock short: `line_up` runs without it, and the emptied `admitted_` lends
    // its memory to new departures.
    const ScopedLock guard(lock_);
    departures_.swap(admitted_);
  }
  // Others may hand in vehicles while this step runs. Those wait for the next, whether they came before or after
  // this moment.
  const World& world = World::Instance();
  // Once the world has stopped, all count as early, so none stays behind.
  const auto early = [&](const Departure& departure) {
    return !world.is_running() || departure.revision != world.revision();
  };
  std::ranges::sort(admitted_, {}, [](const Departure& it) { return std::tuple(it.revision, it.vehicle_id); });
  for (const Departure& departure : admitted_) {
    if (early(departure)) {
      departure.link->line_up(*departure.vehicle, Timestep_To_Time(departure.revision.iteration).value());
      loading_.insert(position(*departure.link));
    } else {
      const ScopedLock guard(lock_);
      departures_.push_back(departure);
    }
  }
  admitted_.clear();
}

void Traffic_District::Newells_Conditional(Traffic_District* district, Event_Response& response) {
  const Revision revision = World::Instance().revision();
  const Interval interval = Interval::current();
  const Step next = district->run(revision.sub_iteration, interval);
  // A later sub-iteration continues this interval; an equal or smaller one belongs to the next. If
  // the district falls asleep, no revision is set, and `wake` loads the event instead.
  if (next > revision.sub_iteration)
    response.next_revision = Interval::revision_of(interval.index, next);
  else if (!district->falls_asleep())
    response.next_revision = Interval::revision_of(interval.index + 1, next);
}

bool Traffic_District::falls_asleep() {
  if (earliest_due_ != Interval::never || !scheduled_.empty() || shows_every_turn()) return false;
  const ScopedLock guard(lock_);
  // Links in `used_` prevent sleep too, as their costs still have publications to come.
  asleep_ =
      departures_.empty() && notified_.empty() && loading_.empty() && std::ranges::all_of(used_, &Link_Set::empty);
  return asleep_;
}

void Traffic_District::wake() {
  // Several threads may get here together; the exchange lets one of them load the event.
  if (!asleep_.exchange(false)) return;
  const int interval = Interval::current().index;
  const Revision now = World::Instance().revision();
  // Starts from the next interval, then takes the earliest listed step of this one that is later
  // than now. Woken during `origin_loading`, the district goes on at `link_state`; woken during
  // `link_state`, it begins with the next interval's `link_events`.
  Revision next = Interval::revision_of(interval + 1, sub_iteration::link_events);
  const auto consider = [&](Step step) {
    if (const Revision revision = Interval::revision_of(interval, step); revision > now)
      next = std::min(next, revision);
  };
  using namespace sub_iteration;
  for (const Step step : {link_events, link_departures, origin_loading, link_state}) consider(step);
  // One after the move is the merge, which admits departures.
  if (is_lagrangian())
    for (int i = 0; i < the_scenario().lagrangian_coordinates_sub_steps; ++i) consider(move_step(i) + 1);
  Load_Event(Newells_Conditional, next);
}

Traffic_District::Step Traffic_District::first_step() const {
  const bool may_change = the_scenario().use_network_events || !scheduled_.empty();
  return may_change ? sub_iteration::link_events : sub_iteration::link_departures;
}

Traffic_District::Step Traffic_District::run(Step step, Interval interval) {
  using namespace sub_iteration;
  // Overrides close the interval, after the costs if there are some, so that they are in place
  // when the next begins.
  const Step after_costs = scheduled_.empty() ? first_step() : link_overrides;
  switch (step) {
    case link_events:
      _handle_events();
      return link_departures;
    case link_departures:
      begin_interval(interval);
      if (is_lagrangian()) return first_lagrangian_move;
      // Node work is left out when no link is due, unless an output wants the supplies of idle
      // turns.
      return earliest_due_ <= interval.index || shows_supplies() ? node_transfer : origin_loading;
    case node_transfer:
      step_nodes(interval);
      return origin_loading;
    case origin_loading:
      load_vehicles(interval);
      return searching_cars_.empty() ? link_state : parking_search;
    case parking_search:
      end_parking_searches(interval);
      return link_state;
    case link_state:
      end_interval(interval);
      return interval.ends_assignment_interval() ? link_costs : after_costs;
    case link_costs:
      publish(interval);
      return after_costs;
    case link_overrides:
      apply_overrides();
      return first_step();
    default:
      return run_lagrangian(step, interval);
  }
}

Traffic_District::Step Traffic_District::run_lagrangian(Step step, Interval interval) {
  using namespace sub_iteration;
  // Division finds the sub-step for both of its steps: offset 0 from the first move gives 0 and
  // moves, offset 1 gives 0 again and merges. This needs a stride of at least 2.
  const auto sub_step = static_cast<int>((step - first_lagrangian_move) / lagrangian_stride);
  if (step == move_step(sub_step)) {
    move_vehicles(interval.step(sub_step), interval);
    return step + 1;
  }
  merge_vehicles(sub_step, interval);
  return sub_step + 1 < the_scenario().lagrangian_coordinates_sub_steps ? move_step(sub_step + 1) : origin_loading;
}

void Traffic_District::_handle_events() {
  notified_.for_each([&](std::size_t i) { links_[i].conditions().apply(); });
  notified_.clear();
  for (Link_Traffic* link : scheduled_) link->refresh_capacity();
}

void Traffic_District::begin_interval(Interval interval) {
  // Comes before the supplies, in which vehicles that wait to start have precedence.
  admit_departures();
  if (shows_every_turn())
    for (Link_Traffic& link : links_)
      for (Turn_Traffic& turn : link.turns) turn.clear_flows();
  if (shows_supplies())
    for (Link_Traffic& link : links_) link.measures.link_supply = link.link_supply(interval.index);
  // The mesoscopic model lists its due links in `step_nodes`. Here the list serves the first move,
  // and touching its links has them merged and updated later.
  if (!is_lagrangian()) return;
  list_due_links(interval);
  for (const Link_Traffic* link : visited_) touch(*link);
}

void Traffic_District::list_due_links(Interval interval) {
  visited_.clear();
  if (earliest_due_ > interval.index) return;
  for (std::size_t i = 0; i < due_.size(); ++i)
    if (due_[i] <= interval.index) visited_.push_back(&links_[i]);
}

void Traffic_District::list_links(const Link_Set& set) {
  visited_.clear();
  set.for_each([&](std::size_t i) { visited_.push_back(&links_[i]); });
}

// Works out the flows of all visited nodes before it transfers the first vehicle, so the order of
// the nodes doesn't matter to the flows.
void Traffic_District::step_nodes(Interval interval) {
  list_due_links(interval);
  fetch_ahead::queues(visited_);
  busy_.clear();
  for (Link_Traffic* link : visited_) {
    touch(*link);
    link->queues._movement_container_update(interval);
    for (Turn_Traffic& turn : link->turns)
      if (!turn.waiting_vehicles.empty()) busy_.push_back(&turn);
  }

  fetch_ahead::exits(busy_);
  // `busy_` was filled link by link in the order of `visited_`, so the turns of a node form one
  // run and a single pass finds them. Sorting stays within the run.
  auto next = busy_.begin();
  for_each_node(visited_, [&](Intersection_Traffic& node, std::span<Link_Traffic* const> links) {
    const auto first = next;
    while (next != busy_.end() && (*next)->inbound->node == &node) ++next;
    const std::span<Turn_Traffic*> turns(first, next);
    sort_by_position(turns);
    if (!turns.empty()) node._turn_movement_flow_calculation(links, turns, interval);
  });

  if (shows_supplies()) note_idle_supplies(interval);
  fetch_ahead::transfers(busy_);
  for (Turn_Traffic* turn : busy_) turn->_transfer_vehicles(interval);
}

void Traffic_District::note_idle_supplies(Interval interval) {
  for (Link_Traffic& link : links_)
    for (Turn_Traffic& turn : link.turns)
      if (turn.waiting_vehicles.empty() && link.node->node_model_type == Node_Model::uncontrolled)
        turn.supply = turn.exit->supply_without_demand(turn, interval);
}

// `visited_` has the links that held vehicles after the sub-step before.
void Traffic_District::move_vehicles(int step, Interval interval) {
  for_each_node(visited_, [&](Intersection_Traffic& node, std::span<Link_Traffic* const> links) {
    node.run_sub_step(links, busy_, step, interval);
  });
}

void Traffic_District::merge_vehicles(int sub_step, Interval interval) {
  admit_departures();
  // Includes links where vehicles only wait. `visited_` is then rebuilt for the next move from the
  // links whose lanes hold vehicles.
  touched_.insert(loading_);
  visited_.clear();
  touched_.for_each([&](std::size_t i) {
    Link_Traffic& link = links_[i];
    link._origin_link_loading(interval, sub_step);
    link.lanes->merge_entering_vehicles();
    if (!link.lanes->empty()) visited_.push_back(&link);
  });
}

void Traffic_District::load_vehicles(Interval interval) {
  admit_departures();
  // Counted from 0: with 4 sub-steps the last is 3.
  const int last_sub_step = the_scenario().lagrangian_coordinates_sub_steps - 1;
  loading_.for_each([&](std::size_t i) { links_[i]._origin_link_loading(interval, last_sub_step); });
}

void Traffic_District::end_parking_searches(Interval interval) {
  // Has to come first: a car can drive on or end its trip only when its search has an outcome.
  parking_queue_->serve();
  sort_searching_cars();
  for (Searching_Car& it : searching_cars_) it.link->end_parking_search(std::move(it.car), interval);
  searching_cars_.clear();
}

void Traffic_District::end_interval(Interval interval) {
  // With this, `visited_` covers all of `loading_`, which can then be cleared and rebuilt from the
  // queues that still hold vehicles.
  touched_.insert(loading_);
  list_links(touched_);
  if (visited_.empty()) return;
  fetch_ahead::states(visited_);
  loading_.clear();
  for (Link_Traffic* link : visited_) {
    due_[position(*link)] = link->_network_state_update(interval);
    if (!link->origin_vehicle_queue().empty()) loading_.insert(position(*link));
  }
  // Due times may have moved later, so the minimum is taken anew over all links.
  earliest_due_ = std::ranges::min(due_);
  // Has to precede the clearing, as `publish` learns of the traffic through `used_`.
  used_.front().insert(touched_);
  touched_.clear();
}

void Traffic_District::publish(Interval interval) {
  for (const Link_Traffic* link : scheduled_) publish_again(*link);
  // At a two-way stop the flow of one road sets the penalties of the others.
  used_.front().for_each([&](std::size_t i) {
    const Intersection_Traffic& node = *links_[i].node;
    if (node.intersection_type == Intersection_Components::Types::TWO_WAY_STOP_SIGN) node.publish_again();
  });

  // The oldest set serves as the union, then is emptied and rotated to the front for the next
  // interval. A link used only in assignment interval 4 is thus published at the end of 4, 5 and
  // 6.
  Link_Set& all = used_.back();
  all.insert(used_[0]);
  all.insert(used_[1]);
  list_links(all);
  all.clear();
  std::ranges::rotate(used_, used_.end() - 1);

  fetch_ahead::costs(visited_);
  for_each_node(visited_, [&](Intersection_Traffic&, std::span<Link_Traffic* const> links) {
    for (Link_Traffic* link : links) link->publish(interval);
    for (Link_Traffic* link : links) link->start_assignment_interval();
  });
}

void Traffic_District::apply_overrides() {
  // `conditions` makes its object on first use, so links without overrides are passed over.
  for (Link_Traffic* link : scheduled_)
    if (link->link->extras && !link->link->extras->overrides.empty()) link->conditions().Set_Link_Override();
}

}  // namespace Network_Components::Implementations
