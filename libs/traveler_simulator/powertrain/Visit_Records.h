// The rows that stays to charge and for service leave in the demand database. For any worker.
#pragma once

#include <memory>

#include "core/Model.h"
#include "traffic_simulator/places/charging/Charging_Customer.h"

namespace velmora::io {
struct Person;
}

namespace velmora {

// Hands in the row of "EV_Charging" for a stay of an electric vehicle; `person` may be null.
void _Add_EV_Station_Charging_Record(const EV_Charging_Record& stay, const Vehicle& vehicle,
                                     std::shared_ptr<io::Person> person);

// Hands in the rows of a visit to a station, in "EV_Charging" and "TNC_Servicing", with the vehicle's present driver.
void record_visit(const Vehicle& vehicle, const Ended_Visit& visit);

}  // namespace velmora
