#pragma once

#include <algorithm>
#include <cstddef>
#include <span>
#include <type_traits>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "io/paths/Path_Records.h"

namespace velmora::h5 {

// The rows of one table while they are collected, with a slot for each thread. The table is slot 0, then slot 1, ...
template <class Record>
class Thread_Buffers {
 public:
  static_assert(std::has_unique_object_representations_v<Record>, "a record is a row of integers without gaps");
  static constexpr std::size_t columns = sizeof(Record) / sizeof(int);

  explicit Thread_Buffers(std::size_t slots) : slots_(slots) {}

  std::size_t slots() const { return slots_.size(); }
  std::vector<Record>& operator[](std::size_t slot) { return slots_[slot].records; }
  const std::vector<Record>& operator[](std::size_t slot) const { return slots_[slot].records; }

  bool empty() const {
    return std::ranges::all_of(slots_, [](const Slot& slot) { return slot.records.empty(); });
  }

  // Keeps the storage for the next batch.
  void clear() {
    for (Slot& slot : slots_) slot.records.clear();
  }

  // The cells of each slot, row by row.
  std::vector<std::span<const int>> blocks() const {
    std::vector<std::span<const int>> cells;
    for (const Slot& slot : slots_)
      cells.emplace_back(reinterpret_cast<const int*>(slot.records.data()), slot.records.size() * columns);
    return cells;
  }

 private:
  // A cache line for each, so that threads don't slow each other down.
  struct alignas(64) Slot {
    std::vector<Record> records;
  };

  std::vector<Slot> slots_;
};

// Sets `range` of every path to its rows in the table of details, which must follow the order of the paths.
// `kind` names the details in the fatal error if they don't.
template <class Path, class Detail>
void assign_ranges(Thread_Buffers<Path>& paths, Row_Range Path::*range, const Thread_Buffers<Detail>& details,
                   const char* kind) {
  int row = 0;
  for (std::size_t slot = 0; slot < paths.slots(); ++slot) {
    auto detail = details[slot].begin();
    const auto end = details[slot].end();
    for (Path& path : paths[slot]) {
      const int first = row;
      for (; detail != end && detail->path_id == path.path_id; ++detail) ++row;
      path.*range = row > first ? Row_Range{first, row - 1} : Row_Range{};
    }
    if (detail == end) continue;
    Log::noticeStream() << kind << "_idx: " << row;
    Log::noticeStream() << "e.path_id: " << detail->path_id;
    Log::noticeStream() << "(*path_itr)->path_id: " << (paths[slot].empty() ? -1 : paths[slot].back().path_id);
    THROW_FATAL_ERROR("That shouldn't happen, " << kind << " records out of order");
  }
}

}  // namespace velmora::h5
