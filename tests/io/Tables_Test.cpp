/*
 * Checks how records go to tables and come back through ODB. persist_vector stores a batch in a
 * transaction of its own and empties the vector once that has worked. query_table and for_each_row
 * read inside a transaction that the caller has opened. A failed read must name its table, and a
 * failed batch must leave both the database and the vector as they were.
 */
#include "io/Tables.h"

#include <gmock/gmock.h>

#include "core/Model.h"
#include "database_schema/supply/Roads-odb.hxx"
#include "database_schema/supply/Signals.h"
#include "support/Log_Capture.h"
#include "support/Test_Database.h"

namespace velmora::io {
namespace {

using support::run_sql;
using testing::ElementsAre;
using testing::HasSubstr;

class Tables : public testing::Test {
 protected:
  // Needs an open transaction. The empty default query selects every row.
  odb::result<Node> query_nodes(const odb::query<Node>& query = {}) const {
    return query_table<MasterType_IntegratedModel, Node>(db, "Node", query);
  }

  const support::Test_Database test{"Supply"};
  const Database& db = test.handle;
};

TEST_F(Tables, WhatIsPersistedIsReadBack) {
  const support::Log_Capture log;
  std::vector<Node> nodes = {{.node = 1, .x = 30}, {.node = 2, .x = 10}, {.node = 3, .x = 20}};
  persist_vector(db, nodes, "Nodes");
  EXPECT_TRUE(nodes.empty());

  const odb::transaction transaction(db->begin());
  std::vector<int> ids;
  // Of the x values 30, 10 and 20, those of nodes 1 and 3 are above 15.
  for (const Node& node : query_nodes(odb::query<Node>::x > 15)) ids.push_back(node.node);
  EXPECT_THAT(ids, ElementsAre(1, 3));
  ids.clear();
  for_each_row<Node>(
      db, "Node", [&](const Node& node) { ids.push_back(node.node); }, "ORDER BY x");
  // By x the order is 10, 20, 30, which belongs to the nodes 2, 3 and 1.
  EXPECT_THAT(ids, ElementsAre(2, 3, 1));
  EXPECT_EQ(log.count("INFO Reading table: Node"), 2u);
}

TEST_F(Tables, AReadThatFailsNamesTheTable) {
  const char* message = "Encountered an error while reading 'Node' table. Try upgrading your db.\nDB error: ";
  EXPECT_FATAL(query_nodes(), message) << "no transaction";

  const odb::transaction transaction(db->begin());
  // The class still asks for z, as it would with a file of another schema.
  run_sql(db, "ALTER TABLE Node RENAME COLUMN z TO height");
  EXPECT_FATAL(query_nodes(), message);
  EXPECT_FATAL(for_each_row<Node>(db, "Node", [](const Node&) {}), "no such column: Node.z");
}

TEST_F(Tables, AnErrorHalfWayIsNotTheEndOfTheTable) {
  const odb::transaction transaction(db->begin());
  // Node 1 passes the condition and is visited; for node 2 abs() overflows. Taken for the end of
  // the rows, this would look like a table with one node.
  run_sql(db, "INSERT INTO Node (node, zone) VALUES (1, 0), (2, -9223372036854775808)");
  EXPECT_FATAL(for_each_row<Node>(
                   db, "Node", [](const Node&) {}, "WHERE abs(zone) >= 0"),
               "integer overflow");
}

TEST_F(Tables, AnErrorOfAVisitorIsNotBlamedOnTheTable) {
  const odb::transaction transaction(db->begin());
  run_sql(db, "INSERT INTO Node (node) VALUES (1)");
  // The visitor's own statement fails, so the error must speak of Person and not advise an upgrade
  // because of Node.
  const auto ask_elsewhere = [&](const Node&) { db->execute("DELETE FROM Person"); };
  EXPECT_THAT(support::error_of([&] { for_each_row<Node>(db, "Node", ask_elsewhere); }),
              testing::AllOf(HasSubstr("no such table: Person"), testing::Not(HasSubstr("'Node' table"))));
}

TEST_F(Tables, ABatchThatFailsStoresNothingAndKeepsItsRecords) {
  // The third node repeats the key of the first. The two stored before it must be rolled back, and
  // all three stay in the vector.
  std::vector<Node> nodes = {{.node = 1}, {.node = 2}, {.node = 1}};
  EXPECT_FATAL(persist_vector(db, nodes, "Nodes"), ". DB error in Nodes");
  EXPECT_EQ(nodes.size(), 3u);
  EXPECT_EQ(run_sql(db, "SELECT * FROM Node"), "");
}

TEST_F(Tables, ABatchRefusedAtCommitCanBeTriedAgain) {
  // The signal is an object in memory that isn't stored, so the timing refers to a missing row
  // until the INSERT below adds it.
  std::vector plans = {std::make_shared<Timing>(Timing{.signal = std::make_shared<Signal>(Signal{.signal = 4})})};
  EXPECT_FATAL(persist_vector(db, plans, "Plans"), ". DB error in Plans");
  EXPECT_EQ(run_sql(db, "SELECT * FROM Timing"), "");

  run_sql(db, "INSERT INTO Signal (signal) VALUES (4)");
  // Works with the same vector, so the failed attempt must have kept the record and ended its
  // transaction.
  persist_vector(db, plans, "Plans");
  EXPECT_EQ(run_sql(db, "SELECT signal FROM Timing"), "4");
}

}  // namespace
}  // namespace velmora::io
