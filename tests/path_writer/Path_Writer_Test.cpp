/*
 * Checks how PathWriter collects trips from several threads and writes them as integer tables to
 * an HDF5 file. Adding a trip returns an id, or -1 if nothing was recorded; the numbers map gives
 * the trip's final number once it is written. The write() helper first takes the buffered trips as
 * a batch and then writes that batch under the lock. Most values are stored in thousandths, so 2.5
 * appears as 2500.
 */
#include "io/Path_Writer.h"

#include <gmock/gmock.h>

#include <array>
#include <climits>
#include <cmath>
#include <thread>

#include "core/World.h"
#include "repository/HDF5_Read_Write.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace velmora::h5 {
namespace {

using testing::ElementsAre;
using Rows = std::vector<std::vector<int>>;

// The tables hold differences between neighbouring links: link 11 gets 12.5 - 10 = 2.5 from the
// second field and 13 - 9 = 4 from the fourth.
constexpr Road_Path_Link three_links[] = {{11, 10, 0.5, 9}, {12, 12.5, 0, 13}, {13, 20, 2, 19}};
constexpr Road_Path_Link one_link[] = {{14, 5, 0, 5}};
// Chosen for the conversion to int: 0.0009 is 0.9 thousandths and is cut to 0, NAN becomes 0, and
// 1e30 is capped at INT_MAX.
constexpr Road_Path_State two_states[] = {{7, 11, 1.5, 0.0009}, {8, 12, NAN, 1e30}};

// Measures whose values, counted from `first`, tell the columns apart.
Multimodal_Measures numbered(float first) {
  // Braces evaluate their elements from left to right, so the repeated n++ is well defined; in a
  // call with parentheses the order would be open.
  float n = first;
  return {n++, n++, n++, n++, n++, n++, n++, n++, n++, n++, n++, n++, static_cast<int>(n++), n++, n++, n++, n++};
}

// Runs `action` as the world's thread `index`.
template <class Action>
std::jthread on_thread(int index, Action action) {
  // The action is copied, but what it captured by reference is not, so the thread must be joined
  // while those variables live. A jthread joins when it is destroyed.
  return std::jthread([=] {
    __thread_id = index;
    action();
  });
}

class Paths : public testing::Test {
 protected:
  static void SetUpTestSuite() { World::Instance().Initialize_Simulation({2, 0, 360, 20, 100, 1000, 10, 5, 0}); }
  static void TearDownTestSuite() { World::Instance().Terminate_Simulation(); }

  Paths() { writer.result_file = folder / "r-Result.h5"; }

  void write() {
    // Writing works on the batch taken here, so trips added later wait for the next one.
    writer.take_batch();
    writer.write_path_records_to_h5(lock, 4);
  }
  File file() const { return File(writer.result_file, File::read_only); }

  Rows table(const std::string& kind) const {
    const std::string name = kind + "_timestep_0";
    const auto cells = HDF5_Read_Write::Read_Matrix_Into_Array<int>(file(), "paths", name);
    const std::size_t cols = HDF5_Read_Write::Read_Matrix_Shape(file(), "paths", name).cols;
    Rows rows;
    for (auto row = cells.begin(); row != cells.end(); row += cols) rows.emplace_back(row, row + cols);
    return rows;
  }

  const support::Temporary_Folder folder;
  Spin_Lock lock = 0;
  PathWriter writer;
};

TEST_F(Paths, RoadTripsAreWrittenInTheOrderOfTheVehiclesWhicheverThreadHadThem) {
  writer.attributes["lc_step_duration"] = 0.25;
  // An empty path is refused and uses up no number.
  EXPECT_EQ(writer.add_path_record({}), -1);
  const int later = writer.add_path_record({three_links, 24, 99, two_states, 8});
  int earlier = 0;
  // The temporary thread is joined at the end of this statement, so `earlier` is set before
  // write() runs.
  on_thread(0, [&] { earlier = writer.add_path_record({one_link, 8, 2.5, {}, 7}); });
  write();

  EXPECT_THAT((std::array{writer.numbers[earlier], writer.numbers[later], writer.numbers[-1]}), ElementsAre(0, 1, -1));
  // Columns are the path's number, its first and last row in path_links, and the same for
  // path_units, with -1 where there are none.
  EXPECT_EQ(table("path"), (Rows{{0, 0, 0, -1, -1}, {1, 1, 3, 0, 1}}));
  EXPECT_EQ(table("path_links"), (Rows{{0, 14, 5000, 3000, 0, 2500},
                                       {1, 11, 10000, 2500, 500, 4000},
                                       {1, 12, 12500, 7500, 0, 6000},
                                       {1, 13, 20000, 4000, 2000, 0}}));
  EXPECT_EQ(table("path_units"), (Rows{{1, 7, 11, 1500, 0}, {1, 8, 12, 0, INT_MAX}}));
  EXPECT_THAT(file().object("paths/path_units_timestep_0").read_attribute<float>("lc_step_duration"),
              ElementsAre(0.25));
  EXPECT_FALSE(file().object("paths/path_links_timestep_0").has_attribute("lc_step_duration"));
}

TEST_F(Paths, MultimodalTripsShowRoutedAndExperiencedValues) {
  const Multimodal_Path_Link links[] = {{5, 1.5, -1, -2, 3, numbered(101), numbered(201)},
                                        {6, 2.5, 77, 4, 8, numbered(301), numbered(401)}};
  Multimodal_Path path = {links, 0, 4, 2, numbered(1), 9, 0.5, 1000};
  // The current link has index 0 of 2 links, so the trip isn't finished and nothing is recorded.
  EXPECT_EQ(writer.add_mm_path_record(path, true), -1) << "the traveller is still on the way";
  path.current_link_index = 1;
  EXPECT_EQ(writer.add_mm_path_record(path, true), 0);
  write();

  EXPECT_THAT(file().names_in("paths"), ElementsAre("path_mm_links_timestep_0", "path_mm_timestep_0"));
  // Experienced values are mostly sums over the links, such as 201 + 401 = 602. The third is a
  // time taken from the last link plus the start, 403 + 1000 = 1403, and the 13th and 14th also
  // come from the last link alone. The 13th is an integer and isn't scaled.
  EXPECT_EQ(table("path_mm"), (Rows{{0, 4, 2, 0, 1,
                                     // routed
                                     1000, 2000, 1003000, 4000, 5000, 6000, 7000, 8000, 9000, 10000, 11000, 12000, 13,
                                     14000, 15000, 16000, 17000, 9, 500,
                                     // experienced
                                     602000, 604000, 1403000, 608000, 610000, 612000, 614000, 616000, 618000, 620000,
                                     622000, 624000, 413, 414000, 630000, 632000, 634000, 9, 500}}));
  EXPECT_THAT(table("path_mm_links").at(1),
              ElementsAre(0, 6, 2500, 77, 4, 302000, 402000, 1303000, 1403000, 301000, 401000, 313, 413, 8, 406000,
                          306000, 314000, 414000, 315000, 415000, 316000, 416000, 31700000, 41700000));
}

TEST_F(Paths, MultimodalLinksMayBeLeftOut) {
  const Multimodal_Path_Link links[1];
  writer.add_mm_path_record({links, 0}, false);
  write();
  EXPECT_THAT(file().names_in("paths"), ElementsAre("path_mm_timestep_0"));
  // Without link rows, the index of the first one is -1.
  EXPECT_EQ(table("path_mm").at(0).at(3), -1);
}

TEST_F(Paths, ThreadsAddAtTheSameTime) {
  constexpr int trips_each = 2000;
  const auto add = [&] {
    for (int i = 0; i < trips_each; ++i) writer.add_path_record({three_links});
  };
  {
    const std::jthread first = on_thread(0, add), second = on_thread(1, add);
    // The test's own thread adds as well, so three threads record at once and 6000 trips are
    // expected.
    add();
  }
  write();
  const Rows paths = table("path"), links = table("path_links");
  std::vector<int> uses(3 * trips_each);
  for (const auto& path : paths) {
    ++uses.at(path[0]);
    // A path's three link rows must be adjacent and carry its number, even when other threads were
    // adding.
    ASSERT_THAT((std::array{links.at(path[1])[0], links.at(path[2])[0], path[2] - path[1]}),
                ElementsAre(path[0], path[0], 2));
  }
  EXPECT_THAT(uses, testing::Each(1));
  on_thread(3, [&] { EXPECT_FATAL(add(), "Thread 3 can't record paths"); });
}

TEST_F(Paths, AFailedWriteKeepsItsBatchAndFreesTheLock) {
  writer.add_path_record({one_link});
  write();
  // Marks the lock as held; a write that waited for it would hang here.
  lock = 1;
  write();  // nothing is buffered, so it doesn't wait for the lock
  lock = 0;

  EXPECT_EQ(writer.add_path_record({one_link}), 1);
  writer.result_file = folder / "no such folder" / "r.h5";
  EXPECT_THROW(write(), Error);
  EXPECT_EQ(lock, 0u);
  writer.result_file = folder / "other.h5";
  writer.add_path_record({one_link});
  write();
  // The trip from the failed write comes out together with the new one. Path numbers go on from
  // the first file, while link rows start at 0 again in the new one.
  EXPECT_EQ(table("path"), (Rows{{1, 0, 0, -1, -1}, {2, 1, 1, -1, -1}}));
}

}  // namespace
}  // namespace velmora::h5
