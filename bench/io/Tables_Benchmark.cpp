// How long the library takes to read and write large tables as records, compared with plain SQLite calls that fill the
// same structs. The target is a ratio below 1.5.

#include <cstdio>
#include <cstdlib>
#include <limits>
#include <string>
#include <vector>

#include <odb/sqlite/connection.hxx>

#include "Measure.h"
#include "core/Logging.h"
#include "core/Model.h"
#include "database_schema/demand/Trips.h"
#include "database_schema/supply/Lanes-odb.hxx"
#include "database_schema/supply/Parking-odb.hxx"
#include "io/Inspection.h"
#include "io/Tables.h"
#include "support/Temporary_Folder.h"

namespace {

namespace io = velmora::io;

constexpr int row_count = 1'000'000;

// A statement of SQLite's own interface in the current transaction. `>>` reads the next column of the current row,
// `<<` binds the next parameter.
class Plain_Statement {
 public:
  // Needs an open transaction on this thread, whose connection it takes. SQL that SQLite can't
  // prepare ends the program.
  explicit Plain_Statement(const char* sql) {
    auto& connection = static_cast<odb::sqlite::connection&>(odb::transaction::current().connection());
    if (sqlite3_prepare_v2(connection.handle(), sql, -1, &handle_, nullptr) != SQLITE_OK) std::abort();
  }
  ~Plain_Statement() { sqlite3_finalize(handle_); }

  // Returns to the first column for the new row. An error yields false just like the end of the
  // rows; compare would notice the missing rows by their sum.
  bool step() {
    column_ = 0;
    return sqlite3_step(handle_) == SQLITE_ROW;
  }

  // The type of the target decides how the column is read: integers, floating point, and
  // everything else as text.
  template <class Value>
  Plain_Statement& operator>>(Value& value) {
    if constexpr (std::is_integral_v<Value>) {
      value = static_cast<Value>(sqlite3_column_int64(handle_, column_));
    } else if constexpr (std::is_floating_point_v<Value>) {
      value = sqlite3_column_double(handle_, column_);
    } else {
      // The text is fetched before its length, because sqlite3_column_text may convert the value,
      // and the length has to be that of the converted text.
      const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(handle_, column_));
      value.assign(text, sqlite3_column_bytes(handle_, column_));
    }
    ++column_;
    return *this;
  }

  // SQLite numbers parameters from 1 but columns from 0, so this increments before use and `>>`
  // after it. A type that is neither integral nor floating point, such as nullptr, is bound as
  // NULL.
  template <class Value>
  Plain_Statement& operator<<(Value value) {
    if constexpr (std::is_integral_v<Value>)
      sqlite3_bind_int64(handle_, ++column_, value);
    else if constexpr (std::is_floating_point_v<Value>)
      sqlite3_bind_double(handle_, ++column_, value);
    else
      sqlite3_bind_null(handle_, ++column_);
    return *this;
  }

  // Runs an insert, and returns the key of its row.
  int insert() {
    column_ = 0;
    if (sqlite3_step(handle_) != SQLITE_DONE) std::abort();
    // A statement that has been stepped accepts no new bindings until it is reset.
    sqlite3_reset(handle_);
    return static_cast<int>(sqlite3_last_insert_rowid(sqlite3_db_handle(handle_)));
  }

 private:
  sqlite3_stmt* handle_ = nullptr;
  int column_ = 0;
};

void write_tables(const io::Database& database) {
  std::vector<io::Parking> parkings;
  std::vector<io::Connect> turns;
  for (int row = 1; row <= row_count; ++row) {
    // Six rows in a row share a link: rows 6 to 11 have link 1. Rows 1 to 5 have link 0.
    const unsigned link = row / 6;
    parkings.push_back({row % 2000, 50, row, 10, link + 7, link, row * 0.37, row * 0.11, "GARAGE", link % 2, 0, 86400});
    turns.push_back({0, link, link % 2, link + 1, row % 2, "1..2", "1", "THRU", 0, 13.4, 1800, 0, 0});
  }
  // Only the writing of the connections below is timed; this table just has to be there for the
  // reading.
  io::persist_vector(database, parkings, "Parking");
  std::printf("persist_vector, %d Connection rows: %.2f s\n", row_count,
              bench::seconds_of([&] { io::persist_vector(database, turns, "Connect"); }));
}

// Each way of reading returns the sum of a column, which shows that it saw every row.
template <class Record>
std::uint64_t sum_by_query(const io::Database& database) {
  std::uint64_t sum = 0;
  for (const Record& row : io::query_table<MasterType_IntegratedModel, Record>(database, "bench", {})) sum += row.link;
  return sum;
}

// Gets the rows through a lambda instead of looping over a result, so the two interfaces can be
// compared on the same table.
template <class Record>
std::uint64_t sum_by_callback(const io::Database& database) {
  std::uint64_t sum = 0;
  io::for_each_row<Record>(database, "bench", [&](const Record& row) { sum += row.link; });
  return sum;
}

// One record is filled again for each row. As the query is SELECT *, the chain has to name all
// fields in the order of the table's columns. The loop adds the link after the body has read it.
std::uint64_t sum_parking_plainly() {
  std::uint64_t sum = 0;
  io::Parking p;
  for (Plain_Statement row("SELECT * FROM Parking"); row.step(); sum += p.link)
    row >> p.zone >> p.space >> p.parking >> p.setback >> p.walk_link >> p.link >> p.offset >> p.walk_offset >>
        p.type >> p.dir >> p.num_escooters >> p.close_time;
  return sum;
}

// Works like sum_parking_plainly, with the 13 columns of Connection; it serves as the plain side
// for Connect_Row too.
std::uint64_t sum_connections_plainly() {
  std::uint64_t sum = 0;
  io::Connect c;
  for (Plain_Statement row("SELECT * FROM Connection"); row.step(); sum += c.link)
    row >> c.conn >> c.link >> c.dir >> c.to_link >> c.to_dir >> c.lanes >> c.to_lanes >> c.type >> c.penalty >>
        c.speed >> c.capacity >> c.in_high >> c.out_high;
  return sum;
}

void report(const char* what, double records_seconds, double plain_seconds) {
  std::printf("%-44s %.3f s, plain %.3f s, ratio %.2f\n", what, records_seconds, plain_seconds,
              records_seconds / plain_seconds);
}

// The two take turns, so that a busy spell of the machine hits both.
void compare(const char* what, const io::Database& database, std::uint64_t (*records)(const io::Database&),
             std::uint64_t (*plain)()) {
  // Infinity, so that the first run always replaces it; after that the shortest of five counts.
  double records_seconds = std::numeric_limits<double>::infinity();
  double plain_seconds = records_seconds;
  for (int run = 0; run < 5; ++run) {
    // The sum of one side is added and that of the other subtracted. Unsigned arithmetic wraps
    // around, so the result is 0 exactly when the sums agree. Otherwise the times would compare
    // different work, and the program stops.
    std::uint64_t difference = 0;
    records_seconds = std::min(records_seconds, bench::seconds_of([&] { difference += records(database); }));
    plain_seconds = std::min(plain_seconds, bench::seconds_of([&] { difference -= plain(); }));
    if (difference != 0) std::abort();
  }
  report(what, records_seconds, plain_seconds);
}

// The last trip starts at second 80,000 and ends at 80,900, so all lie within one day. Fields that
// aren't named keep their defaults.
std::vector<io::Trip> make_trips() {
  std::vector<io::Trip> trips;
  trips.reserve(row_count);
  for (int row = 1; row <= row_count; ++row)
    trips.push_back({.hhold = row / 9,
                     .path = row,
                     .start = row * 0.08,
                     .end = row * 0.08 + 900,
                     .origin = row % 70001,
                     .destination = row % 50021,
                     .travel_distance = row % 997 * 31.7});
  return trips;
}

// All rows go into one transaction, as SQLite would otherwise commit each insert by itself. The
// statement is created inside the lambda because it needs the current transaction, and it is
// finalized before the lambda returns.
void write_trips_plainly(const io::Database& database, std::vector<io::Trip>& trips) {
  io::run_in_transaction(*database, [&] {
    // The insert names no columns, so the 32 values below must follow the order of the table. The
    // first is NULL, which lets SQLite assign the key that insert returns.
    Plain_Statement row("INSERT INTO Trip VALUES (?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?)");
    for (io::Trip& t : trips) {
      row << nullptr << t.hhold << t.path << t.path_multimodal << t.tour << t.trip << t.start << t.end << t.duration
          << t.experienced_gap << t.origin << t.destination << t.purpose << t.mode << t.constraint << t.priority
          << nullptr << t.passengers << t.type << t.partition << nullptr << t.travel_distance << t.skim_travel_time
          << t.routed_travel_time << t.access_egress_ovtt << t.toll << t.has_artificial_trip << t.number_of_switches
          << t.request << t.monetary_cost << t.initial_energy_level << t.final_energy_level;
      t.trip_id = row.insert();
    }
  });
  // Happens within the timed call, so destroying the records counts towards the plain time.
  trips.clear();
}

void compare_writing_trips() {
  // Every run gets a new database and new records, so no run writes into a table that an earlier
  // one filled. Making the records and counting the rows afterwards stay outside the measured
  // time.
  const auto seconds_to = [](const auto& write) {
    // Declared before the database and therefore destroyed after it.
    const support::Temporary_Folder folder;
    const io::Database database = io::create_sqlite_database(folder / "bench.sqlite", "Demand");
    std::vector<io::Trip> trips = make_trips();
    const double seconds = bench::seconds_of([&] { write(database, trips); });
    if (io::count_table(database, "Trip") != row_count) std::abort();
    return seconds;
  };
  const auto write_records = [](const io::Database& database, auto& trips) {
    io::persist_vector(database, trips, "Trip");
  };
  double records_seconds = std::numeric_limits<double>::infinity();
  double plain_seconds = records_seconds;
  // The two ways alternate here as in compare, and the shortest of three runs counts.
  for (int run = 0; run < 3; ++run) {
    records_seconds = std::min(records_seconds, seconds_to(write_records));
    plain_seconds = std::min(plain_seconds, seconds_to(write_trips_plainly));
  }
  report("persist_vector, Trip (32 columns)", records_seconds, plain_seconds);
}

}  // namespace

int main() {
  velmora::Log::setup_test_logger();
  compare_writing_trips();

  const support::Temporary_Folder folder;
  const io::Database database = io::create_sqlite_database(folder / "bench.sqlite", "Supply");
  write_tables(database);

  // Begins once the tables are written and stays open during all comparisons, since
  // Plain_Statement takes its connection from the current transaction. It is never committed,
  // which is enough for reading.
  const odb::transaction transaction(database->begin());
  compare("query_table, Parking (12 columns)", database, sum_by_query<io::Parking>, sum_parking_plainly);
  compare("for_each_row, Parking", database, sum_by_callback<io::Parking>, sum_parking_plainly);
  compare("query_table, Connection (13 columns)", database, sum_by_query<io::Connect>, sum_connections_plainly);
  compare("for_each_row, Connection", database, sum_by_callback<io::Connect>, sum_connections_plainly);
  // The plain side still reads all 13 columns, so part of any gain here comes from reading fewer
  // of them.
  compare("for_each_row, Connect_Row (6 of the 13)", database, sum_by_callback<io::Connect_Row>,
          sum_connections_plainly);
}
