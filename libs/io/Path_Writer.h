#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

#include "core/Spin_Lock.h"
#include "io/Serial_Numbers.h"
#include "io/paths/Path_Records.h"
#include "io/paths/Thread_Buffers.h"
#include "io/paths/Travelled_Paths.h"

namespace velmora::h5 {

class File;

// Collects the paths that trips took and writes them, a batch at a time, into the group "paths" of the result file.
// The world's threads may add at the same time, also while a batch is written, but not while it is taken.
class PathWriter {
 public:
  // Makes buffers for the threads that the world has now; adding from a later, further one is a fatal error.
  PathWriter();

  // Buffers a finished road trip and returns its preliminary id, from which `numbers` finds the id that it has in the
  // file. A trip without links isn't buffered, and gives -1.
  int add_path_record(const Road_Path& path);

  // The same for a multimodal trip, whose ids are counted apart; -1 unless the traveller is on its last link.
  int add_mm_path_record(const Multimodal_Path& path, bool with_links);

  // The ids of both kinds.
  io::Serial_Numbers numbers;
  io::Serial_Numbers mm_numbers;

  // Makes what is buffered the batch to write, together with what an earlier one has left. Not while one is written.
  void take_batch();

  // Moves the batch into tables named after the iteration in which it was taken, or the next that has none. `file_lock`
  // is held while the file is open. After an `h5::Error` or a fatal error the paths not yet written stay in the batch.
  void write_path_records_to_h5(Spin_Lock& file_lock, int deflate_level);

  std::filesystem::path result_file;

  // Written on every table of vehicle states.
  std::map<std::string, float> attributes;

 private:
  struct Buffers {
    explicit Buffers(std::size_t slots) : paths(slots), links(slots), units(slots), mm_paths(slots), mm_links(slots) {}

    Thread_Buffers<Path_H5_Record> paths;
    Thread_Buffers<Path_Link_H5_Record> links;
    Thread_Buffers<Path_Unit_H5_Record> units;
    Thread_Buffers<Path_MM_H5_Record> mm_paths;
    Thread_Buffers<Path_MM_Link_H5_Record> mm_links;
  };

  explicit PathWriter(std::size_t slots);

  std::size_t thread_slot() const;
  void write_road_paths(File& file, int deflate_level);
  void write_multimodal_paths(File& file, int deflate_level);

  Buffers recorded_;
  Buffers batch_;
  std::uint64_t batch_iteration_ = 0;

  // Paths of earlier batches
  int written_ = 0;
  int mm_written_ = 0;
};

}  // namespace velmora::h5
