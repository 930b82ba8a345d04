// The four functions of quendar.h.
#include <algorithm>
#include <chrono>
#include <exception>
#include <memory>
#include <span>
#include <vector>

#include "core/Between_Steps.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Refusal.h"
#include "core/engine/Step_Gate.h"
#include "quendar.h"
#include "quendar/Region.h"
#include "quendar/Routed_Trip.h"
#include "routing/Routable_Network.h"
#include "routing/Router.h"
#include "routing/Routing_Parameters.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace {

using Network_Components::Types::Link_ID_Dir;
using velmora::Log;

// The caller's buffers.
struct Answer {
  // Reports a route of `length` links, of which as many are copied as there is room for.
  template <class Code_Of, class Time_Of>
  void set(float route_cost, std::size_t length, Code_Of code_of, Time_Of time_of) const {
    const std::size_t capacity = *link_count;
    if (capacity < length) {
      Log::warnStream() << "Route has " << length
                        << " links, but only space in trajectory container to return the first " << capacity;
    }
    *cost = route_cost;
    *link_count = static_cast<std::uint32_t>(length);
    for (std::size_t i = 0; i < std::min(capacity, length); ++i) {
      links[i] = code_of(i);
      if (with_times) times[i] = time_of(i);
    }
  }

  void set_no_route(float mark) const {
    *cost = mark;
    *link_count = 0;
  }

  bool with_times;
  float* cost;
  std::uint32_t* link_count;
  std::uint32_t* links;
  float* times;
};

Network* loaded_network() {
  if (!MasterType_IntegratedModel::network) Log::warn("There is no route before load has succeeded.");
  return MasterType_IntegratedModel::network;
}

float departure_time(int seconds) { return static_cast<float>(std::max(seconds, 0)); }

// Warns of each end of a trip that is unknown.
bool both_found(const void* origin, const void* destination, const char* kind) {
  if (!origin) Log::warnStream() << "Origin " << kind << " not found";
  if (!destination) Log::warnStream() << "Destination " << kind << " not found ";
  return origin && destination;
}

Activity_Location& location_or_refusal(const Network& network, int id) {
  Activity_Location* const location = network.get_location_by_uuid(id, /*allow_missing=*/true);
  if (!location) THROW_REFUSAL("Location " << id << " does not exist");
  return *location;
}

void answer_by_road(std::span<Link* const> origins, std::span<Link* const> destinations, int departure,
                    int vehicle_type, const Answer& answer) {
  // The same traveller whatever the vehicle: its type only selects the toll.
  const velmora::Routable_Agent agent = velmora::host_agent(velmora::the_routing_parameters().VOT_sov);
  const velmora::Road_Path& path = velmora::routable_network().compute_road_path(
      agent, {origins, destinations, static_cast<Vehicle_Type_Keys>(vehicle_type)}, departure_time(departure));
  answer.set(
      path.travel_time, path.steps.size(), [&](std::size_t i) { return path.steps[i].link->uuid; },
      [&](std::size_t i) { return path.steps[i].time; });
}

// Keeps a region until the library is unloaded or the process ends.
struct Kept_Region {
  ~Kept_Region() {
    // Other threads may be asking still. Whoever comes later waits for the process to end. A process that ends in the
    // middle of an answer, as a signal's handler may have it do, leaves the region to the system.
    if (velmora::may_look_at_world || !velmora::step_gate.try_lock_for(std::chrono::seconds(5))) region.release();
    velmora::may_look_at_world = true;  // the region's end asks for the gate again
  }
  std::unique_ptr<quendar::Region> region;
};

// The static is made after all those that start-up makes, and so is destroyed before them.
void keep_until_unload(std::unique_ptr<quendar::Region> region) {
  static Kept_Region kept;
  kept.region = std::move(region);
}

}  // namespace

bool load(int, char**, const char* scenario_file) {
  // Nobody sees a region that is half read. Whoever is let in by the running world is told of its region.
  const velmora::Gate_Guard guard;
  if (MasterType_IntegratedModel::network) {
    Log::error("load was called again: the region that it has loaded stays.");
    return false;
  }
  if (!Log::initialize_logger("quendar.log4cpp", "quendar.log", /*append=*/true)) return false;
  try {
    keep_until_unload(std::make_unique<quendar::Region>(scenario_file ? scenario_file : ""));
    return true;
  } catch (const velmora::Fatal_Error&) {
    // It is in the log already.
  } catch (const std::exception& error) {
    Log::error(error.what());
  } catch (...) {
    Log::error("An exception of unknown type occurred.");
  }
  Log::error("error loading the network");
  return false;
}

void compute_route(int origin_link, int destination_link, int departure, int vehicle_type, bool return_link_times,
                   float* cost, std::uint32_t* link_count, std::uint32_t* links, float* link_times) {
  const Answer answer{return_link_times, cost, link_count, links, link_times};
  const velmora::Between_Steps guard;
  Network* const network = loaded_network();
  if (!network) return answer.set_no_route(velmora::no_route);

  Link* const origin = network->get_link_ptr(Link_ID_Dir::from_code(origin_link), /*allow_missing=*/true);
  Link* const destination = network->get_link_ptr(Link_ID_Dir::from_code(destination_link), /*allow_missing=*/true);
  if (!both_found(origin, destination, "link")) return answer.set_no_route(velmora::no_route);
  answer_by_road({&origin, 1}, {&destination, 1}, departure, vehicle_type, answer);
}

void compute_location_route(int origin_location, int destination_location, int departure, int vehicle_type,
                            bool return_link_times, float* cost, std::uint32_t* link_count, std::uint32_t* links,
                            float* link_times) {
  const Answer answer{return_link_times, cost, link_count, links, link_times};
  const velmora::Between_Steps guard;
  Network* const network = loaded_network();
  if (!network) return answer.set_no_route(velmora::no_route);

  const Activity_Location* origin = network->get_location_by_uuid(origin_location, /*allow_missing=*/true);
  const Activity_Location* destination = network->get_location_by_uuid(destination_location, /*allow_missing=*/true);
  if (!both_found(origin, destination, "location")) return answer.set_no_route(velmora::no_route);
  answer_by_road(origin->_origin_links(), destination->_destination_links(), departure, vehicle_type, answer);
}

void compute_multimodal_route(int origin_location, int destination_location, int departure, int mode,
                              bool return_link_times, float* cost, std::uint32_t* link_count, std::uint32_t* links,
                              float* link_times) {
  const Answer answer{return_link_times, cost, link_count, links, link_times};
  const velmora::Between_Steps guard;
  Network* const network = loaded_network();
  if (!network) return answer.set_no_route(Routed_Trip::no_route);

  Activity_Location& origin = location_or_refusal(*network, origin_location);
  Activity_Location& destination = location_or_refusal(*network, destination_location);
  std::vector<std::uint32_t> codes;
  std::vector<float> times;
  const float travel_time = Routed_Trip()._compute_unscheduled_multimodal_route(
      static_cast<Vehicle_Type_Keys>(mode), origin, destination, departure_time(departure), codes, times);
  answer.set(
      travel_time, codes.size(), [&](std::size_t i) { return codes[i]; }, [&](std::size_t i) { return times[i]; });
}
