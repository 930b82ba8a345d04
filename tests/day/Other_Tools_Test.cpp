// Cities whose databases another tool has written.
#include <gmock/gmock.h>

#include <sstream>
#include <string>
#include <vector>

#include "Model_Folder.h"
#include "city/Day.h"
#include "support/Test_Database.h"

namespace city {
namespace {

using support::run_sql;

// The order by person, start and origin makes two runs comparable as one string, even if their
// rows were stored in a different order.
constexpr const char* trips =
    R"(SELECT person, vehicle, mode, start, "end", origin, destination FROM Trip ORDER BY person, start, origin)";

// Relies on run_sql putting each row on a line of its own, so it suits queries of one column. No
// rows give an empty vector, and the loops over it then do nothing.
std::vector<std::string> lines_of(const io::Database& database, const std::string& sql) {
  std::istringstream text(run_sql(database, sql));
  std::vector<std::string> lines;
  for (std::string line; std::getline(text, line);) lines.push_back(line);
  return lines;
}

// Writes every table anew as tools import text files: no key or type is declared, all values are texts, empty for NULL,
// and the columns are in another order, with one more.
void write_as_texts(const std::filesystem::path& file) {
  const io::Database database = io::open_sqlite_database_single(file);
  // With foreign keys on, dropping a table first deletes its rows, which fails while other tables
  // still refer to them.
  run_sql(database, "PRAGMA foreign_keys = OFF");
  // The names are read into a vector before the first table changes, so the loop doesn't read
  // sqlite_master while it renames and drops what is listed there. The tables that SQLite keeps
  // for itself can't be dropped and are left out.
  for (const std::string& table :
       lines_of(database, "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'")) {
    std::string names = "comment", values = "'x'";
    // The descending cid turns the order round: a table with the columns (a, b) becomes (comment,
    // b, a). Code that reads columns by position instead of by name would fail on it.
    for (const std::string& column :
         lines_of(database, "SELECT name FROM pragma_table_info('" + table + "') ORDER BY cid DESC")) {
      names += ", \"" + column + '"';
      // Appending '' makes a text of any value: 5 becomes '5', and NULL becomes '' by way of
      // ifnull.
      values += ", ifnull(\"" + column + "\", '') || ''";
    }
    run_sql(database, "ALTER TABLE \"" + table + "\" RENAME TO typed");
    // Without a declared type a column has no affinity, so SQLite keeps the texts as they are
    // instead of turning '5' back into 5.
    run_sql(database, "CREATE TABLE \"" + table + "\" (" + names + ')');
    run_sql(database, "INSERT INTO \"" + table + "\" SELECT " + values + " FROM typed");
    run_sql(database, "DROP TABLE typed");
  }
}

// The first run, on the typed tables, sets the standard. The second must give the same trips
// though every value in Supply and Demand is now a text and some types end in blanks or a carriage
// return.
TEST(Other_Tools, MayWriteEveryNumberAsATextAndPadTexts) {
  Model_Folder model{city_with_a_morning(6)};
  const std::string usual = model.run().ask(trips);
  for (const char* kind : {"Supply", "Demand"})
    write_as_texts(model.path() / ("city-" + std::string(kind) + ".sqlite"));
  run_sql(io::open_sqlite_database_single(model.path() / "city-Supply.sqlite"), "UPDATE Link SET type = type || '  '");
  run_sql(io::open_sqlite_database_single(model.path() / "city-Demand.sqlite"),
          "UPDATE Planned_Activity SET type = type || char(13)");
  const Results results = model.run();
  EXPECT_EQ(model.failure, "");
  EXPECT_TRUE(results.ask(trips) == usual);
}

// Each statement spoils one thing, and the log must name it. The expectations that something is
// absent matter as much: they show that a note is limited to the column that was changed.
TEST(Other_Tools, AreToldOfRowsWrittenTwiceAndOfOtherUnits) {
  Model_Folder model{city_with_a_morning(6)};
  const std::filesystem::path demand = model.path() / "city-Demand.sqlite";
  write_as_texts(demand);
  // This can work because the copied table has no key. Afterwards each trip_id stands in two rows,
  // which is the count the log must give.
  run_sql(io::open_sqlite_database_single(demand), "INSERT INTO Trip SELECT * FROM Trip");
  run_sql(io::open_sqlite_database_single(demand), "UPDATE EV_Features SET veh_ess_energy = 40");
  // The division reads the text as a number and turns seconds into minutes: '25200' becomes 420.0.
  // The start_time of Planned_Activity stays in seconds, so no such note may appear for it.
  run_sql(io::open_sqlite_database_single(demand), "UPDATE Trip SET start = start / 60.0");
  run_sql(io::open_sqlite_database_single(demand), "UPDATE Planned_Activity SET duration = duration / 60.0");
  // The ids need their quotes: in a column without a type the text '1' doesn't equal the number 1,
  // and the update would change no row.
  run_sql(io::open_sqlite_database_single(demand), "UPDATE Person SET age = '' WHERE person IN ('1', '2')");
  // NULL here and '' in the statement before must both be counted as empty.
  run_sql(io::open_sqlite_database_single(demand), "UPDATE Vehicle SET hhold = NULL WHERE vehicle_id = '5'");
  run_sql(io::open_sqlite_database_single(demand), "UPDATE Household SET bikes = 0");
  model.run();
  EXPECT_TRUE(model.log.contains("column \"trip_id\": 2 rows have this id, and each of them counts."));
  EXPECT_TRUE(model.log.contains("Trip, column \"start\": nothing starts later than"));
  EXPECT_FALSE(model.log.contains("Planned_Activity, column \"start_time\": nothing starts later than"));
  EXPECT_TRUE(model.log.contains("Planned_Activity, column \"duration\": nothing lasts longer than"));
  EXPECT_TRUE(model.log.contains("Person, column \"age\": 2 rows are empty or 0, that of 1 for one"));
  EXPECT_TRUE(model.log.contains("Vehicle, column \"hhold\": 1 rows are empty or 0, that of 5 for one"));
  EXPECT_TRUE(model.log.contains("and nobody in them cycles"));
  EXPECT_FALSE(model.log.contains("column \"vehicle_id\": 2 rows"));
  EXPECT_TRUE(model.log.contains("no car has a battery of 40 Wh"));
}

// A trip without a person may carry 0, -1 or an empty text instead of NULL. Each form must give
// the trips of the unchanged city.
TEST(Other_Tools, MayWriteANumberForNobody) {
  Model_Folder model{city_with_a_morning(6)};
  const std::string usual = model.run().ask(trips);
  for (const char* nobody : {"0", "-1", "''"}) {
    {
      // The inner block gives up this handle before the model runs on the same file.
      const io::Database demand = io::open_sqlite_database_single(model.path() / "city-Demand.sqlite");
      // Lets a number be stored that no row of Person has. The setting belongs to a connection,
      // not to the file, so the update goes through the same handle.
      run_sql(demand, "PRAGMA foreign_keys = OFF");
      run_sql(demand, std::string("UPDATE Trip SET person = ") + nobody);
    }
    const Results results = model.run();
    EXPECT_EQ(model.failure, "");
    EXPECT_TRUE(results.ask(trips) == usual) << nobody;
  }
}

// Each case starts from a new city, spoils its Demand file with one or two statements, and expects
// the error of the run to contain the message. The message is a part of the text, so the wording
// around it may change.
TEST(Other_Tools, AreToldWhichRowIsAtFault) {
  struct Case {
    const char* sql;
    const char* message;
    // Does nothing, for the cases that need a single change.
    const char* more_sql = "SELECT 1";
  };
  // Some cases are subtle. Adding 0 to household turns the text '1' into the number 1, which
  // prints alike but matches no text in Household. Taking the id from Person 5 shows up in the
  // rows that still refer to 5. An empty household counts as none even if Household has a row with
  // an empty key.
  for (const auto& [sql, message, more_sql] : std::initializer_list<Case>{
           {"UPDATE Planned_Activity SET start_time = '08:00' WHERE id = '3'",
            "column \"start_time\": '08:00' is no numb"},
           {"UPDATE Person SET household = NULL WHERE person = '5'", "Person 5, column \"household\""},
           {"UPDATE Person SET household = 77777 WHERE person = '5'", "Person 5, column \"household\""},
           {"UPDATE Planned_Activity SET person = NULL WHERE id = '3'", "Planned_Activity 3, column \"person\""},
           {"UPDATE Person SET person = NULL WHERE person = '5'", "column \"person\": the Person table doesn't have 5"},
           {"INSERT INTO Person (person, household) VALUES ('', '')", "Person , column \"household\"",
            "INSERT INTO Household (household) VALUES ('')"},
           {"UPDATE Person SET household = household + 0", "the Household table doesn't have 1 in this form"},
           {"UPDATE Vehicle_Type SET vehicle_class = 77 WHERE type_id = '1'",
            "Vehicle_Type 1, column \"vehicle_class\": the Vehicle_Class table doesn't have 77"},
           {"INSERT INTO Vehicle_Type SELECT * FROM Vehicle_Type LIMIT 1",
            "Vehicle_Type, row 3 of the table: its key stands in an earlier row, too."},
           {"INSERT INTO Person SELECT * FROM Person WHERE person = '5'", "Person 5 can't be stored: "},
           {"UPDATE EV_Features SET veh_mass = NULL", "column \"veh_mass\": a finite number is needed"},
           {"ALTER TABLE Trip RENAME COLUMN mode TO kind", "no such column: Trip.mode"},
           {"ALTER TABLE Trip RENAME COLUMN person TO traveller", "no such column: Trip.person"},
       }) {
    Model_Folder model{city_with_a_morning(6)};
    write_as_texts(model.path() / "city-Demand.sqlite");
    // The statements run in this order, each through a handle of its own that is gone before the
    // model starts.
    for (const char* change : {sql, more_sql})
      run_sql(io::open_sqlite_database_single(model.path() / "city-Demand.sqlite"), change);
    EXPECT_THAT(support::error_of([&] { model.run(); }), testing::HasSubstr(message)) << sql;
  }
}

}  // namespace
}  // namespace city
