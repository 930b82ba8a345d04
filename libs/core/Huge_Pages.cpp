/*
 * Narrows the range to the whole huge pages inside it: of 5 MB that start 1 MB past a boundary, 4
 * MB are advised.
 */
#include "core/Huge_Pages.h"

#include <sys/mman.h>

#include <memory>

namespace velmora {

void prefer_huge_pages(void* memory, std::size_t bytes) {
  if (std::align(huge_page, huge_page, memory, bytes)) madvise(memory, bytes / huge_page * huge_page, MADV_HUGEPAGE);
}

}  // namespace velmora
