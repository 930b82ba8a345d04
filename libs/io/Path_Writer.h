#pragma once

#include <cstddef>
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
// The world's threads may add at the same time, but not while a batch is written.
class PathWriter {
 public:
  // Makes buffers for the threads that the world has now; adding from a later, further one is a fatal error.
  PathWriter();

  // Buffers a finished road trip and returns its preliminary id; -1, and nothing else, if it has no links. `numbers`
  // gives the id that it has in the file.
  int add_path_record(const Road_Path& path);

  // The same for a multimodal trip, whose ids are counted apart; -1 unless the traveller is on its last link.
  int add_mm_path_record(const Multimodal_Path& path, bool with_links);

  // The ids of both kinds.
  io::Serial_Numbers numbers;
  io::Serial_Numbers mm_numbers;

  // Moves what is buffered into tables named after the world's iteration, or the next that has none. `file_lock` is
  // held while the file is open. After an `h5::Error` or a fatal error the paths not yet written stay buffered.
  void write_path_records_to_h5(Spin_Lock& file_lock, int deflate_level);

  std::filesystem::path result_file;

  // Written on every table of vehicle states.
  std::map<std::string, float> attributes;

 private:
  explicit PathWriter(std::size_t slots);

  std::size_t thread_slot() const;
  void write_road_paths(File& file, int deflate_level);
  void write_multimodal_paths(File& file, int deflate_level);

  Thread_Buffers<Path_H5_Record> paths_;
  Thread_Buffers<Path_Link_H5_Record> links_;
  Thread_Buffers<Path_Unit_H5_Record> units_;
  int written_ = 0;  // paths of earlier batches

  Thread_Buffers<Path_MM_H5_Record> mm_paths_;
  Thread_Buffers<Path_MM_Link_H5_Record> mm_links_;
  int mm_written_ = 0;
};

}  // namespace velmora::h5
