#include "repository/hdf5/File.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <system_error>
#include <thread>
#include <utility>

#include "repository/hdf5/C_Library.h"
#include "repository/hdf5/Chunks.h"

namespace velmora::h5 {
namespace {

constexpr std::uint64_t room_for_records = 256 << 10;
constexpr std::uint64_t least_room_tried = 256 << 10;  // so that small writes needn't each ask the system

// Checks that the file can grow by so much, by growing it and cutting it back. A file that doesn't exist yet has
// nothing to lose, and passes.
void try_room(const std::filesystem::path& path, std::uint64_t bytes) {
  const int descriptor = open(path.c_str(), O_WRONLY | O_CLOEXEC);
  if (descriptor < 0) return;
  struct stat status {};
  int error = 0;
  if (fstat(descriptor, &status) == 0) {
    error = posix_fallocate(descriptor, status.st_size, static_cast<off_t>(bytes + room_for_records));
    if (ftruncate(descriptor, status.st_size) != 0) error = errno;
  }
  close(descriptor);
  if (error == ENOSPC || error == EDQUOT || error == EFBIG) throw No_Room(std::generic_category().message(error));
}

// Whoever reads a file has it locked meanwhile, as a service does that starts from a run's results. That takes moments,
// which the run can wait, but no longer than a minute.
void wait_for_readers(const std::filesystem::path& path) {
  constexpr int longest = 60'000, step = 50;  // milliseconds
  const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (descriptor < 0) return;
  const auto is_locked = [descriptor] { return flock(descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; };
  for (int waited = 0; waited < longest && is_locked(); waited += step)
    std::this_thread::sleep_for(std::chrono::milliseconds(step));
  close(descriptor);
}

Handle open_file(const std::filesystem::path& path, File::Mode mode) {
  std::error_code ignored;
  if (mode == File::read_write_or_create)
    mode = std::filesystem::exists(path, ignored) ? File::read_write : File::truncate;
  if (mode == File::read_write) try_room(path, 0);
  // The format of version 1.8 is the oldest with checksums on its headers, so damage to them is noticed.
  const Handle access = acquire(H5Pcreate, H5P_FILE_ACCESS);
  call(H5Pset_libver_bounds, access.id(), H5F_LIBVER_V18, H5F_LIBVER_LATEST);
  if (mode == File::truncate) return acquire(H5Fcreate, path.c_str(), H5F_ACC_TRUNC, H5P_DEFAULT, access.id());
  if (mode == File::read_only) return acquire(H5Fopen, path.c_str(), H5F_ACC_RDONLY, access.id());
  try {
    return acquire(H5Fopen, path.c_str(), H5F_ACC_RDWR, access.id());
  } catch (const Error&) {
    wait_for_readers(path);  // if it was something else, the next try says so
  }
  return acquire(H5Fopen, path.c_str(), H5F_ACC_RDWR, access.id());
}

Handle creating_parent_groups() {
  Handle properties = acquire(H5Pcreate, H5P_LINK_CREATE);
  call(H5Pset_create_intermediate_group, properties.id(), 1u);
  return properties;
}

}  // namespace

File::File(const std::filesystem::path& path, Mode mode) : name_(path.string()), handle_(open_file(path, mode)) {}

bool File::is_hdf5(const std::filesystem::path& path) {
  const Silence silence;
  return H5Fis_hdf5(path.c_str()) > 0;
}

void File::require_room(std::uint64_t bytes) {
  if (bytes > room_) {
    const std::uint64_t wanted = std::max(bytes, least_room_tried);
    try_room(name_, wanted);
    room_ = wanted;
  }
  room_ -= bytes;
}

bool File::exists(const std::string& path) const {
  // The library fails where a group on the way is missing, so ask step by step.
  for (std::size_t start = path.find_first_not_of('/'); start != path.npos;) {
    const std::size_t end = path.find('/', start);
    if (call(H5Lexists, handle_.id(), path.substr(0, end).c_str(), H5P_DEFAULT) == 0) return false;
    start = path.find_first_not_of('/', end);
  }
  return true;
}

Object File::object(const std::string& path) const {
  return Object(acquire(H5Oopen, handle_.id(), path.c_str(), H5P_DEFAULT));
}

Data_Set File::data_set(const std::string& path) const {
  // The cache is fixed when a data set is opened, but only an open one tells how much it needs.
  const Handle access = access_by_rows(chunking_of(acquire(H5Dopen2, handle_.id(), path.c_str(), H5P_DEFAULT).id()));
  return Data_Set(acquire(H5Dopen2, handle_.id(), path.c_str(), access.id()));
}

std::vector<std::string> File::names_in(const std::string& path) const {
  const Handle group = acquire(H5Gopen2, handle_.id(), path.c_str(), H5P_DEFAULT);
  // The sorting is done here because version 1.10 of the library frees stray pointers when it sorts a damaged group.
  using Links = std::vector<std::pair<std::int64_t, std::string>>;
  Links links;
  const auto collect = [](hid_t, const char* name, const H5L_info_t* link, void* found) noexcept -> herr_t {
    static_cast<Links*>(found)->emplace_back(link->corder_valid ? link->corder : 0, name);
    return 0;
  };
  call(H5Literate, group.id(), H5_INDEX_NAME, H5_ITER_NATIVE, nullptr, collect, &links);
  std::ranges::sort(links);

  std::vector<std::string> names;
  for (auto& link : links) names.push_back(std::move(link.second));
  return names;
}

void File::create_group(const std::string& path, bool track_creation_order) {
  const Handle creation = acquire(H5Pcreate, H5P_GROUP_CREATE);
  if (track_creation_order) call(H5Pset_link_creation_order, creation.id(), H5P_CRT_ORDER_TRACKED);
  acquire(H5Gcreate2, handle_.id(), path.c_str(), creating_parent_groups().id(), creation.id(), H5P_DEFAULT).close();
}

Data_Set File::create_data_set(const std::string& path, const Layout& layout) {
  if (layout.max_shape.size() != layout.shape.size() || layout.chunk.size() != layout.shape.size())
    throw Error("the shapes of a layout differ in their number of dimensions");
  const int rank = static_cast<int>(layout.shape.size());
  const hid_t type = native_type(layout.type);
  const Shape chunk = capped_chunk(layout.chunk);

  const Handle creation = acquire(H5Pcreate, H5P_DATASET_CREATE);
  call(H5Pset_chunk, creation.id(), rank, extents_of(chunk).data());
  call(H5Pset_deflate, creation.id(), static_cast<unsigned>(layout.deflate_level));
  if (layout.fill_value) call(H5Pset_fill_value, creation.id(), H5T_NATIVE_FLOAT, &*layout.fill_value);

  const Handle space =
      acquire(H5Screate_simple, rank, extents_of(layout.shape).data(), extents_of(layout.max_shape).data());
  const Handle access = access_by_rows(Chunking{layout.shape, chunk, H5Tget_size(type), true});
  return Data_Set(acquire(H5Dcreate2, handle_.id(), path.c_str(), type, space.id(), creating_parent_groups().id(),
                          creation.id(), access.id()));
}

void skip_clean_up_at_exit() { H5dont_atexit(); }

}  // namespace velmora::h5
