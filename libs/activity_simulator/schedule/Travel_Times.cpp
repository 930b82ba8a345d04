#include "activity_simulator/schedule/Travel_Times.h"

#include "traffic_simulator/Network.h"

namespace Person_Components::Implementations {

float time_leaving_at(const Activity_Location* origin, const Activity_Location* destination, Vehicle_Type_Keys mode,
                      float departure, Way way) {
  return the_network().Get_TTime_impl(origin, destination, mode, departure, /*averaged=*/false, way == Way::back);
}

float time_arriving_at(const Activity_Location* origin, const Activity_Location* destination, Vehicle_Type_Keys mode,
                       float arrival, Way way) {
  return the_network().Get_TTime_impl(origin, destination, mode, arrival, /*averaged=*/true, way == Way::back);
}

}  // namespace Person_Components::Implementations
