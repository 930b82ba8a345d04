// The multimodal trajectory of a movement plan.
#include <cmath>
#include <cstddef>
#include <utility>
#include <vector>

#include "core/Fatal_Error.h"
#include "routing/Routing_Parameters.h"
#include "routing/multimodal/Mode_Rules.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"
#include "traveler_simulator/Movement_Plan.h"

namespace Movement_Plan_Components::Implementations {
namespace {

using Element = Multimodal_Path_Element;
using Person_Components::Types::Movement_Status_Keys;
using Scenario_Components::Types::Cause_For_Enroute_Switching;

// The measures of which a unit holds its own share, with the message for a path along which one falls.
struct Share {
  // A pointer to member, so that one loop can subtract any of these measures and another can
  // compare them.
  float Path_Measures::*measure;
  const char* message;
};
// Drives both the subtraction in `make_unit` and the comparison in `check_nothing_falls`: a
// measure left out here would stay a running total in its unit and go unchecked. Money, boardings
// and the transfer penalty are treated apart.
constexpr Share shares[] = {
    {&Path_Measures::cost, "out_cost error"},
    {&Path_Measures::bus_wait_time, "out_bus_wait_time error"},
    {&Path_Measures::rail_wait_time, "out_rail_wait_time error"},
    {&Path_Measures::comm_rail_wait_time, "out_comm_rail_wait_time error"},
    {&Path_Measures::time, "out_time error"},
    {&Path_Measures::walk_time, "out_walk_time error"},
    {&Path_Measures::bike_time, "out_bike_time error"},
    {&Path_Measures::bus_ivt_time, "out_bus_ivt_time error"},
    {&Path_Measures::rail_ivt_time, "out_rail_ivt_time error"},
    {&Path_Measures::comm_rail_ivt_time, "out_comm_rail_ivt_time error"},
    {&Path_Measures::car_time, "out_car_time error"},
    {&Path_Measures::standing_pen, "out_standing_pen error"},
    {&Path_Measures::capacity_pen, "out_capacity_pen error"},
};

// How far the running money may drop from one element to the next: 2.50 to 2.49 passes, 2.50 to
// 2.47 is fatal.
constexpr float rounding_of_money = 0.02f;

float in_whole_cents(float dollars) { return std::round(100 * dollars) / 100; }

std::int64_t id_of(const Transit_Vehicle_Trip* trip) { return trip ? trip->_uuid : -1; }

void check_stops_follow(const Element& before, const Element& element) {
  if (element.seq - before.seq == 1) return;
  THROW_FATAL_ERROR("Sequencing is not consistent for transit trip:\t"
                    << id_of(element.trip) << "\tSequences are:\t" << before.seq - 1 << "\t and:\t" << element.seq - 1);
}

// `before` is null for the first element.
std::int32_t sequence_of(const Element* before, const Element& element) {
  if (!element.link->is_transit()) {
    if (element.seq < seq_on_docked_vehicle) THROW_FATAL_ERROR("Sequence must be -1, -2, or -3 for active modes!");
    return element.seq;
  }
  // The router numbers the stops of a trip from 1 and a unit from 0, so `seq` 1 is stored as 0 and
  // anything below 1 is fatal.
  if (element.seq < 1)
    THROW_FATAL_ERROR("Sequence cannot be less than 0 for a transit trip!:\t" << id_of(element.trip));
  // Only while both the trip and the count of boardings stay the same must the stops be
  // consecutive here.
  if (before && before->trip == element.trip && before->out.wait_count == element.out.wait_count)
    check_stops_follow(*before, element);
  return element.seq - 1;
}

// The router's measures are running totals, so a unit's share is the element's total less its
// predecessor's: totals of 60 and 150 seconds give the second unit 90.
Trajectory_Unit make_unit(const Element* before, const Element& element, float departure) {
  const Path_Measures so_far = before ? before->out : Path_Measures();
  Multimodal_Trajectory_Unit leg = {
      .transit_vehicle_trip = element.trip,
      .sequence = sequence_of(before, element),
      .est = {element.out, before ? before->arr_time : departure, static_cast<Movement_Status_Keys>(element.leg_mode)}};
  for (const Share& share : shares) leg.est.*share.measure -= so_far.*share.measure;
  // Rounds the difference and not the two totals: 2.504 after 1.25 leaves 1.254, stored as 1.25.
  leg.est.monetary_cost = in_whole_cents(element.out.monetary_cost - so_far.monetary_cost);
  return {.link = element.link,
          .est_time = leg.est.time,
          .estimated_link_accepting_time = element.link->is_road() ? so_far.time : 0,
          .switch_cause = Cause_For_Enroute_Switching::NO_SWITCHING,
          .multimodal = Multimodal_Part(leg)};
}

// Expects an element on a transit link. Staying on the same trip asks only for consecutive stops;
// coming from another trip or from a link that isn't transit is a boarding and must raise the
// count.
void check_boarding(const Element& before, const Element& element, float transfer_penalty) {
  const bool changes = before.link->is_transit();
  if (changes && element.trip == before.trip) return check_stops_follow(before, element);
  if (element.out.wait_count <= before.out.wait_count)
    THROW_FATAL_ERROR("Boarding did not increase properly"
                      << (changes ? " across two transit links and different trips" : ""));
  // From the second boarding on, a positive penalty must have grown strictly between two transit
  // links; after another kind of link it may also be equal.
  const float earlier = before.out.transfer_pen;
  if (element.out.wait_count >= 2 && transfer_penalty > 0 &&
      (changes ? earlier >= element.out.transfer_pen : earlier > element.out.transfer_pen))
    THROW_FATAL_ERROR("Transfer penalty did not increase properly");
}

void check_time_grows(const Element& before, const Element& element) {
  const auto type = element.link->link_type;
  const Line_Class line = line_class(type);
  // The negated `>` makes equal times fail, and NaN too.
  const auto check = [&](bool applies, float Path_Measures::*time, const char* kind) {
    if (applies && !(element.out.*time > before.out.*time))
      THROW_FATAL_ERROR(kind << " travel time did not increase properly");
  };
  check(line == Line_Class::bus, &Path_Measures::bus_ivt_time, "Bus");
  check(line == Line_Class::rail, &Path_Measures::rail_ivt_time, "Rail");
  check(line == Line_Class::commuter_rail, &Path_Measures::comm_rail_ivt_time, "Commuter rail");
  check(type == Link_Components::Types::WALK, &Path_Measures::walk_time, "Walk");
  check(type == Link_Components::Types::BIKEWAY, &Path_Measures::bike_time, "Bike");
}

// Equal totals pass here, unlike in `check_time_grows`, since a walk, for instance, adds nothing
// to the time in a bus.
void check_nothing_falls(const Element& before, const Element& element) {
  if (element.out.wait_count < before.out.wait_count) THROW_FATAL_ERROR("out_wait_count error");
  if (element.out.transfer_pen < before.out.transfer_pen) THROW_FATAL_ERROR("Wait error");
  if (element.arr_time < before.arr_time) THROW_FATAL_ERROR("out_arr_time error");
  for (const Share& share : shares)
    if (element.out.*share.measure < before.out.*share.measure) THROW_FATAL_ERROR(share.message);
  if (before.out.monetary_cost - element.out.monetary_cost > rounding_of_money)
    THROW_FATAL_ERROR("out_monetary_cost error");
}

void check_step(const Element& before, const Element& element) {
  const float transfer_penalty = the_routing_parameters().transferPenalty;
  if (element.out.wait_count >= 2 && element.out.transfer_pen < transfer_penalty)
    THROW_FATAL_ERROR("Transfer penalty cannot be less than base_transfer_penalty");
  if (element.link->is_transit()) check_boarding(before, element, transfer_penalty);
  check_time_grows(before, element);
  check_nothing_falls(before, element);
}

// The sum of a penalty that doubles with each boarding after the first: the second, third and
// fourth add one, two and four times the base, so `n` = 4 gives 8 - 1 = 7 times. Without the
// condition, `n` = 0 would give minus half the base.
float penalty_up_to_boarding(int n) {
  return n > 1 ? (std::ldexp(1.0f, n - 1) - 1) * the_routing_parameters().transferPenalty : 0;
}

float wait_weight(const Link& link) {
  const auto& parameters = the_routing_parameters();
  return runs_on_rails(link.link_type) ? parameters._rail_waitWeight : parameters._waitWeight;
}

// What it cost to board the vehicle of a unit that has been travelled.
float experienced_boarding_cost(const Trajectory_Unit& unit) {
  const auto& done = unit.multimodal->exp;
  const Line_Class line = line_class(unit.link->link_type);
  // A link of the class `other` has no measure of waiting to look up, so only the penalty counts
  // there.
  const float wait = line == Line_Class::other ? 0 : done.*measures_of(line).wait_time;
  return wait * wait_weight(*unit.link) +
         penalty_of_boarding(done.wait_count, the_routing_parameters().transferPenalty);
}

// A unit of a new route, whose search knew nothing of the `boardings` before it.
Trajectory_Unit make_onward_unit(const Element& before, const Element& element, int boardings, float departure) {
  Trajectory_Unit unit = make_unit(&before, element, departure);
  auto& est = unit.multimodal->est;
  // Both are counted from the start of the trip: with one boarding behind the traveller, the first
  // of the new route becomes the second and the penalty so far is one base penalty.
  est.wait_count += boardings;
  est.transfer_pen = penalty_up_to_boarding(est.wait_count);
  // Replaces the penalty that the search charged for this boarding by the one due for its place in
  // the whole trip. Where the element boards nothing, the first factor is 0 and the cost stays.
  est.cost += (element.out.wait_count - before.out.wait_count) *
              (penalty_of_boarding(est.wait_count, the_routing_parameters().transferPenalty) -
               (element.out.transfer_pen - before.out.transfer_pen));
  est.tnc_count = 0;
  est.tnc_wait_time = 0;
  // `make_unit` counted this from the start of the new search; a unit needs it from the plan's
  // departure.
  if (unit.link->is_road()) unit.estimated_link_accepting_time = before.arr_time - departure;
  return unit;
}

// Lets the first unit of a new route begin at `start`, when the traveller really got there, and end as routed.
void start_unit_at(Trajectory_Unit& unit, float start, float departure, float wait_weight) {
  auto& est = unit.multimodal->est;
  // Positive if the traveller was there before the routed start. Routed to start at 1000 and take
  // 50 seconds, but there at 990, the unit gets a gap of 10: it starts at 990, takes 60 and still
  // ends at 1050. A late traveller gets a shorter unit.
  const float gap = est.start_time - start;
  est.start_time = start;
  unit.est_time = est.time += gap;
  est.cost += gap * wait_weight;
  // Only a kind of wait that the unit already has takes up the gap, so a unit without waiting gets
  // none.
  for (float* wait : {&est.bus_wait_time, &est.rail_wait_time, &est.comm_rail_wait_time})
    if (*wait > 0) *wait += gap;
  if (unit.link->is_road()) unit.estimated_link_accepting_time = start - departure;
}

// The units for a path that goes on from the unit `last`. Its first element stands for that unit, except after
// unparking, when it is a link of its own.
std::vector<Trajectory_Unit> make_onward_units(std::span<const Element> path, const Trajectory_Unit& last,
                                               bool unparking, float departure) {
  const auto& done = last.multimodal->exp;
  // Gives the first element after unparking a predecessor with empty totals, so that its measures
  // count in full as its own.
  const Element standing_by_the_car = {.arr_time = done.start_time, .out = {}};
  std::vector<Trajectory_Unit> units;
  for (std::size_t i = unparking ? 0 : 1; i < path.size(); ++i)
    units.push_back(make_onward_unit(i > 0 ? path[i - 1] : standing_by_the_car, path[i], done.wait_count, departure));
  // A path with nothing beyond the unit `last` gives no units, and `front()` below needs at least
  // one.
  if (units.empty()) return units;

  // The real end of `last` is its experienced start plus its experienced time.
  start_unit_at(units.front(), done.start_time + done.time, departure, wait_weight(*last.link));
  // The routed time of unparking delays every unit alike. This comes after the first unit's start
  // is set, which would overwrite it, and before that start is copied into `exp`.
  if (unparking)
    for (Trajectory_Unit& unit : units) unit.multimodal->est.start_time += last.multimodal->est.time;
  units.front().multimodal->exp.start_time = units.front().multimodal->est.start_time;
  return units;
}

}  // namespace

void Movement_Plan::_set_multimodal_trajectory(std::span<const Element> path) {
  _clear_trajectory();
  trajectory_container.reserve(path.size());
  for (std::size_t i = 0; i < path.size(); ++i)
    trajectory_container.push_back(make_unit(i > 0 ? &path[i - 1] : nullptr, path[i], departed_time));
  // The totals stop at the last element but one: running times of 60, 150 and 180 seconds give a
  // routed time of 150. Only `mm_los_totals` has its money rounded; `mm_path_totals` keeps the
  // router's figure. A path of one element sets neither.
  if (path.size() > 1) {
    const Element& last_but_one = path[path.size() - 2];
    mm_path_totals = mm_los_totals = {last_but_one.out, last_but_one.arr_time};
    mm_los_totals.monetary_cost = in_whole_cents(mm_los_totals.monetary_cost);
    routed_travel_time = last_but_one.out.time;
  }
  for (std::size_t i = 1; i < path.size(); ++i) check_step(path[i - 1], path[i]);
  number_of_switches = 0;
  join_units();
}

void Movement_Plan::_update_multimodal_trajectory(std::span<const Element> path, Cause_For_Enroute_Switching cause) {
  const bool unparking = cause == Cause_For_Enroute_Switching::UNPARKING;
  // `at` throws if no unit has been entered yet. The reference holds only until the container
  // grows, so `last` must not be used after the units are appended.
  Trajectory_Unit& last = trajectory_container.at(current_trajectory_index - 1);
  if (!last.multimodal) THROW_FATAL_ERROR("Trajectory_unit is not multimodal...");
  // Built before anything below changes `last`, the index or the container.
  std::vector<Trajectory_Unit> onward = make_onward_units(path, last, unparking, departed_time);

  const Trajectory_Unit* const earlier = get_nth_unit(-2);
  // A higher count than on the earlier unit means that a vehicle was boarded for `last`, whose
  // experienced cost then takes the wait and the penalty of that boarding.
  if (earlier && earlier->multimodal && earlier->multimodal->exp.wait_count < last.multimodal->exp.wait_count)
    last.multimodal->exp.cost += experienced_boarding_cost(last);
  // Unparking drops no units and counts as no switch; the index only steps back by one. Otherwise
  // the units beyond `last` give way to the new ones, and the count rises first, so that they
  // carry the new number.
  if (unparking) {
    --current_trajectory_index;
  } else {
    trajectory_container.resize(current_trajectory_index);
    ++number_of_switches;
  }
  for (Trajectory_Unit& unit : onward) {
    unit.switch_number = number_of_switches;
    unit.switch_cause = cause;
    trajectory_container.push_back(std::move(unit));
  }
  join_units();
}

void Movement_Plan::_validate_multimodal_trajectory() const {
  for (const Trajectory_Unit& unit : trajectory_container)
    if (!unit.multimodal) THROW_FATAL_ERROR("Trajectory_unit is not multimodal...");
}

void Movement_Plan::_upgrade_trajectory_to_mm() {
  for (std::size_t i = 0; i < trajectory_container.size(); ++i) {
    Trajectory_Unit& unit = trajectory_container[i];
    Multimodal_Trajectory_Unit leg;
    leg.est.start_time = leg.exp.start_time = unit.enter_time;
    // The time on a link runs until the next is entered: entered at 100 and 130, the first took 30
    // seconds. The last unit has no successor and keeps 0.
    if (i + 1 < trajectory_container.size()) leg.exp.time = trajectory_container[i + 1].enter_time - unit.enter_time;
    if (mode_ == Vehicle_Type_Keys::TAXI) leg.est.status = leg.exp.status = Movement_Status_Keys::IN_TAXI;
    // Assigns a whole new unit, so each field not named here falls back to its default. `leg` is
    // filled beforehand from the old one.
    unit = {.link = unit.link,
            .next_turn = unit.next_turn,
            .enter_time = unit.enter_time,
            .switch_cause = Cause_For_Enroute_Switching::NO_SWITCHING,
            .multimodal = Multimodal_Part(leg)};
  }
}

}  // namespace Movement_Plan_Components::Implementations
