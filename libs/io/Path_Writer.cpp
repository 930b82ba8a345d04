#include "io/Path_Writer.h"

#include "core/Fatal_Error.h"
#include "core/World.h"
#include "repository/HDF5_Read_Write.h"

namespace velmora::h5 {
namespace {

constexpr char group[] = "paths";

// How the names of a batch's tables end, until that of its `paths` is written. A run that fails writes its last batch
// in an iteration that may have one already.
std::string batch_suffix(const File& file, const std::string& paths) {
  for (std::uint64_t iteration = World::Instance().iteration();; ++iteration) {
    const std::string suffix = "_timestep_" + std::to_string(iteration);
    if (!file.exists(std::string(group) + '/' + paths + suffix)) return suffix;
  }
}

template <class Record>
void write_table(File& file, const std::string& name, const Thread_Buffers<Record>& rows, int deflate_level) {
  HDF5_Read_Write::Create_Matrix(file, group, name, rows.blocks(), rows.columns, deflate_level);
}

}  // namespace

PathWriter::PathWriter() : PathWriter(World::Instance().num_threads() + 1) {}

PathWriter::PathWriter(std::size_t slots)
    : paths_(slots), links_(slots), units_(slots), mm_paths_(slots), mm_links_(slots) {}

std::size_t PathWriter::thread_slot() const {
  const std::size_t slot = __thread_id;
  if (slot >= paths_.slots())
    THROW_FATAL_ERROR("Thread " << slot << " can't record paths: the path writer was made for " << paths_.slots()
                                << " threads.");
  return slot;
}

int PathWriter::add_path_record(const Road_Path& path) {
  if (path.links.empty()) return -1;
  const std::size_t slot = thread_slot();
  const int id = static_cast<int>(next_path_id_++);
  paths_[slot].push_back({.path_id = id});
  for (std::size_t i = 0; i < path.links.size(); ++i) links_[slot].push_back(link_record(id, path, i));
  for (const Road_Path_State& state : path.states) units_[slot].push_back(unit_record(id, state));
  return id;
}

int PathWriter::add_mm_path_record(const Multimodal_Path& path, bool with_links) {
  if (path.links.empty() || path.current_link_index != std::ssize(path.links) - 1) return -1;
  const std::size_t slot = thread_slot();
  const int id = static_cast<int>(next_mm_path_id_++);
  mm_paths_[slot].push_back(path_record(id, path));
  if (with_links)
    for (std::size_t i = 0; i < path.links.size(); ++i) mm_links_[slot].push_back(link_record(id, path, i));
  return id;
}

void PathWriter::write_path_records_to_h5(Spin_Lock& file_lock, int deflate_level) {
  const auto in_file = [&](void (PathWriter::*write)(File&, int)) {
    const ScopedLock lock(file_lock);
    File file(result_file, File::read_write_or_create);
    (this->*write)(file, deflate_level);
    file.close();
  };
  if (!paths_.empty()) {
    in_file(&PathWriter::write_road_paths);
    paths_.clear();
    links_.clear();
    units_.clear();
  }
  if (!mm_paths_.empty()) {
    in_file(&PathWriter::write_multimodal_paths);
    mm_paths_.clear();
    mm_links_.clear();
  }
}

void PathWriter::write_road_paths(File& file, int deflate_level) {
  const std::string suffix = batch_suffix(file, "path");
  assign_ranges(paths_, &Path_H5_Record::links, links_, "link");
  write_table(file, "path_links" + suffix, links_, deflate_level);
  write_path_unit_records_to_h5(file, deflate_level);
  write_table(file, "path" + suffix, paths_, deflate_level);
}

void PathWriter::write_path_unit_records_to_h5(File& file, int deflate_level) {
  if (units_.empty()) return;
  const std::string table = "path_units" + batch_suffix(file, "path");
  assign_ranges(paths_, &Path_H5_Record::units, units_, "unit");
  write_table(file, table, units_, deflate_level);
  for (const auto& [name, value] : attributes) HDF5_Read_Write::Write_Attribute(file, group, name, value, table);
}

void PathWriter::write_multimodal_paths(File& file, int deflate_level) {
  const std::string suffix = batch_suffix(file, "path_mm");
  if (!mm_links_.empty()) {
    assign_ranges(mm_paths_, &Path_MM_H5_Record::links, mm_links_, "link");
    write_table(file, "path_mm_links" + suffix, mm_links_, deflate_level);
  }
  write_table(file, "path_mm" + suffix, mm_paths_, deflate_level);
}

}  // namespace velmora::h5
