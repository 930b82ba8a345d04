#include "transit_agencies_operations/Fleet.h"

namespace Fleet_Components::Implementations {

Transit_Fleet::Transit_Fleet_Implementation() { _vehicle_chooser._fleet = this; }

}  // namespace Fleet_Components::Implementations
