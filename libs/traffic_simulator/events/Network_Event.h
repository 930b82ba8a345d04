// What all kinds of network event share.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "database_schema/network_event/Events.h"

namespace velmora {

// A condition that holds on some links for some time. It wakes twice, at its start and at its end, and tells its links.
class Network_Event : public Execution_Object {
 public:
  // As the first of an event's link ids: the whole network.
  static constexpr int every_link = -1;

  // Takes its times and notes from the row, finds what it affects, and schedules its start unless it ends by then.
  // A link id stands for both directions; one that the network doesn't have is passed over. It lasts `duration_factor`
  // times as long as the row says.
  void _Base_Initialize(const Network& network, const io::Event_Instance& row, std::span<const int> link_ids,
                        float duration_factor);

  // The locations on affected links, each as often as it has such links. The list can be as long as that of the whole
  // region, so it isn't kept.
  std::vector<Activity_Location*> _affected_locations() const;
  // The locations without an affected link. Every traveller who avoids the event asks for them, on any thread; the
  // first call makes the list, which is kept.
  const std::vector<Activity_Location*>& _unaffected_locations(const Network& network) const;

  // Calls the links' callback for this kind of event, if there is one, for each affected link.
  virtual void _Notify_Subscribers() = 0;

  std::span<Link* const> _affected_links;
  std::vector<Zone*> _affected_zones;
  float _start_time = 0;  // seconds from the start of the run
  float _end_time = 0;
  std::atomic<bool> _active = false;
  std::string _notes;  // for a host to read

 private:
  static void Incident_Conditional(Network_Event* event, Event_Response& response);

  void set_times(const io::Event_Instance& row, float duration_factor);
  void find_links(const Network& network, std::span<const int> link_ids);
  void find_zones(const Network& network);

  std::vector<Link*> listed_links_;  // empty for an event of the whole network
  mutable std::once_flag unaffected_are_listed_;
  mutable std::vector<Activity_Location*> unaffected_locations_;
};

// The base of one kind of event, which has subscribers of its own.
template <class Kind>
class Network_Event_Of_Kind : public Network_Event {
 public:
  // Called at the start and at the end of an event, on any worker: `_active` tells which it is.
  using Callback = void (*)(void* subscriber, Kind* event);

  // By the component id of the subscribers' type. Start-up fills it; a running world only reads it.
  static inline std::unordered_map<std::uint64_t, Callback> _callbacks_by_component_id;

  void _Notify_Subscribers() final {
    const auto found = _callbacks_by_component_id.find(component_id_of<Link>);
    if (found == _callbacks_by_component_id.end()) return;
    for (Link* link : _affected_links) found->second(link, static_cast<Kind*>(this));
  }
};

}  // namespace velmora

using velmora::Network_Event;
