/*
 * Ends in a fatal error that sets the memory the process holds against what the machine has, both
 * in units of 1'000'000 bytes rather than of 2^20.
 */
#include "core/Lack_Of_Memory.h"

#include "core/Fatal_Error.h"
#include "core/Process_Measurements.h"

namespace velmora {

void report_lack_of_memory() {
  constexpr std::size_t megabyte = 1'000'000;
  THROW_FATAL_ERROR("The memory ran out: the process holds "
                    << getCurrentRSS() / megabyte << " MB, and the machine has " << physical_memory() / megabyte
                    << " MB. Fewer workers, persons and skim periods need less, and so does \"generate_transit_skims\" "
                       "false.");
}

}  // namespace velmora
