#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "transit_agencies_operations/Passenger.h"

namespace velmora {

// What happened at one stop of a trip. Times are whole seconds from the start of the run.
struct Stop_Call {
  static constexpr int not_yet = -1;

  int actual_arrival = not_yet;
  int actual_departure = not_yet;
  int boardings = 0;
  int alightings = 0;
  int seated_load = 0;  // on leaving
  int standing_load = 0;
};

}  // namespace velmora

namespace Transit_Vehicle_Trip_Components::Implementations {

// The vehicle of a trip. It keeps to its timetable, and takes on those who wait for it as it leaves a stop: in the
// order in which they came, into the seats first. While its trip is interrupted it takes on nobody.
// Passengers may call it from any worker.
template <>
class Transit_Vehicle_Trip_Event_Implementation<MasterType_IntegratedModel> final
    : public Component<Transit_Vehicle_Trip_Event, Execution_Object> {
 public:
  // Schedules itself. The stops that the trip left before the start of the run are behind it.
  explicit Transit_Vehicle_Trip_Event_Implementation(Transit_Vehicle_Trip& trip);

  // Has the passenger wait for this vehicle at a stop; false if it has left there already.
  bool wait_at(int stop, Passenger& passenger);
  // Takes a passenger who gives up off the waiting list, if still on it.
  void stop_waiting(const Passenger& passenger);
  // Frees the place that a passenger was given, at the stop where the vehicle is or that it comes to next.
  void alight(Place_On_Board place);

  // By stop. While the world turns, only for `sub_iteration::host`.
  std::span<const Stop_Call> calls() const { return calls_; }

 private:
  struct Waiting {
    int stop;
    std::uint32_t since;  // an iteration
    Passenger* passenger;
  };

  static void manage_transit_vehicle_events_in_transit_network_conditional(Transit_Vehicle_Trip_Event* event,
                                                                           Event_Response& response);
  void follow_interruptions();
  void leave_stop();
  std::vector<Passenger*> take_queue(int stop);
  Revision next_departure() const;

  Transit_Vehicle_Trip* _trip;
  Revision next_change_of_service_;
  Spin_Lock _lock = 0;    // guards all that follows
  int _current_stop = 0;  // the first that it hasn't left
  int seated_ = 0;
  int standing_ = 0;
  std::vector<Waiting> waiting_;
  std::vector<Stop_Call> calls_;
};

}  // namespace Transit_Vehicle_Trip_Components::Implementations

namespace velmora {

// Gives every trip of the network its vehicle, for a world that can run.
void start_transit_service(Network& network);

}  // namespace velmora
