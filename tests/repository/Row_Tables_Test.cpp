/*
 * Writes a table through Row_Tables with few and with many columns and reads it back whole through
 * HDF5_Read_Write, so that the way it is divided in storage must not show.
 */
#include "repository/Row_Tables.h"

#include <gmock/gmock.h>

#include <vector>

#include "core/World.h"
#include "repository/HDF5_Read_Write.h"
#include "support/Temporary_Folder.h"

namespace {

using namespace velmora;

TEST(Row_Tables, ReadBackWhateverPiecesTheyWereStoredIn) {
  World::Instance().Initialize_Simulation({4, 0, 1, 1, 1, 1, 2, 1, 0});
  for (const std::size_t columns : {1, 2000, 9001}) {
    const support::Temporary_Folder folder;
    // With 9001 columns, those from 2000 to 4500 are zero, with other values on both sides.
    const auto value = [](std::size_t column) { return column < 2000 || column > 4500 ? column + 0.5f : 0; };
    h5::File file(folder / "tables.h5", h5::File::truncate);
    Row_Tables tables(file, "group", columns, 4);
    tables.create("table", 3);
    // The position in this list, not the row number, says which value a row gets: values[0] goes
    // to row 2 and values[1] to row 0. Row 1 is not written and has to read as zeros.
    const Row_Tables::Row rows[] = {{"table", 2}, {"table", 0}};
    tables.write(rows, [&](std::size_t column, std::span<float> values) {
      values[0] = value(column);
      values[1] = -1;
    });

    std::vector<float> expected(columns, -1);
    expected.resize(2 * columns);
    for (std::size_t column = 0; column < columns; ++column) expected.push_back(value(column));
    EXPECT_EQ(HDF5_Read_Write::Read_Matrix_Into_Array<float>(file, "group", "table"), expected) << columns;

    // The table has rows 0 to 2.
    const Row_Tables::Row beyond[] = {{"table", 3}};
    EXPECT_THROW(tables.write(beyond, [](std::size_t, std::span<float> values) { values[0] = 1; }), h5::Error);
  }
  World::Instance().Terminate_Simulation();
}

}  // namespace
