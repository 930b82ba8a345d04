/*
 * Writes arrays, matrices, attributes and groups through HDF5_Read_Write into a result file and
 * reads them back, or expects the message of a refusal. The tests share a fixture that opens a new
 * file for each of them and checks at the end that no handle was left open, even by calls that
 * failed. Most tables lie in group "g", and the first write creates them where they are missing.
 */
#include "repository/HDF5_Read_Write.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <hdf5.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace velmora {
namespace {

using IO = HDF5_Read_Write;
using testing::ElementsAre;

class ResultFile : public testing::Test {
 protected:
  // However a test's calls ended, nothing but the file may still be open.
  void TearDown() override { EXPECT_EQ(H5Fget_obj_count(H5F_OBJ_ALL, H5F_OBJ_ALL), 1); }

  std::vector<float> floats(const std::string& name) { return IO::Read_Matrix_Into_Array<float>(file, "g", name); }

  void create(const std::string& name, const h5::Shape& shape) {
    file.create_data_set("g/" + name, {h5::Type::float32, shape, shape, shape, 1});
  }

  // Declared before the file, so that the folder is destroyed after the file in it has been
  // closed.
  const support::Temporary_Folder folder;
  // This is the one open object that TearDown() counts, since members are destroyed after it has
  // run.
  h5::File file{folder / "r.h5", h5::File::read_write_or_create};
};

TEST_F(ResultFile, ArraysAreWrittenInPartsAndNeverShrink) {
  // Two values from offset 1 in an array of at least 5 leave zeros around them. The write at
  // offset 4 then extends the array to 6, and the last one, with a minimum of 0, leaves that
  // length alone.
  IO::Write_Array<int>(file, "g", "ids", {1, 2}, 1, 5);
  EXPECT_THAT(floats("ids"), ElementsAre(0, 1, 2, 0, 0));
  IO::Write_Array<int>(file, "g", "ids", {3, 4}, 4, 0);
  IO::Write_Array<int>(file, "g", "ids", {5}, 0, 0);
  EXPECT_THAT(IO::Read_Matrix_Into_Array<int>(file, "g", "ids"), ElementsAre(5, 1, 2, 0, 3, 4));
  // An array is kept as a table with a single row, so the matrix readers accept it, while they
  // refuse the one-dimensional "line" further down.
  EXPECT_EQ(IO::Read_Matrix_Shape(file, "g", "ids").rows, 1u);
  EXPECT_FATAL(IO::Write_Array<int>(file, "g", "none", {}, 0, 0),
               "Failed to create array " + file.name() + ":g:none\n HighFive error: ");
}

TEST_F(ResultFile, MatrixRowsGoWhereTheirIndexSays) {
  // The first call creates 3 rows of 2 and fills row 2. The next passes one value for row 0, and
  // the rest of that row stays zero.
  IO::Write_Matrix(file, "g", "m", {1, 2}, 2, 3, 2, 4);
  IO::Write_Matrix(file, "g", "m", {3}, 0, 3, 2, 4);
  EXPECT_THAT(floats("m"), ElementsAre(3, 0, 0, 0, 1, 2));
  // Row 3 is one past the end of three rows, and in the next call three values are too many for
  // two columns.
  EXPECT_FATAL(IO::Write_Matrix(file, "g", "m", {1, 2}, 3, 3, 2, 4), "Failed to append matrix ");
  EXPECT_FATAL(IO::Write_Matrix(file, "g", "m", {1, 2, 3}, 0, 3, 2, 4), "Failed to append matrix ");
  // "n" does not exist yet, and a matrix has to be created with a whole row. The short row above
  // was accepted because "m" was already there.
  EXPECT_FATAL(IO::Write_Matrix(file, "g", "n", {1}, 0, 3, 2, 4), "H5IO is only set up to handle row-by-row");
  EXPECT_FATAL(IO::Write_Matrix(file, "g", "n", {1, 2}, 0, 3, 2, 10), "Failed to create matrix ");
}

TEST_F(ResultFile, AMatrixMayBeCreatedWithItsFirstRow) {
  IO::Create_Matrix(file, "g", "m", std::vector<float>{1, 2}, 2, 2, 4);
  IO::Append_Matrix(file, "g", "m", {3, 4}, 1);
  EXPECT_THAT(floats("m"), ElementsAre(1, 2, 3, 4));
}

TEST_F(ResultFile, FixedTablesAreWrittenOnce) {
  const int values[] = {1, 2, 3, 4, 5, 6};
  IO::Create_Matrix(file, "g", "t", values, 3, 2, 4);
  EXPECT_THAT(floats("t"), ElementsAre(1, 2, 3, 4, 5, 6));
  EXPECT_THROW(IO::Create_Matrix(file, "g", "t", values, 3, 2, 4), h5::Error);
}

TEST_F(ResultFile, TablesMayBeLargerThanTheLargestChunk) {
  // HDF5 limits a chunk to less than 4 GiB. These tables would need 24 GiB and 32 GiB as floats,
  // so neither can be stored as a single chunk.
  EXPECT_NO_THROW(create("tall", {1ul << 30, 6}));
  EXPECT_NO_THROW(create("wide", {1, 1ul << 33}));
}

TEST_F(ResultFile, AttributesLieOnGroupOrTableAndAreWrittenOnce) {
  create("t", {1, 1});
  IO::Write_Attribute(file, "g", "step", 300ul);
  IO::Write_Attribute(file, "g", "step", 4.5f, "t");
  // The attribute exists since the first call, so this one fails. The message prints the value
  // with six significant digits and leaves the place after the group empty, as no table was named.
  EXPECT_FATAL(IO::Write_Attribute(file, "g", "step", 1234567.0f),
               "Failed to write attribute 'step', value '1.23457e+06', to " + file.name() + ":g:\n");
  int on_group = 0, on_table = 0;
  IO::Read_Attribute(file, "g", "step", on_group);
  // The stored 4.5 is converted to the type of the variable and loses its fraction.
  IO::Read_Attribute(file, "g", "step", on_table, "t");
  EXPECT_EQ(on_group, 300);
  EXPECT_EQ(on_table, 4);
}

// As another process locks it that reads the file.
TEST_F(ResultFile, IsOpenedForWritingOnceItsReadersHaveGone) {
  const std::filesystem::path name = folder / "read.h5";
  h5::File(name, h5::File::truncate).close();
  const int reader = open(name.c_str(), O_RDONLY);
  // The lock belongs to this open file description and not to the process, so it stands in the way
  // of the exclusive lock that HDF5 takes for writing. Opening has to wait until the thread closes
  // the descriptor after 200 ms.
  ASSERT_EQ(flock(reader, LOCK_SH), 0);
  std::thread reading([reader] {
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    close(reader);
  });
  EXPECT_NO_THROW(h5::File(name, h5::File::read_write).close());
  reading.join();
}

TEST_F(ResultFile, GroupsAreCreatedWithTheirParentsAndOnce) {
  IO::Create_Group(file, "a/b");
  EXPECT_FATAL(IO::Create_Group(file, "a/b"), "Group a/b already exists in " + file.name());
  // "a" came into being as the parent of "a/b".
  EXPECT_FATAL(IO::Create_Group(file, "a"), "Group a already exists");
}

TEST_F(ResultFile, ReadersRefuseWhatTheyCannotHold) {
  create("line", {4});
  // 2^45 floats take 128 TiB, so the reader has to compare the size with the memory before it
  // allocates.
  create("vast", {1ul << 30, 1ul << 15});
  // Two numbers do not fit into one int, and neither does a string.
  file.object("g").set_attribute<int>("pair", std::vector{1, 2});
  file.object("g").set_attribute("text", "7");
  EXPECT_FATAL(floats("line"), "H5IO::Read_Matrix should only be used on XxY H5 tables");
  EXPECT_FATAL(floats("vast"), "don't fit this machine's memory");
  EXPECT_FATAL(floats("missing"), "Failed to read matrix " + file.name() + ":g:missing");
  int value = 0;
  for (const std::string name : {"pair", "text", "missing"})
    EXPECT_FATAL(IO::Read_Attribute(file, "g", name, value), "Failed to read attribute '" + name + "'");
  EXPECT_FATAL(IO::Open_For_Reading(folder.write("text.h5", "text")), "text.h5");
}

}  // namespace
}  // namespace velmora
