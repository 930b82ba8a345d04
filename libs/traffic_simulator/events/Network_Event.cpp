#include "traffic_simulator/events/Network_Event.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <iterator>
#include <limits>
#include <unordered_set>

#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace Network_Event_Components::Implementations {
namespace {

using namespace velmora;

bool nearly_equal(float a, float b) {
  using Limits = std::numeric_limits<float>;
  return std::abs(a - b) < std::max(Limits::epsilon() * std::abs(a + b), Limits::min());
}

}  // namespace

void Network_Event::_Base_Initialize(const Network& network, const io::Event_Instance& row,
                                     std::span<const int> link_ids) {
  set_times(row);
  _notes = row.note;
  find_links(network, link_ids);
  find_places(network);
  if (_end_time > _start_time)
    Load_Event(Incident_Conditional,
               Revision::raw(Time_To_Timestep(Seconds(_start_time)), velmora::sub_iteration::network_event_start));
}

void Network_Event::set_times(const io::Event_Instance& row) {
  _start_time = static_cast<float>(row.start_time);
  if (nearly_equal(_start_time, Current_Time_t().value())) _start_time += 1;
  _end_time = row.end_time > 0 ? static_cast<float>(row.end_time) : End_Time_t().value();
}

void Network_Event::find_links(const Network& network, std::span<const int> link_ids) {
  if (!link_ids.empty() && link_ids.front() == every_link) {
    _affected_links = network._links_container;
    return;
  }
  Log::info("INITIALIZE NETWORK EVENT:");
  for (const int id : link_ids)
    for (const int dir : {0, 1})
      if (Link* link = network.get_link_ptr({id, dir}, /*allow_missing=*/true)) _affected_links.push_back(link);
}

void Network_Event::find_places(const Network& network) {
  for (const Link* link : _affected_links)
    std::ranges::copy(link->activity_locations, std::back_inserter(_affected_locations));

  const std::vector<Activity_Location*>& all = network._activity_locations_container;
  std::vector<bool> is_affected(all.size());
  std::size_t unaffected = all.size();
  std::unordered_set<const Zone*> zones;
  for (const Activity_Location* location : _affected_locations) {
    if (is_affected[location->_internal_id]) continue;
    is_affected[location->_internal_id] = true;
    --unaffected;
    if (!zones.insert(location->_zone).second) continue;
    _affected_zones.push_back(location->_zone);
    Log::infoStream() << "Affected zone: " << location->_zone->_uuid;
  }
  if (world_can_run())
    std::ranges::copy_if(all, std::back_inserter(_unaffected_locations),
                         [&](const Activity_Location* location) { return !is_affected[location->_internal_id]; });

  Log::infoStream() << "Total Locations: " << all.size() << ", Affected Locations: " << _affected_locations.size()
                    << ", Unaffected Locations: " << unaffected;
}

void Network_Event::Incident_Conditional(Network_Event* event, Event_Response& response) {
  const World& world = World::Instance();
  if (world.sub_iteration() > velmora::sub_iteration::network_event_end) return;
  const bool starts = world.sub_iteration() == velmora::sub_iteration::network_event_start;

  // A shortened accident may end before it starts, and an earlier revision would take the whole world back.
  const auto after_the_run = static_cast<std::uint32_t>(world.num_iterations());
  const std::uint32_t end = std::max(Time_To_Timestep(Seconds(event->_end_time)), world.iteration());
  response.next_revision =
      Revision::raw(starts ? std::min(end, after_the_run) : after_the_run, velmora::sub_iteration::network_event_end);
  event->_active = starts;
  event->_Notify_Subscribers();
}

}  // namespace Network_Event_Components::Implementations
