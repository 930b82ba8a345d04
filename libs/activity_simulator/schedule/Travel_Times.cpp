/*
 * Both functions use the same network lookup and differ in the time they pass and in `averaged`,
 * which is false for a departure and true for an arrival. `Heading::back` becomes the lookup's
 * last flag.
 */
#include "activity_simulator/schedule/Travel_Times.h"

#include "traffic_simulator/Network.h"

namespace velmora {

float time_leaving_at(const Activity_Location* origin, const Activity_Location* destination, Vehicle_Type_Keys mode,
                      float departure, Heading heading) {
  return the_network().Get_TTime_impl(origin, destination, mode, departure, /*averaged=*/false,
                                      heading == Heading::back);
}

float time_arriving_at(const Activity_Location* origin, const Activity_Location* destination, Vehicle_Type_Keys mode,
                       float arrival, Heading heading) {
  return the_network().Get_TTime_impl(origin, destination, mode, arrival, /*averaged=*/true, heading == Heading::back);
}

}  // namespace velmora
