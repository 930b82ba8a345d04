/*
 * Checks that matrix files written through OMXMatrix can be read back, both by the class itself
 * and with plain HDF5 calls, and that files from other tools are accepted. Each fixture test
 * starts from a small closed file that SetUp writes, then opens, alters or damages it. Rows,
 * columns and tables are numbered from 1. Failures are expected to surface as fatal errors naming
 * the file or table, and TearDown checks that no HDF5 object stays open, even after a failed call.
 */
#include "omx-cpp/OMXMatrix.h"

#include <gmock/gmock.h>
#include <hdf5.h>
#include <hdf5_hl.h>
#include <sys/resource.h>

#include <array>
#include <csignal>
#include <cstdlib>
#include <ctime>
#include <numeric>

#include "omx-cpp/Build_Information.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace {

namespace h5 = velmora::h5;
using testing::ElementsAre;
using testing::HasSubstr;
using Floats = std::vector<float>;

// A closed file with the tables "time" and "cost" of 2 rows and 3 columns.
class SkimFile : public testing::Test {
 protected:
  void SetUp() override {
    omx.createFile(2, 2, 3, {"time", "cost"}, name, "taz", 4);
    omx.writeMapping("taz", {10, 20});
    // Row 1 starts at 3 * 1 - 2 = 1 and row 2 at 4, so the table holds 1 to 6 and a swap of rows
    // and columns would show.
    omx.writeTable("time", 4,
                   [](int row, std::span<float> values) { std::iota(values.begin(), values.end(), 3 * row - 2); });
    // Row 1 of "cost" is left unwritten on purpose: the tests expect it to read back as zeros.
    omx.writeRow("cost", 2, Floats{7, 8, 9});
    omx.writeAttributeFloat("ends", Floats{720, 1440}, OMXMatrix::ROOT);
    omx.closeFile();
  }

  void TearDown() override {
    omx.closeFile();
    // Counts the open files, datasets, groups and attributes of the whole process, so a handle
    // leaked on an error path fails the test that leaked it.
    EXPECT_EQ(H5Fget_obj_count(H5F_OBJ_ALL, H5F_OBJ_ALL), 0);
  }

  // A length other than the number of columns provokes the size errors.
  Floats row(const std::string& table, int number, std::size_t length = 3) {
    Floats values(length);
    omx.getRow(table, number, values);
    return values;
  }

  Floats col(const std::string& table, int number) {
    Floats values(2);
    omx.getCol(table, number, values);
    return values;
  }

  // Only the attribute changes; the tables keep their real extents, so the two can be made to
  // disagree. The file is closed first because it can't be opened for writing while it is open for
  // reading.
  void claim_shape(const std::vector<int>& shape) {
    omx.closeFile();
    h5::File(name, h5::File::read_write).object("/").set_attribute<int>("SHAPE", shape);
  }

  const support::Temporary_Folder folder;
  const std::string name = folder / "skim.omx";
  OMXMatrix omx;
};

TEST_F(SkimFile, IsReadBackByRowAndColumn) {
  omx.openFile(name);
  EXPECT_THAT((std::array<long, 3>{omx.getRows(), omx.getCols(), omx.getTables()}), ElementsAre(2, 3, 2));
  // A number past the last table gives an empty name rather than an error.
  EXPECT_THAT((std::array{omx.getTableName(1), omx.getTableName(2), omx.getTableName(3)}),
              ElementsAre("time", "cost", ""));
  EXPECT_THAT(row("time", 2), ElementsAre(4, 5, 6));
  EXPECT_THAT(col("time", 3), ElementsAre(3, 6));
  EXPECT_THAT(row("cost", 1), ElementsAre(0, 0, 0));
  EXPECT_THAT(omx.getAttributeFloat("ends", 2, OMXMatrix::ROOT), ElementsAre(720, 1440));
}

TEST_F(SkimFile, IsReadableWithThePlainLibrary) {
  omx.openFile();
  omx.pushMetadata(0.5f);
  omx.writeAttributeString("mode", "walk", "time");
  // Writing an attribute a second time has to replace it, as HDF5 itself refuses to create a name
  // that exists.
  omx.writeAttributeString("mode", "auto", "time");
  omx.closeFile();

  const h5::Handle file(H5Fopen(name.c_str(), H5F_ACC_RDONLY, H5P_DEFAULT));
  const auto text = [&](const char* object, const char* attribute) {
    // Zeroed, so a missing attribute yields an empty string and fails the comparison.
    std::array<char, 4096> value{};
    H5LTget_attribute_string(file.id(), object, attribute, value.data());
    return std::string(value.data());
  };
  EXPECT_EQ(text("/", "OMX_VERSION"), "0.2");
  EXPECT_EQ(text("/", "OMX_CREATED_WITH"), "VELMORA C++ OMX");
  EXPECT_EQ(text("/", "Original Path"), name);
  EXPECT_THAT(text("/", "VELMORA BUILD_TIME"), testing::MatchesRegex("2[0-9]{7}-[0-9]{6}"));
  EXPECT_EQ(text("/data/time", "mode"), "auto");

  std::array<int, 2> pair{};
  H5LTget_attribute_int(file.id(), "/", "SHAPE", pair.data());
  EXPECT_THAT(pair, ElementsAre(2, 3));
  H5LTread_dataset_int(file.id(), "/lookup/taz", pair.data());
  EXPECT_THAT(pair, ElementsAre(10, 20));
  Floats table(6);
  H5LTread_dataset_float(file.id(), "/data/time", table.data());
  EXPECT_THAT(table, ElementsAre(1, 2, 3, 4, 5, 6));
}

TEST_F(SkimFile, FromAnotherToolListsItsTablesByName) {
  {
    // The block closes these handles before omx opens the file.
    const h5::Handle file(H5Fcreate(name.c_str(), H5F_ACC_TRUNC, H5P_DEFAULT, H5P_DEFAULT));
    const h5::Handle data(H5Gcreate2(file.id(), "/data", H5P_DEFAULT, H5P_DEFAULT, H5P_DEFAULT));
    const long shape[] = {1, 3};
    const hsize_t extents[] = {1, 3};
    const double values[] = {0.5, 1.5, 2.5};
    H5LTset_attribute_long(file.id(), "/", "SHAPE", shape, 2);
    // "b" is created first, yet "a" is expected as table 1, so the order is by name and not by
    // creation. The values are stored as doubles and must be converted to float.
    for (const char* table : {"b", "a"}) H5LTmake_dataset_double(data.id(), table, 2, extents, values);
  }
  omx.openFile(name);
  EXPECT_EQ(omx.getTableName(1), "a");
  EXPECT_THAT(row("b", 1), ElementsAre(0.5, 1.5, 2.5));
  // Opening is more lenient than isOMX: a file with SHAPE and /data can be read, though it lacks
  // the attributes isOMX wants.
  EXPECT_FATAL(isOMX(name), "OMX: " + name + " is HDF5, but is not a valid OMX file.");
}

TEST_F(SkimFile, FromAnotherToolMayBeChunkedInAnyWay) {
  const hsize_t extents[] = {2, 3};
  const float values[] = {1, 2, 3, 4, 5, 6};
  // Two formats, three chunk shapes and packing on or off make 12 files. Chunks of 2 by 2 don't
  // divide 3 columns evenly, so the last ones stick out over the table's edge.
  for (const H5F_libver_t format : {H5F_LIBVER_EARLIEST, H5F_LIBVER_LATEST})
    for (const auto& chunk : {std::array<hsize_t, 2>{1, 3}, {2, 2}, {2, 3}})
      for (const bool packed : {false, true}) {
        // The previous round left the file open, and it is about to be overwritten.
        omx.closeFile();
        {
          const h5::Handle access(H5Pcreate(H5P_FILE_ACCESS)), creation(H5Pcreate(H5P_DATASET_CREATE));
          H5Pset_libver_bounds(access.id(), format, H5F_LIBVER_LATEST);
          H5Pset_chunk(creation.id(), 2, chunk.data());
          if (packed) H5Pset_deflate(creation.id(), 1);
          const h5::Handle file(H5Fcreate(name.c_str(), H5F_ACC_TRUNC, H5P_DEFAULT, access.id()));
          const h5::Handle group(H5Gcreate2(file.id(), "/data", H5P_DEFAULT, H5P_DEFAULT, H5P_DEFAULT));
          const h5::Handle space(H5Screate_simple(2, extents, nullptr));
          // Big-endian doubles differ from the float in memory in both size and byte order, so
          // reading has to convert them.
          const h5::Handle table(
              H5Dcreate2(group.id(), "a", H5T_IEEE_F64BE, space.id(), H5P_DEFAULT, creation.id(), H5P_DEFAULT));
          H5Dwrite(table.id(), H5T_NATIVE_FLOAT, H5S_ALL, H5S_ALL, H5P_DEFAULT, values);
        }
        // The file made by hand has no SHAPE yet; this adds it.
        claim_shape({2, 3});
        omx.openFile(name);
        EXPECT_THAT(row("a", 2), ElementsAre(4, 5, 6)) << format << ' ' << chunk[0] << ' ' << chunk[1] << ' ' << packed;
      }
}

TEST_F(SkimFile, IsOnlyOpenedForWritingWhenWrittenTo) {
  {
    // While this is open, the library refuses write access, even to root.
    const h5::File other_reader(name, h5::File::read_only);
    omx.openFile(name);
    EXPECT_THAT(row("time", 1), ElementsAre(1, 2, 3));
  }
  // The file was opened for reading only, so this call has to reopen it for writing, which works
  // now that other_reader is gone.
  omx.writeRow("time", 1, Floats{3, 2, 1});
  omx.openFile();
  EXPECT_THAT(row("time", 1), ElementsAre(3, 2, 1));
}

// A limit on the size of files stands for the full disk.
TEST_F(SkimFile, IsStillSoundWhenThereIsNoRoomForMore) {
  omx.openFile(name);
  omx.writeRow("time", 1, Floats{3, 2, 1});
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  // By default this signal ends the process. Ignored, it lets the write fail with "File too large"
  // instead.
  std::signal(SIGXFSZ, SIG_IGN);
  // Only the soft limit drops, to 1 MiB. The hard limit stays, so the old value can be restored
  // without privileges.
  const rlimit megabyte = {1 << 20, limit.rlim_max};
  setrlimit(RLIMIT_FSIZE, &megabyte);
  omx.requireRoom(1);
  EXPECT_FATAL(omx.requireRoom(100'000), "OMX: writing tables in file " + name + ": File too large");
  setrlimit(RLIMIT_FSIZE, &limit);

  omx.openFile();
  EXPECT_THAT(row("time", 1), ElementsAre(3, 2, 1));
}

TEST_F(SkimFile, IsToldFromOtherFiles) {
  EXPECT_TRUE(isOMX(name));
  EXPECT_FALSE(isOMX(folder.write("text.omx", "text")));
  EXPECT_FATAL(omx.openFile("missing.omx"), "OMX: Can't find or open file \"missing.omx\"");
  EXPECT_FATAL(row("time", 1), "is not open");
  EXPECT_FATAL(omx.createFile(0, 1, 1, {}, folder / "no/folder.omx", "taz", 4), "OMX: Could not create file ");
  // The second "a" collides with the first. This comes last because creating the file overwrites
  // the one that isOMX accepted above.
  EXPECT_FATAL(omx.createFile(2, 1, 1, {"a", "a"}, name, "taz", 4), "OMX: Error creating dataset /data/a in file ");
}

TEST_F(SkimFile, ListsItsTablesWhenOneIsMissing) {
  omx.openFile(name);
  const support::Log_Capture log;
  EXPECT_THAT([&] { row("fare", 1); }, testing::ThrowsMessage<std::runtime_error>(HasSubstr("Exiting VELMORA")));
  // The details go to the log while the exception stays short. Tables are listed by name but keep
  // their numbers in order of creation, hence 2 before 1.
  EXPECT_THAT(log.text(), HasSubstr("Trying to open table fare that does not exist in OMX file " + name +
                                    "\nERROR Available tables:\nERROR Table 2: cost\nERROR Table 1: time\n"));
}

TEST_F(SkimFile, ChecksEveryCount) {
  omx.openFile(name);
  EXPECT_FATAL(row("time", 0), "OMX: Couldn't select DATA subregion for table time, subrow 0 in file " + name);
  EXPECT_FATAL(col("time", 4), "OMX: Couldn't select DATA subregion for table time, subcol 4");
  EXPECT_FATAL(row("time", 1, 2), "OMX: Couldn't read table time, subrow 1");
  EXPECT_FATAL(omx.writeRow("time", 3, Floats(3)), "OMX: writing table time, row 3 in file " + name);
  EXPECT_FATAL(omx.writeMapping("taz", {1}), "OMX: mapping dimension: 1   does not equal matrix dimension:2 in file ");
  // The length now fits the 2 rows, but SetUp has already written a map of this name.
  EXPECT_FATAL(omx.writeMapping("taz", {1, 2}), "OMX: writing map taz in file " + name);
  EXPECT_FATAL(omx.getAttributeInt("ends", 1, OMXMatrix::ROOT), "has 2 values, not 1");
  EXPECT_FATAL(omx.getAttributeInt("ends", 2, "time"), "OMX: " + name + " doesn't have ends attribute");

  claim_shape({2, 2});
  omx.openFile(name);
  // The buffer matches the claimed 2 columns, but the table still has 3, so the mismatch is found
  // when the table is read and not when the file is opened.
  EXPECT_FATAL(row("time", 1, 2), "doesn't have the 2 rows and 2 columns");
  for (const std::vector<int>& shape : {std::vector{2, 3, 4}, {2}, {-2, 3}}) {
    claim_shape(shape);
    EXPECT_FATAL(omx.openFile(name), "is not a number of rows and a number of columns");
  }
}

TEST_F(SkimFile, GivesItsValuesOrAFatalErrorWhenDamaged) {
  const Floats twos(500, 2);
  omx.createFile(1, 2, 500, {"time"}, name, "taz", 4);
  for (const int number : {1, 2}) omx.writeRow("time", number, twos);
  omx.closeFile();
  const std::string intact = support::read_file(name);
  const auto read_all = [&](const std::string& content) {
    return support::error_of([&] {
      omx.closeFile();
      omx.openFile(folder.write("skim.omx", content));
      // Damage that goes unnoticed ends in this message, which matches neither of the outcomes
      // accepted below.
      if (row("time", 1, 500) != twos || row("time", 2, 500) != twos) throw std::runtime_error("wrong values");
    });
  };
  const auto fatal = HasSubstr("An exception occurred, check your logs: ");
  EXPECT_THAT(read_all(intact.substr(0, intact.size() - 1)), fatal);

  // Headers and values have checksums, so a sample will do. The two entries in the index of the chunks have none.
  const std::size_t entries = intact.find("TREE") + 24;
  for (std::size_t at = 0; at < intact.size(); ++at) {
    // Tests each 13th byte, plus all 80 bytes of the two index entries.
    if (at % 13 != 0 && !(entries <= at && at < entries + 2 * 40)) continue;
    std::string damaged = intact;
    damaged[at] ^= 1;
    EXPECT_THAT(read_all(damaged), testing::AnyOf(fatal, "(nothing was thrown)")) << at;
  }
}

TEST(BuildTime, IsGivenInUniversalTime) {
  // EST5 lies five hours behind universal time and has no summer time, so 03:04:05 becomes
  // 08:04:05.
  setenv("TZ", "EST5", 1);
  tzset();
  EXPECT_EQ(build_time_utc("Feb  2 2024", "03:04:05"), "20240202-080405");
  // An unreadable date leaves the fields at zero. Day 0 of January 1900 is 31 December 1899, and
  // local midnight is 05:00 in universal time.
  EXPECT_EQ(build_time_utc("unknown", "03:04:05"), "18991231-050000");
}

}  // namespace
