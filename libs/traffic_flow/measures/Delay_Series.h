// The delays of links and turns by the assignment interval in which vehicles entered the link: what the next run
// routes by. Nothing is kept unless the run writes its turn measures.
#pragma once

#include "core/Model.h"

// One link, or one movement, is noted by one thread at a time. Times are seconds from the start of the run.
namespace Network_Components::Implementations {

// A vehicle has reached the end of the link, `delay` later than at free flow.
void note_link_delay(const Link& link, float enter_time, float delay);

// A vehicle has left its link through the movement.
void note_turn_delay(const Turn_Movement& movement, float enter_time, float delay);

// What its signal or sign costs the movement, from the current assignment interval on.
void note_control_penalty(const Turn_Movement& movement, float penalty);

}  // namespace Network_Components::Implementations

using Network_Components::Implementations::note_control_penalty;
using Network_Components::Implementations::note_link_delay;
using Network_Components::Implementations::note_turn_delay;
