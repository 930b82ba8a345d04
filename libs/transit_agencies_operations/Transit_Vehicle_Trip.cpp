/*
 * Takes a trip out of service at the begin of its interruption and back into service at the end.
 * `schedule` loads the event for the begin; the handler then asks to be called at the end, and
 * after that for a revision at the iteration count of the run.
 */
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"

namespace Transit_Vehicle_Trip_Components::Implementations {
namespace {

velmora::Revision revision_at(int seconds) {
  return velmora::Revision::raw(velmora::Time_To_Timestep(velmora::Seconds(static_cast<float>(seconds))),
                                velmora::sub_iteration::transit_interruption);
}

}  // namespace

void Transit_Vehicle_Trip_Event::schedule() {
  Load_Event(manage_transit_vehicle_events_in_transit_network_conditional, revision_at(_trip->_interruption_begin));
}

void Transit_Vehicle_Trip_Event::manage_transit_vehicle_events_in_transit_network_conditional(
    Transit_Vehicle_Trip_Event* event, velmora::Event_Response& response) {
  const velmora::World& world = velmora::World::Instance();
  if (world.sub_iteration() != velmora::sub_iteration::transit_interruption)
    THROW_FATAL_ERROR("Should never reach here in transit vehicle event conditional!");

  const velmora::Revision end = revision_at(event->_trip->_interruption_end);
  // If begin and end fall into the same iteration, this holds on the first call already, and the
  // trip stays in service.
  const bool over = world.revision() >= end;
  event->_trip->_in_service = over;
  response.next_revision = over ? velmora::Revision::raw(world.num_iterations(), 0xFFFFFFFF) : end;
}

}  // namespace Transit_Vehicle_Trip_Components::Implementations
