// Writes a skim matrix of 2,000 x 2,000 and reads it back, row by row, through OMXMatrix and through plain HDF5 calls.
#include <hdf5.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <span>
#include <vector>

#include "Measure.h"
#include "omx-cpp/OMXMatrix.h"
#include "support/Temporary_Folder.h"

namespace {

constexpr int zones = 2000;
constexpr int deflate_level = 4;
constexpr int runs = 5;
// One row of the matrix. It serves as the chunk, as the buffer in memory and as the part of the
// file selected for each transfer, so the three always match.
constexpr hsize_t row_shape[] = {1, zones};

using Table = std::vector<float>;

// Minutes between zones on a grid.
Table travel_times() {
  // The zones lie in rows of 50, so zone 75 is at column 25 of row 1. From zone 0 that makes 1.3 *
  // hypot(25, 1) + 0.075, or about 32.6. The last term makes the way there differ from the way
  // back, so a transposed matrix would be noticed.
  Table times;
  for (int from = 0; from < zones; ++from)
    for (int to = 0; to < zones; ++to)
      times.push_back(1.3f * std::hypot(from % 50 - to % 50, from / 50 - to / 50) + 0.001f * to);
  return times;
}

// A view into the table, not a copy, so reading into it fills the table. Row 3 starts at element
// 6,000.
std::span<float> row_of(Table& table, int row) { return std::span(table).subspan(row * zones, zones); }

void write_omx(const std::string& name, Table& table) {
  OMXMatrix omx;
  omx.createFile(1, zones, zones, {"time"}, name, "taz", deflate_level);
  // Rows count from 0 in the table, but from 1 in OMXMatrix.
  for (int row = 0; row < zones; ++row) omx.writeRow("time", row + 1, row_of(table, row));
  omx.closeFile();
}

void read_omx(const std::string& name, Table& table) {
  OMXMatrix omx;
  omx.openFile(name);
  for (int row = 0; row < zones; ++row) omx.getRow("time", row + 1, row_of(table, row));
}

// Hands every row to H5Dread or H5Dwrite, then closes the data set and the file.
template <class Transfer>
void transfer_plain(hid_t file, hid_t data, Table& table, Transfer transfer) {
  const hid_t space = H5Dget_space(data);
  const hid_t memory = H5Screate_simple(2, row_shape, nullptr);
  for (int row = 0; row < zones; ++row) {
    const hsize_t start[] = {static_cast<hsize_t>(row), 0};
    // H5S_SELECT_SET replaces the selection of the row before; without a new selection each
    // transfer would hit the same row.
    H5Sselect_hyperslab(space, H5S_SELECT_SET, start, nullptr, row_shape, nullptr);
    transfer(data, H5T_NATIVE_FLOAT, memory, space, H5P_DEFAULT, row_of(table, row).data());
  }
  H5Sclose(memory);
  H5Sclose(space);
  H5Dclose(data);
  H5Fclose(file);
}

void write_plain(const std::string& name, Table& table) {
  const hsize_t shape[] = {zones, zones};
  const hid_t file = H5Fcreate(name.c_str(), H5F_ACC_TRUNC, H5P_DEFAULT, H5P_DEFAULT);
  const hid_t space = H5Screate_simple(2, shape, nullptr);
  const hid_t creation = H5Pcreate(H5P_DATASET_CREATE);
  // HDF5 compresses whole chunks and needs a chunked layout for it. With a row to a chunk, each
  // transfer handles exactly one chunk and never unpacks its neighbours.
  H5Pset_chunk(creation, 2, row_shape);
  H5Pset_deflate(creation, deflate_level);
  transfer_plain(file, H5Dcreate2(file, "time", H5T_NATIVE_FLOAT, space, H5P_DEFAULT, creation, H5P_DEFAULT), table,
                 H5Dwrite);
  H5Pclose(creation);
  H5Sclose(space);
}

void read_plain(const std::string& name, Table& table) {
  const hid_t file = H5Fopen(name.c_str(), H5F_ACC_RDONLY, H5P_DEFAULT);
  transfer_plain(file, H5Dopen2(file, "time", H5P_DEFAULT), table, H5Dread);
}

// The two take turns, so that a busy machine slows both alike.
template <class Wrapped, class Plain>
void compare(const char* what, Wrapped wrapped, Plain plain) {
  // Each side keeps its fastest of five runs; starting from infinity, the first run always counts.
  double wrapped_seconds = INFINITY, plain_seconds = INFINITY;
  for (int run = 0; run < runs; ++run) {
    wrapped_seconds = std::min(wrapped_seconds, bench::seconds_of(wrapped));
    plain_seconds = std::min(plain_seconds, bench::seconds_of(plain));
  }
  std::printf("%s: OMXMatrix %.3f s, plain HDF5 %.3f s, ratio %.2f\n", what, wrapped_seconds, plain_seconds,
              wrapped_seconds / plain_seconds);
}

}  // namespace

int main() {
  const support::Temporary_Folder folder;
  const std::string omx_file = folder / "skim.omx", plain_file = folder / "plain.h5";
  // The tables to read into need their full size now, because `row_of` only points into existing
  // elements.
  Table times = travel_times(), from_omx(times.size()), from_plain(times.size());
  compare(
      "write", [&] { write_omx(omx_file, times); }, [&] { write_plain(plain_file, times); });
  compare(
      "read", [&] { read_omx(omx_file, from_omx); }, [&] { read_plain(plain_file, from_plain); });
  // Exact comparison of floats is meant: deflate loses nothing, and the values aren't recomputed.
  if (from_omx == times && from_plain == times) return 0;
  std::puts("What was read is not what was written.");
  return 1;
}
