// Setting up the outputs of a run with ever more shipments in its freight database. The target: the peak of memory
// doesn't grow with the rows.

#include <cstdio>
#include <cstdlib>

#include "Measure.h"
#include "core/Logging.h"
#include "database_schema/Rows.h"
#include "database_schema/freight/Trade.h"
#include "io/Inspection.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Temporary_Folder.h"

namespace {

namespace io = velmora::io;

void write_shipments(const std::filesystem::path& file, int count) {
  const io::Database database = io::create_sqlite_database(file, "Freight");
  // One transaction holds all the inserts. Without it SQLite would commit every row on its own,
  // and preparing a million rows would take far longer than the step that is measured.
  io::run_in_transaction(*database, [&] {
    for (int row = 0; row < count; ++row) {
      // Three shipments in a row share a trade pair: rows 0 to 2 get pair 0 and row 3 gets pair 1.
      io::freight::Shipment_DB shipment{.shipment = row, .trade_pair = row / 3, .total_cost = row * 0.37};
      io::insert_row(*database, shipment);
    }
  });
}

void measure(int rows) {
  const support::Temporary_Folder folder;
  Scenario s = Scenario::with_defaults();
  s.use_freight_model = true;
  s.synthesize_b2b_demand = false;
  s.output_directory = folder.path();
  s.input_demand_database_name = folder / "in-Demand.sqlite";
  s.input_freight_database_name = folder / "in-Freight.sqlite";
  s.output_result_database_name = folder / "out-Result.sqlite";
  s.output_demand_database_name = folder / "out-Demand.sqlite";
  s.output_freight_database_name = folder / "out-Freight.sqlite";
  io::create_sqlite_database(s.input_demand_database_name, "Demand");
  write_shipments(s.input_freight_database_name, rows);

  Run_Files files(s);
  const double seconds = bench::seconds_of([&] { files.open_output_files(); });
  // A run that lost rows would look fast and small, so it ends the program before its figures are
  // printed.
  if (io::count_table(files.freight_db, "Shipment") != rows) std::abort();
  std::printf("%7d rows: %.2f s, peak %.1f MB\n", rows, seconds, bench::peak_megabytes());
}

}  // namespace

int main() {
  velmora::Log::setup_test_logger();
  // The smaller count goes first. Where the peak is that of the whole process, the other order
  // would hide the difference between the two.
  for (const int rows : {100'000, 1'000'000}) measure(rows);
}
