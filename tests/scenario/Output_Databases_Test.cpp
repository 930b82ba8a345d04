/*
 * Checks which tables a run copies from its input databases into its outputs, and what is left
 * behind when a copy fails. The inputs are filled with a row in every table; set_up then reads a
 * scenario and creates the outputs, and the tables on both sides are compared as text. The last
 * test calls Table_Copy directly, with a trigger that refuses one row. Inputs have to be filled or
 * damaged before set_up, since that call does the copying.
 */
#include <set>
#include <sstream>

#include "Model_Folder.h"
#include "database_schema/freight/Trade.h"
#include "scenario_manager/outputs/Table_Copy.h"
#include "support/Test_Database.h"

namespace {

namespace io = velmora::io;
using support::run_sql;
using velmora::Table_Copy;
using Names = std::set<std::string>;

// A set forgets order and repeats, so queries need no ORDER BY. Empty text gives an empty set.
Names lines_of(const std::string& text) {
  Names lines;
  std::istringstream stream(text);
  for (std::string line; std::getline(stream, line);) lines.insert(line);
  return lines;
}

// Leaves out the record of the schema version and SQLite's own counter table, neither of which
// holds data that fill should write or a run should copy.
Names tables_of(const io::Database& db) {
  return lines_of(run_sql(db,
                          "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT IN "
                          "('schema_version', 'sqlite_sequence')"));
}

// A row of ones in every table, so that each reference finds its row.
void fill(const io::Database& db) {
  // Tables are filled in no order of dependence, so a row may refer to one that isn't there yet;
  // enforced keys would refuse it.
  run_sql(db, "PRAGMA foreign_keys = OFF");
  // group_concat(1) over the column list gives one 1 per column, such as "1,1,1" for a table of
  // three.
  for (const std::string& table : tables_of(db))
    run_sql(db, "INSERT INTO " + table + " VALUES (" +
                    run_sql(db, "SELECT group_concat(1) FROM pragma_table_info('" + table + "')") + ")");
}

// The tables that hold the same rows in both databases, or those that are empty in the output; no third kind may exist.
Names tables_that_are(bool copied, const io::Database& input, const io::Database& output) {
  // The input must have a row in each table, as fill gives it; a table empty on both sides would
  // pass the check and count as left empty.
  Names tables;
  for (const std::string& table : tables_of(input)) {
    const std::string rows = run_sql(output, "SELECT * FROM " + table);
    EXPECT_THAT(rows, testing::AnyOf("", run_sql(input, "SELECT * FROM " + table))) << table;
    // With copied set, tables with rows are collected; without it, those with none.
    if (rows.empty() != copied) tables.insert(table);
  }
  return tables;
}

// The base class creates the demand database in its constructor, which runs before these members
// are initialized, so it can be opened here.
class Output_Databases : public Model_Folder {
 protected:
  const io::Database demand = io::open_sqlite_database_single(folder / "city-Demand.sqlite");
  const io::Database freight = io::create_sqlite_database(folder / "city-Freight.sqlite", "Freight");
};

TEST_F(Output_Databases, ARunTakesOverTheVehicleTypesButNoTravellers) {
  fill(demand);
  // Adds a type without a cost, to see that NULL arrives as NULL and not as 0.
  run_sql(demand, "INSERT INTO Vehicle_Type (type_id, operating_cost_per_mile) VALUES (2, NULL)");
  const auto s = set_up();
  EXPECT_EQ(tables_that_are(true, demand, s->files.demand_db),
            Names({"About_Model", "Migrations", "Automation_Type", "Connectivity_Type", "Fuel_Type", "Powertrain_Type",
                   "Vehicle_Class", "Vintage_Type", "Vehicle_Type", "EV_Features", "Mode"}));
  EXPECT_EQ(run_sql(s->files.result_db, "SELECT * FROM schema_version"), "Result|2|0");
  // The freight input lies in the folder, but without "use_freight_model" no freight output is
  // opened or created.
  EXPECT_FALSE(s->files.freight_db || s->files.popsyn_db || exists(s->scenario.output_freight_database_name));
  EXPECT_EQ(s->files.path_writer.result_file, folder / "city/city-Result.h5");
  EXPECT_EQ(s->files.path_writer.attributes.at("lc_step_duration"), 0.6f);
}

TEST_F(Output_Databases, AReferenceThatIsTooWideIsNotTakenForAnother) {
  fill(demand);
  // 4294967297 is 2^32 + 1. Cut to 32 bits it would become 1, the id of a row that exists, and the
  // vehicle type would silently point to that row.
  run_sql(demand, "UPDATE Vehicle_Type SET ev_features_id = 4294967297");
  EXPECT_FATAL(set_up(), "Vehicle_Type 1, column \"ev_features_id\": 4294967297");
}

TEST_F(Output_Databases, FreightTablesThatTheRunFillsItselfStayEmpty) {
  fill(freight);
  fill(freight);
  // The names are the output tables expected to have no rows. Modelling deliveries empties the two
  // delivery tables, and synthesizing demand the establishments, shipments and port shares; with
  // both off, everything is copied.
  const struct {
    std::string switches;
    Names empty;
  } cases[] = {
      {R"("synthesize_b2b_demand": false, "model_b2b_delivery": false)", {}},
      {R"("synthesize_b2b_demand": false, "model_b2b_delivery": true)", {"Delivery", "Shipment_Delivery"}},
      {R"("synthesize_b2b_demand": true, "model_b2b_delivery": false)",
       {"Establishment", "Shipment", "Shipment_Legs", "Port_Share"}},
  };
  for (const auto& [switches, empty] : cases) {
    const auto s = set_up(R"("use_freight_model": true, )" + switches);
    EXPECT_EQ(tables_that_are(false, freight, s->files.freight_db), empty) << switches;
  }

  // The table has to exist in the input even with deliveries modelled, where its rows would not be
  // taken over.
  run_sql(freight, "DROP TABLE Delivery");
  EXPECT_FATAL(set_up(R"("use_freight_model": true, "model_b2b_delivery": true)"), "no such table: Delivery");
}

TEST_F(Output_Databases, AFaultyInputLeavesTheOutputWithoutRows) {
  fill(demand);
  run_sql(demand, "DROP TABLE Mode");
  EXPECT_FATAL(set_up(),
               "no such table: Mode' while trying to read database 'N7velmora2io4ModeE', for the table \"Mode\".");
  // Fuel_Type has a row in the input, yet none arrives, because the failed copy is undone as a
  // whole. The output file itself remains.
  EXPECT_EQ(run_sql(io::open_sqlite_database_single(folder / "city/city-Demand.sqlite"), "SELECT * FROM Fuel_Type"),
            "");

  // The vehicle type now refers to a fuel that is gone. Mode is still missing too, but the broken
  // reference is met first and raises another kind of error.
  run_sql(demand, "DELETE FROM Fuel_Type");
  EXPECT_THROW(set_up(), odb::object_not_persistent);
}

TEST_F(Output_Databases, ARefusedWriteNamesItsTableAndRow) {
  run_sql(freight, "INSERT INTO Firm (firm) VALUES (10), (11), (12), (13)");
  const support::Test_Database output("Freight");
  // json('{') is malformed and raises an error, so the trigger refuses firm 12 alone. Rows count
  // from 0: 10 is row 0, 11 is row 1 and 12 is row 2, the number in the message.
  run_sql(output.handle, "CREATE TRIGGER refuse BEFORE INSERT ON Firm WHEN NEW.firm = 12 BEGIN SELECT json('{'); END");
  const auto firms = [](Table_Copy& tables) { tables.copy<io::freight::Firm_DB>("Firm"); };
  EXPECT_FATAL(Table_Copy::run(*freight, *output.handle, firms), "' on row 2 while copying table: Firm");
  // Firms 10 and 11 had gone in before the refusal and are rolled back with it.
  EXPECT_EQ(run_sql(output.handle, "SELECT * FROM Firm"), "");
  // ODB keeps the current transaction per thread, and one left behind would stop the next from
  // starting.
  EXPECT_FALSE(odb::transaction::has_current());
}

}  // namespace
