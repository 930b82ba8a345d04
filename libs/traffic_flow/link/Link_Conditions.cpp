/*
 * Works out a link's present lanes, speed and capacity from two things kept apart: its state
 * without events, which overrides change, and the list of events noted on it. Events reach the
 * district through callbacks, are gathered by note and take effect in apply, which first drops
 * those that have ended. Overrides and events both finish in the same recalculation from the
 * undisturbed state. So effects never pile up, and a road gets its old values back when an event
 * ends.
 */
#include "traffic_flow/link/Link_Conditions.h"

#include <algorithm>
#include <tuple>

#include "core/Clock.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Traffic_District.h"
#include "traffic_flow/link/Event_Effects.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/events/Event_Kinds.h"

namespace velmora {
namespace {

// What people drive at the road's present limit. Its own one, which is rounded, gives it back the speed that it had.
float free_flow_speed_at_limit(const Link& link) {
  // Not 0, so that a driving time can still be worked out from it.
  constexpr float standstill = 0.0001f;
  const float limit = link.speed_limit;
  if (limit <= 0) return standstill;
  if (limit == link.base_speed_limit) return link.base_free_flow_speed;
  // A limit of 45 gives 52 mph, one of 50 gives 55.
  return limit + (limit >= 40 && limit < 50 ? 7.0f : 5.0f);
}

// Events are told apart by address. An event is noted when it begins and again when it ends, and a
// second entry for an accident would close its lanes twice.
template <class Event>
void add_once(std::vector<const Event*>& events, const Event& event) {
  if (std::ranges::find(events, &event) == events.end()) events.push_back(&event);
}

// Of weathers that began together the worst holds, whichever was noted first.
Weather_Effect effect_of_latest(const std::vector<const Weather_Network_Event*>& weathers, const Link& link) {
  if (weathers.empty()) return {};
  const auto rank = [&](const Weather_Network_Event* weather) {
    const Weather_Effect effect = weather_effect(*weather, link.base_free_flow_speed);
    // The greatest tuple wins, so the factors are negated to put the lowest first. If rain at 0.93
    // and snow at 0.89 began together, snow holds, as -0.89 is greater.
    return std::tuple(weather->_start_time, -effect.capacity, -effect.speed);
  };
  return weather_effect(*std::ranges::max(weathers, {}, rank), link.base_free_flow_speed);
}

Accident_Effect effect_of_all(const std::vector<const Accident_Network_Event*>& accidents, int lanes) {
  // Not the same as accident_effect with nothing closed, which would still lower the capacity.
  if (accidents.empty()) return {lanes};
  int closed = 0;
  // Each accident can close only what the others left. On three lanes, two accidents that close
  // two each count as 2 + 1 = 3.
  for (const Accident_Network_Event* accident : accidents)
    closed += std::clamp(accident->_lanes_closed, 0, lanes - closed);
  return accident_effect(lanes, closed);
}

// The pointer has to be to a Link, which holds because the callbacks are registered under the
// component id of Link.
template <class Event>
void Event_Notification(void* link, Event* event) {
  if (Link_Traffic* const traffic = static_cast<Link*>(link)->traffic) traffic->district->notify(*traffic, *event);
}

}  // namespace

// The lanes are taken as they are now and become the count without events, so this has to run
// before an event changes them.
Link_Conditions::Link_Conditions(Link_Traffic& traffic)
    : traffic_(traffic), lanes_(traffic.link->num_lanes), speed_(traffic.link->base_free_flow_speed) {}

void Link_Conditions::note(const Weather_Network_Event& event) { add_once(weathers_, event); }

void Link_Conditions::note(const Accident_Network_Event& event) { add_once(accidents_, event); }

void Link_Conditions::apply() {
  const auto has_ended = [](const Network_Event* event) { return !event->_active; };
  // The lists hold pointers that are read here, so an event must outlive its entry.
  std::erase_if(weathers_, has_ended);
  std::erase_if(accidents_, has_ended);
  _reset_features();
}

void Link_Conditions::Set_Link_Override() {
  Link& link = *traffic_.link;
  const std::vector<Link_Override>& overrides = link.extras->overrides;
  // The overrides are taken in list order and at most one a call. One that isn't due holds up
  // those behind it, so the list has to be in order of time.
  if (next_override_ == overrides.size()) return;
  const Link_Override& change = overrides[next_override_];
  if (static_cast<float>(change.from_time) > now()) return;
  ++next_override_;

  if (change.field == Link_Override::speed) {
    link.speed_limit = static_cast<float>(change.data_value);
    speed_ = free_flow_speed_at_limit(link);
  } else {
    lanes_ = change.data_value;
    if (lanes_ > 0) traffic_.set_room(lanes_);  // those who stand on a road that closes keep theirs
    // The roads that lead here publish again as well, because their turns lead onto lanes that
    // have changed.
    for (const Turn_Movement* movement : link.inbound_turn_movements) movement->inbound_link->traffic->publish_again();
  }
  _reset_features();
}

void Link_Conditions::_reset_features() {
  Link& link = *traffic_.link;
  const Weather_Effect weather = effect_of_latest(weathers_, link);
  const Accident_Effect accident = effect_of_all(accidents_, lanes_);
  // With one of three lanes closed in snow, each open lane keeps 0.83 * 0.89, about 0.74 of its
  // capacity.
  capacity_factor_ = accident.capacity * weather.capacity;
  link.num_lanes = accident.lanes;
  link.free_flow_speed = weather.speed * speed_;
  // Comes after the new speed, which it depends on. The model and the flow rate follow once all
  // the link's values are those of the moment.
  link.link_fftt = link.seconds_at_free_flow();
  traffic_.model->refresh();
  traffic_.set_maximum_flow_rate(traffic_.full_flow_rate());
  traffic_.publish_again();
}

// Has to run before the first event begins, or the roads don't hear of it.
void subscribe_links_to_events() {
  Weather_Network_Event::_callbacks_by_component_id[Link::component_id] = Event_Notification<Weather_Network_Event>;
  Accident_Network_Event::_callbacks_by_component_id[Link::component_id] = Event_Notification<Accident_Network_Event>;
}

}  // namespace velmora
