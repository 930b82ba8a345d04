// The delays and tolls of a link, and how they reach routing.
#include <algorithm>
#include <optional>
#include <utility>

#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/measures/Delay_Series.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Toll_Schedule.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

bool has_congestion_toll(const Link& link) {
  const Scenario& scenario = the_scenario();
  // The first option wins if both are set. With neither, every type of link has the toll.
  if (scenario.cp_toll_on_highways_only) return link.link_type < Link_Components::Types::ARTERIAL;
  return !scenario.cp_toll_on_highways_and_arterials || link.link_type <= Link_Components::Types::ARTERIAL;
}

// The slower the lanes beside it, the dearer.
float managed_lane_toll(const Link& reference) {
  const Scenario& scenario = the_scenario();
  const float toll =
      scenario.managed_lanes_toll_intercept + scenario.managed_lanes_toll_speed_effect * realtime_speed(reference);
  // The minimum is tested first and so wins if it is set above the maximum. With an intercept of
  // 10 and an effect of -0.1 per unit of speed, a speed of 40 gives a toll of 6 before the bounds.
  return toll < scenario.managed_lanes_min_toll ? scenario.managed_lanes_min_toll
                                                : std::min(toll, scenario.managed_lanes_max_toll);
}

// In assignment intervals. It is one unless congestion has a price.
int toll_interval() { return std::max(the_scenario().num_assignment_intervals_to_toll, 1); }

Tolls for_all(float toll) { return {toll, toll, toll}; }

}  // namespace

// Adds to the mean that average_delays reads and then clears, so a delay counts in the assignment
// interval in which it is noted.
void Link_Traffic::count_delay(const Queued_Vehicle& car, Interval interval) {
  const float delay = delay_of(car, interval);
  delay_.add(delay);
  note_link_delay(*link, car.enter_time, delay);
}

// Where nobody got through, those who wait tell the delay.
void Link_Traffic::average_delays(Interval interval) {
  const Queued_Vehicle* const first = model->_get_first_vehicle_not_in_any_pocket();
  average_delay_ = delay_.count > 0 ? delay_.value() : first ? delay_of(*first, interval) : 0;
  delay_ = {};

  Mean<float> reported;
  for (const Turn_Traffic& turn : turns) reported.add({turn.outbound_delay_sum, turn.outbound_delay_count});
  // An empty optional also differs from 0. So without a road-side unit or a delay to tell, the
  // value falls to 0, while a waiting delay of exactly 0 leaves the last value as it was.
  const std::optional<float> waiting = link->has_road_side_unit ? model->connected_delay(interval) : std::nullopt;
  if (reported.count > 0)
    cv_average_delay_ = reported.value();
  else if (waiting != 0)
    cv_average_delay_ = waiting.value_or(0);
}

// The mean delay has a price while fewer get through than in the toll interval before.
float Link_Traffic::congestion_toll(Interval interval) {
  const Scenario& scenario = the_scenario();
  int count = 0;
  float delay = 0;
  for (const Turn_Traffic& turn : turns) {
    const int waiting = turn.waiting_vehicles.size();
    // A turn that nobody got through counts its queue instead, each vehicle with the delay of the
    // head. Ten through with 300 s in all and five waiting behind a head delayed by 60 s make 600
    // s for 15 vehicles, a mean of 40 s.
    count += turn.run_flow > 0 ? turn.run_flow : waiting;
    delay += turn.run_flow > 0 ? turn.inbound_delay_sum : static_cast<float>(waiting) * turn.head_delay(interval);
  }
  const int current = interval.assignment_interval();
  // The last interval and count are replaced before any return, so that the next call compares
  // with this one even if no toll is due now. If a toll interval was skipped, the old count is no
  // measure and the toll is 0.
  const bool follows_on = std::exchange(congestion_toll_last_interval_, current) == current - toll_interval();
  const int count_before = std::exchange(congestion_toll_last_count_, count);
  // The test for 0 also guards the division below.
  if (!follows_on || count == 0 || count >= count_before || !has_congestion_toll(*link)) return 0;
  // A mean delay of 40 s at 18 dollars an hour costs 0.20, unless the cap for the length of the
  // link is lower.
  return std::min(delay / static_cast<float>(count) * scenario.congestion_toll_rate_dollar_per_hour / 3600,
                  scenario.max_congestion_toll_per_mi * meters_to_miles(link->length));
}

bool Link_Traffic::update_tolls(Interval interval) {
  const Scenario& scenario = the_scenario();
  // With a toll interval of 3, tolls can change at the end of assignment intervals 2, 5, 8 and so
  // on.
  if ((interval.assignment_interval() + 1) % toll_interval() != 0) return false;  // they hold until the next one ends
  Tolls tolls = {};
  if (scenario.congestion_pricing)
    tolls = for_all(congestion_toll(interval));
  else if (scenario.managed_lanes && link->managed_lane_reference)
    tolls = for_all(managed_lane_toll(*link->managed_lane_reference));
  else
    tolls = scheduled_tolls(*link, interval.end());
  // True only for a real change, as it makes publish send the costs of every turn again.
  if (tolls == tolls_of(*link)) return false;
  set_tolls(*link, tolls);
  return true;
}

void Link_Traffic::publish(Interval interval) {
  average_delays(interval);
  const bool has_new_tolls = update_tolls(interval);
  const Network& network = the_network();
  for (std::uint32_t index = 0; index < turns.size(); ++index) {
    Turn_Traffic& turn = turns[index];
    // The state is updated first in the condition so that it happens for each turn, even when new
    // tolls alone would be reason enough to publish.
    if (!turn._update_state(interval) && !has_new_tolls) continue;
    turn.movement->avg_link_turn_time = turn.avg_link_turn_time;
    const auto tell = [&](const std::vector<Routable_Network*>& kind, float penalty) {
      // The turn is named to routing by its place in turns, so that order has to agree with the
      // one routing uses. Only the first network of each kind is told.
      if (!kind.empty()) kind.front()->_update_edge_turn_cost(*link, link->link_fftt, index, penalty, tolls_of(*link));
    };
    tell(network._routable_networks, turn.avg_turn_penalty);
    tell(network._realtime_routable_networks, turn.outbound_avg_turn_penalty);
  }
  measures.close_assignment_interval(*link);
}

void Link_Traffic::start_assignment_interval() {
  for (Turn_Traffic& turn : turns) turn.start_assignment_interval();
  // An empty link with a congestion toll has to publish once more: with nobody counted the toll
  // comes out as 0, and routing learns that it is gone.
  const bool has_toll_to_end = the_scenario().congestion_pricing && link->toll_auto > 0;
  if (has_vehicles() || has_toll_to_end) publish_again();
}

}  // namespace velmora
