#pragma once

namespace velmora {

// Gives the 15 signals that end a process their default action back, for the rest of its life.
void remove_signal_handlers();

// Logs the calling thread's stack as one ERROR event.
void PrintStack();

}  // namespace velmora
