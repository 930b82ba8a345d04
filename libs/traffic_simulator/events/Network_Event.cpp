/*
 * Prepares an event from its database row and switches it on and off as the simulation runs.
 * Setting up fixes the times, then the links, and from the links derives the locations and zones
 * concerned. The event then loads itself for its start; its conditional marks it active, asks to
 * be called again at the end, and there marks it inactive. Subscribers are notified at both
 * moments.
 */
#include "traffic_simulator/events/Network_Event.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "core/Clock.h"
#include "core/Logging.h"
#include "core/Nearly_Equal.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

// For each location of the network, whether it is among these.
std::vector<bool> marks_of(const std::vector<Activity_Location*>& locations, const Network& network) {
  // Relies on `_internal_id` being a position in the network's container.
  std::vector<bool> marks(network._activity_locations_container.size());
  for (const Activity_Location* location : locations) marks[location->_internal_id] = true;
  return marks;
}

}  // namespace

void Network_Event::_Base_Initialize(const Network& network, const io::Event_Instance& row,
                                     std::span<const int> link_ids, float duration_factor) {
  // The order counts: the zones are derived from the links, and whether the event is loaded
  // depends on the final times. An event that doesn't end after it starts keeps its links and
  // zones but is not loaded.
  set_times(row, duration_factor);
  _notes = row.note;
  find_links(network, link_ids);
  find_zones(network);
  if (_end_time > _start_time)
    Load_Event(Incident_Conditional,
               Revision::raw(Time_To_Timestep(Seconds(_start_time)), sub_iteration::network_event_start));
}

void Network_Event::set_times(const io::Event_Instance& row, float duration_factor) {
  _start_time = static_cast<float>(row.start_time);
  if (nearly_equal(_start_time, velmora::now())) _start_time += 1;
  // An end of 0 or less means that none is given.
  _end_time = row.end_time > 0 ? static_cast<float>(row.end_time) : End_Time_t().value();
  // Scales the length and keeps the start: from 3600 to 7200 with a factor of 0.5 ends at 5400.
  // This comes after the start may have moved by a second.
  if (_end_time > _start_time) _end_time = _start_time + (_end_time - _start_time) * duration_factor;
}

void Network_Event::find_links(const Network& network, std::span<const int> link_ids) {
  // The marker counts only as the first id. `listed_links_` then stays empty, though all links are
  // affected.
  if (!link_ids.empty() && link_ids.front() == every_link) {
    _affected_links = network._links_container;
    return;
  }
  Log::info("INITIALIZE NETWORK EVENT:");
  // An id stands for both directions of a road; a direction that doesn't exist is skipped.
  for (const int id : link_ids)
    for (const int dir : {0, 1})
      if (Link* link = network.get_link_ptr({id, dir}, /*allow_missing=*/true)) listed_links_.push_back(link);
  _affected_links = listed_links_;
}

void Network_Event::find_zones(const Network& network) {
  const std::vector<Activity_Location*> affected = _affected_locations();
  std::unordered_set<const Zone*> zones;
  for (const Activity_Location* location : affected) {
    // A zone is taken at its first location and skipped afterwards, so the list has no duplicates
    // and keeps the order in which zones were met.
    if (!zones.insert(location->_zone).second) continue;
    _affected_zones.push_back(location->_zone);
    Log::infoStream() << "Affected zone: " << location->_zone->_uuid;
  }
  // The affected number counts a location once per link that lists it, the unaffected one goes by
  // marks, so the two need not sum to the total.
  Log::infoStream() << "Total Locations: " << network._activity_locations_container.size()
                    << ", Affected Locations: " << affected.size()
                    << ", Unaffected Locations: " << std::ranges::count(marks_of(affected, network), false);
}

std::vector<Activity_Location*> Network_Event::_affected_locations() const {
  std::vector<Activity_Location*> locations;
  for (const Link* link : _affected_links) std::ranges::copy(link->activity_locations, std::back_inserter(locations));
  return locations;
}

const std::vector<Activity_Location*>& Network_Event::_unaffected_locations(const Network& network) const {
  // The list is made on the first call, and threads that arrive meanwhile wait for it. Later calls
  // return the same list, whatever network they pass.
  std::call_once(unaffected_are_listed_, [&] {
    const std::vector<bool> affected = marks_of(_affected_locations(), network);
    std::ranges::copy_if(network._activity_locations_container, std::back_inserter(unaffected_locations_),
                         [&](const Activity_Location* location) { return !affected[location->_internal_id]; });
  });
  return unaffected_locations_;
}

void Network_Event::Incident_Conditional(Network_Event* event, Event_Response& response) {
  const World& world = World::Instance();
  // Past the end's sub-iteration there is nothing to switch, so the event's state and its next
  // turn stay untouched.
  if (world.sub_iteration() > sub_iteration::network_event_end) return;
  const bool starts = world.sub_iteration() == sub_iteration::network_event_start;

  const auto after_the_run = static_cast<std::uint32_t>(world.num_iterations());
  const std::uint32_t end = Time_To_Timestep(Seconds(event->_end_time));
  // At the start the next turn is the event's end, but no later than the run's: with 1000
  // iterations, an end at 1500 becomes 1000. At the end it is put after the last iteration, so the
  // event isn't called again within the run.
  response.next_revision =
      Revision::raw(starts ? std::min(end, after_the_run) : after_the_run, sub_iteration::network_event_end);
  // Set before the notification, so that subscribers who look at the event see its new state.
  event->_active = starts;
  event->_Notify_Subscribers();
}

}  // namespace velmora
