/*
 * Keeps the mode of a trip, its end links and the list of links that it follows. A road route
 * comes in as steps whose times count from the start of the path, and is stored as units with a
 * time for each link. It replaces the whole list or, on the way, what lies beyond the current
 * unit, and then turns and length are worked out anew. The position in the list is read here but
 * not moved, so whoever changes units before it has to keep it right.
 */
#include "traveler_simulator/Movement_Plan.h"

#include <cmath>
#include <cstddef>
#include <stdexcept>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Traveller.h"

namespace Movement_Plan_Components::Implementations {

using Scenario_Components::Types::Cause_For_Enroute_Switching;

// Each call adds to the history, even if the mode stays the same. The traveller is told last, when
// the plan already has the new mode.
void Movement_Plan::mode(Vehicle_Type_Keys mode, bool keep_activity_mode) {
  mode_ = mode;
  mode_history.push_back(mode);
  if (traveller && !keep_activity_mode) traveller->trip_mode_changed(mode);
}

std::optional<std::pair<Link*, Link*>> Movement_Plan::end_links(const Activity_Location& origin,
                                                                const Activity_Location& destination,
                                                                Vehicle_Type_Keys mode) {
  // Roads are required at both ends even for a trip on foot, before the mode is looked at.
  if (origin._origin_links().empty() || destination._destination_links().empty()) return std::nullopt;
  const bool multimodal = the_scenario().multimodal_routing;
  // Walk links count only with multimodal routing. A drive to transit then mixes both kinds: it
  // leaves by a road and arrives by a walk link.
  const bool leaves_on_foot = multimodal && (is_walk_and_transit(mode) || is_active(mode));
  const bool arrives_on_foot = leaves_on_foot || (multimodal && is_drive_to_transit(mode));
  const auto from = leaves_on_foot ? origin._origin_walk_links() : origin._origin_links();
  const auto to = arrives_on_foot ? destination._destination_walk_links() : destination._destination_links();
  if (from.empty() || to.empty()) return std::nullopt;
  return std::pair(from.front(), to.front());
}

// Goes by the present mode, so that has to be set first. A null location changes nothing; if just
// the links are lacking, the new locations stay and the links keep their former values.
bool Movement_Plan::_Update_Locations(Activity_Location* origin, Activity_Location* destination) {
  if (!origin || !destination) return false;
  origin_location = origin;
  destination_location = destination;
  const auto links = end_links(*origin, *destination, mode_);
  if (links) std::tie(origin_link, destination_link) = *links;
  return links.has_value();
}

Zone* Movement_Plan::destination_zone() const {
  if (destination_location) return destination_location->_zone;
  if (!destination_link) return nullptr;
  return the_network()._zones_container.find(destination_link->zone);
}

// Step times of 10, 25 and 45 s become 10, 15 and 20 s for the single links. If the second link
// takes 12 s at free flow, it is expected to accept the vehicle at 25 - 12 = 13 s; the first gets
// 0.
float Movement_Plan::_set_trajectory(std::span<const Path_Step> path) {
  _clear_trajectory();
  trajectory_container.reserve(path.size());
  for (std::size_t i = 0; i < path.size(); ++i) {
    const auto [link, time] = path[i];
    trajectory_container.push_back({.link = link,
                                    .est_time = i == 0 ? time : time - path[i - 1].time,
                                    .estimated_link_accepting_time = i == 0 ? 0 : time - link->link_fftt,
                                    .switch_cause = Cause_For_Enroute_Switching::NO_SWITCHING});
  }
  number_of_switches = 0;
  return join_units();
}

float Movement_Plan::_update_trajectory(std::span<const Path_Step> path, Cause_For_Enroute_Switching cause) {
  // Carries the new times on from the start of the drive. With a start at 1000 s and the current
  // link entered at 1300 s the base is 300, so a next step at 50 s with 25 s of free flow is
  // accepted at 325. Without a current link `at` throws before anything has changed.
  const float base = trajectory_container.at(current_trajectory_index).enter_time - drive_start();
  trajectory_container.resize(current_trajectory_index + 1);
  // Counted before the loop, so that the new units carry the number of this switch while those
  // already driven keep theirs.
  ++number_of_switches;
  // Step 0 is the current link, whose unit stays; its time serves only to get the difference for
  // step 1.
  for (std::size_t i = 1; i < path.size(); ++i) {
    const auto [link, time] = path[i];
    trajectory_container.push_back({.link = link,
                                    .est_time = time - path[i - 1].time,
                                    .estimated_link_accepting_time = base + time - link->link_fftt,
                                    .switch_number = number_of_switches,
                                    .switch_cause = cause});
  }
  return join_units();
}

void Movement_Plan::_clear_trajectory(int begin, int end) {
  // Equal bounds are allowed and remove nothing. The range is checked before the erase, which is
  // undefined outside the container.
  if (begin < 0 || begin > end || end > std::ssize(trajectory_container))
    THROW_FATAL_ERROR("Error, invalid begining or ending offset for clearing the trajectory");
  trajectory_container.erase(trajectory_container.begin() + begin, trajectory_container.begin() + end);
  // The unit before the gap now has another follower, so its turn has to be found again.
  find_turns();
}

void Movement_Plan::_copy_trajectory(int position, int count, std::span<const Trajectory_Unit> source) {
  // A position equal to the size is valid and appends. Nothing has been changed yet when this
  // throws.
  if (position < 0 || position > std::ssize(trajectory_container) || count < 0 || count > std::ssize(source))
    throw std::out_of_range("The units to copy, or their place, lie outside the trajectory.");
  // Copied first, since the source may be this plan's own trajectory.
  std::vector<Trajectory_Unit> copies(source.begin(), source.begin() + count);
  for (Trajectory_Unit& copy : copies) {
    copy.switch_number = 0;
    copy.energy_used = 0;
  }
  trajectory_container.insert(trajectory_container.begin() + position, copies.begin(), copies.end());
  find_turns();
}

Link* Movement_Plan::_current_link() const {
  const Trajectory_Unit* unit = get_nth_unit(0);
  return unit ? unit->link : nullptr;
}

// Before the first link, at position -1, this gives the link of the first unit.
Link* Movement_Plan::_next_link() const {
  const Trajectory_Unit* unit = get_nth_unit(1);
  return unit ? unit->link : nullptr;
}

bool Movement_Plan::is_on_last_road_link() const {
  const Link* next = _next_link();
  return !next || !next->is_road();
}

// A link entered at 612.4 s, with 30 s of free flow, gives 17.6 s at 660 s, rounded to 18. A
// vehicle that is still within free flow gets 0, not a negative delay.
float Movement_Plan::_get_current_link_experienced_delay() const {
  const Link* link = _current_link();
  if (!link) return 0;
  const float now = the_network()._start_of_current_simulation_interval_relative;
  const float delay = now - get_nth_unit(0)->enter_time - link->link_fftt;
  return delay > 0 ? std::round(delay) : 0;
}

float Movement_Plan::join_units() {
  find_turns();
  length = 0;
  for (const Trajectory_Unit& unit : trajectory_container) length += unit.link->length;
  return length;
}

// A walk routed at 600 s whose last link takes 40 s arrives after 640. With a single unit nothing
// is added.
float Movement_Plan::routed_time_to_arrival() const {
  const bool has_last_link_to_go = is_active(mode_) && trajectory_container.size() > 1;
  return routed_travel_time + (has_last_link_to_go ? trajectory_container.back().est_time : 0);
}

// Gives 0 before the first link, since the loop doesn't run at position -1. The position has to
// lie inside the trajectory.
float Movement_Plan::length_entered() const {
  float metres = 0;
  for (std::int64_t i = 0; i <= current_trajectory_index; ++i) metres += trajectory_container[i].link->length;
  return metres;
}

// Goes from back to front so that each unit can see the link that follows it. The last unit gets
// null, which also clears a turn left from when it had a follower.
void Movement_Plan::find_turns() {
  const Link* next = nullptr;
  for (auto unit = trajectory_container.rbegin(); unit != trajectory_container.rend(); ++unit) {
    unit->next_turn = next ? Network::find_turn_movement(*unit->link, *next) : nullptr;
    next = unit->link;
  }
}

}  // namespace Movement_Plan_Components::Implementations
