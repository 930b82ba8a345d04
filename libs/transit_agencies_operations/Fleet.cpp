/*
 * Ties a new transit fleet to its own chooser, whose pointer back holds because fleets can't be
 * copied.
 */
#include "transit_agencies_operations/Fleet.h"

#include "database_schema/demand/Vehicle_Properties.h"

namespace Fleet_Components::Implementations {

Transit_Fleet::Transit_Fleet_Implementation() {
  _vehicle_chooser._fleet = this;
  _fleet_record = std::make_shared<io::Fleet>();
  _fleet_record->name = "Default transit bus fleet";
}

}  // namespace Fleet_Components::Implementations
