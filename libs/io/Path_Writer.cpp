#include "io/Path_Writer.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <type_traits>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/World.h"
#include "repository/HDF5_Read_Write.h"

namespace velmora::h5 {
namespace {

using io::Serial_Numbers;
using std::size_t;

constexpr char group[] = "paths";

// How the names of a batch's tables end. A run that fails writes its last batch in an iteration that may have one
// already, or a part of one.
std::string batch_suffix(const File& file, std::uint64_t iteration, std::initializer_list<const char*> tables) {
  for (;; ++iteration) {
    const std::string suffix = "_timestep_" + std::to_string(iteration);
    const auto is_taken = [&](const char* table) { return file.exists(std::string(group) + '/' + table + suffix); };
    if (std::ranges::none_of(tables, is_taken)) return suffix;
  }
}

template <class Record>
void write_table(File& file, const std::string& name, size_t rows, int deflate_level,
                 const std::function<std::span<const Record>()>& next) {
  static_assert(std::has_unique_object_representations_v<Record>, "a record is a row of integers without gaps");
  constexpr size_t columns = sizeof(Record) / sizeof(int);
  const auto cells = [&] {
    const std::span<const Record> records = next();
    return std::span(reinterpret_cast<const int*>(records.data()), records.size() * columns);
  };
  HDF5_Read_Write::Create_Matrix(file, group, name, cells, rows, columns, deflate_level);
}

template <class Path>
void write_paths(File& file, const std::string& name, const std::vector<Path>& paths, int deflate_level) {
  write_table<Path>(file, name, paths.size(), deflate_level, [&] { return std::span(paths); });
}

// The paths of a batch by their numbers, which go on from those of the batches before it.
template <class Path>
std::vector<Path> in_order(const Thread_Buffers<Path>& recorded, const Serial_Numbers& numbers, int first) {
  std::vector<Path> paths(recorded.size());
  for (size_t slot = 0; slot < recorded.slots(); ++slot)
    for (Path path : recorded[slot]) {
      path.path_id = numbers[path.path_id];
      paths[path.path_id - first] = path;
    }
  return paths;
}

template <class Detail>
using Details_By_Path = std::vector<std::span<const Detail>>;

// A thread recorded the details of a path one after the other.
template <class Path, class Detail>
Details_By_Path<Detail> details_of(const std::vector<Path>& paths, const Thread_Buffers<Detail>& recorded,
                                   const Serial_Numbers& numbers) {
  Details_By_Path<Detail> details(paths.size());
  for (size_t slot = 0; slot < recorded.slots(); ++slot)
    for (const Detail& detail : recorded[slot]) {
      std::span<const Detail>& own = details[numbers[detail.path_id] - paths.front().path_id];
      own = {own.empty() ? &detail : own.data(), own.size() + 1};
    }
  return details;
}

// Sets `range` of each path to the rows that its details get in their table.
template <class Path, class Detail>
void number_rows(const Details_By_Path<Detail>& details, std::vector<Path>& paths, Row_Range Path::*range) {
  int row = 0;
  for (size_t i = 0; i < paths.size(); ++i)
    if (const int count = static_cast<int>(details[i].size()); count > 0) {
      paths[i].*range = {row, row + count - 1};
      row += count;
    }
}

// Writes the details of `paths` in the same order, and sets `range` of each to its rows.
template <class Path, class Detail>
void write_details(File& file, const std::string& name, std::vector<Path>& paths, Row_Range Path::*range,
                   const Thread_Buffers<Detail>& recorded, const Serial_Numbers& numbers, int deflate_level) {
  constexpr size_t rows_at_once = 10'000;
  const Details_By_Path<Detail> details = details_of(paths, recorded, numbers);
  number_rows(details, paths, range);

  std::vector<Detail> rows;
  write_table<Detail>(file, name, recorded.size(), deflate_level, [&, i = size_t{0}]() mutable {
    rows.clear();
    for (; i < paths.size() && rows.size() < rows_at_once; ++i)
      for (Detail detail : details[i]) {
        detail.path_id = paths[i].path_id;
        rows.push_back(detail);
      }
    return std::span<const Detail>(rows);
  });
}

}  // namespace

PathWriter::PathWriter() : PathWriter(World::Instance().num_threads() + 1) {}

PathWriter::PathWriter(std::size_t slots) : numbers(slots), mm_numbers(slots), recorded_(slots), batch_(slots) {}

std::size_t PathWriter::thread_slot() const {
  const std::size_t slot = __thread_id;
  if (slot >= recorded_.paths.slots())
    THROW_FATAL_ERROR("Thread " << slot << " can't record paths: the path writer was made for "
                                << recorded_.paths.slots() << " threads.");
  return slot;
}

int PathWriter::add_path_record(const Road_Path& path) {
  if (path.links.empty()) return -1;
  const std::size_t slot = thread_slot();
  const int id = numbers.draw(path.who);
  recorded_.paths[slot].push_back({.path_id = id});
  for (std::size_t i = 0; i < path.links.size(); ++i) recorded_.links[slot].push_back(link_record(id, path, i));
  for (const Road_Path_State& state : path.states) recorded_.units[slot].push_back(unit_record(id, state));
  return id;
}

int PathWriter::add_mm_path_record(const Multimodal_Path& path, bool with_links) {
  if (path.links.empty() || path.current_link_index != std::ssize(path.links) - 1) return -1;
  const std::size_t slot = thread_slot();
  const int id = mm_numbers.draw(path.who);
  recorded_.mm_paths[slot].push_back(path_record(id, path));
  if (with_links)
    for (std::size_t i = 0; i < path.links.size(); ++i) recorded_.mm_links[slot].push_back(link_record(id, path, i));
  return id;
}

void PathWriter::take_batch() {
  numbers.settle();
  mm_numbers.settle();
  batch_.paths.append(recorded_.paths);
  batch_.links.append(recorded_.links);
  batch_.units.append(recorded_.units);
  batch_.mm_paths.append(recorded_.mm_paths);
  batch_.mm_links.append(recorded_.mm_links);
  batch_iteration_ = World::Instance().iteration();
}

void PathWriter::write_path_records_to_h5(Spin_Lock& file_lock, int deflate_level) {
  const auto in_file = [&](void (PathWriter::*write)(File&, int)) {
    const ScopedLock lock(file_lock);
    File file(result_file, File::read_write_or_create);
    (this->*write)(file, deflate_level);
    file.close();
  };
  if (!batch_.paths.empty()) {
    in_file(&PathWriter::write_road_paths);
    written_ += static_cast<int>(batch_.paths.size());
    batch_.paths.clear();
    batch_.links.clear();
    batch_.units.clear();
  }
  if (!batch_.mm_paths.empty()) {
    in_file(&PathWriter::write_multimodal_paths);
    mm_written_ += static_cast<int>(batch_.mm_paths.size());
    batch_.mm_paths.clear();
    batch_.mm_links.clear();
  }
}

void PathWriter::write_road_paths(File& file, int deflate_level) {
  std::vector<Path_H5_Record> paths = in_order(batch_.paths, numbers, written_);
  const std::string suffix = batch_suffix(file, batch_iteration_, {"path_links", "path_units", "path"});
  write_details(file, "path_links" + suffix, paths, &Path_H5_Record::links, batch_.links, numbers, deflate_level);
  if (!batch_.units.empty()) {
    const std::string table = "path_units" + suffix;
    write_details(file, table, paths, &Path_H5_Record::units, batch_.units, numbers, deflate_level);
    for (const auto& [name, value] : attributes) HDF5_Read_Write::Write_Attribute(file, group, name, value, table);
  }
  write_paths(file, "path" + suffix, paths, deflate_level);
}

void PathWriter::write_multimodal_paths(File& file, int deflate_level) {
  std::vector<Path_MM_H5_Record> paths = in_order(batch_.mm_paths, mm_numbers, mm_written_);
  const std::string suffix = batch_suffix(file, batch_iteration_, {"path_mm_links", "path_mm"});
  if (!batch_.mm_links.empty())
    write_details(file, "path_mm_links" + suffix, paths, &Path_MM_H5_Record::links, batch_.mm_links, mm_numbers,
                  deflate_level);
  write_paths(file, "path_mm" + suffix, paths, deflate_level);
}

}  // namespace velmora::h5
