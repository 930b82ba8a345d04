#pragma once

namespace velmora {

// Starts to load the cache line of an address, which needn't be valid.
inline void prefetch(const void* address) {
  __builtin_prefetch(address);
  // The compiler takes a function that does nothing else for one without effect, and drops its calls.
  asm volatile("");
}

}  // namespace velmora
