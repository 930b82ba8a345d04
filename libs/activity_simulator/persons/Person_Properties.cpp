#include "activity_simulator/persons/Person_Properties.h"

#include "traffic_simulator/Network.h"

namespace Person_Components::Implementations {
namespace {

Activity_Location* location_at(std::int32_t index) {
  return index < 0 ? nullptr : the_network()._activity_locations_container[index];
}

}  // namespace

Activity_Location* QUELTA_Person_Properties_Implementation::work_location() const {
  return location_at(work_location_index);
}

Activity_Location* QUELTA_Person_Properties_Implementation::school_location() const {
  return location_at(school_location_index);
}

}  // namespace Person_Components::Implementations
