#pragma once

#include "traffic_simulator/places/Ride_Hailing_Service.h"

namespace TNC_Operator_Components::Implementations {

// A ride-hailing operator. Whoever builds its fleet creates it and enters it in the network's lists.
class TNC_Operator_Implementation : public Ride_Hailing_Service {};

}  // namespace TNC_Operator_Components::Implementations
