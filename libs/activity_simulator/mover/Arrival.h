#pragma once

#include "core/Model.h"

namespace velmora {

class Journey;

// What a person does on reaching an activity, once the journey there has ended: fixes its start and end, at the cost of
// later activities if the person is late; lets an electric car charge; prepares the next trip, by way of home if there
// is time or the car is needed; records trip and activity; takes the activity off the schedule; and, back home, returns
// the car. For the person's turn.
void _Arrive_At_Destination(Person& person, const Journey& journey);

// The same for a journey that the world has left unfinished: the activity starts as that ends, and both are recorded.
// Nothing is planned any more.
void arrive_after_the_run(Person& person, const Journey& journey);

}  // namespace velmora
