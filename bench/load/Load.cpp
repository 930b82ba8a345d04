// How long `load` takes for a region, compared with plain SQLite calls that read the same rows.
//   bench_load [roads|transit]
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "Measure.h"
#include "city/Transit.h"
#include "quendar.h"
#include "support/Temporary_Folder.h"

namespace {

// The city is made in a process of its own, so that its records don't count as memory of `load`.
void write_region(const std::filesystem::path& folder, bool transit) {
  // A failed fork returns -1 and so skips this block; `wait` then has no child to wait for and
  // fails, which leads to the exception below.
  if (fork() == 0) {
    city::City city(transit ? city::Transit_Plan::region_grid() : city::Grid::region());
    if (transit) add_transit(city, city::Transit_Plan::region());
    city.write(folder);
    // Ends the child at once, so that it never returns into `main` to measure as well. No exit
    // handlers run, and no destructors of the objects copied from the parent.
    std::_Exit(0);
  }
  int status = 0;
  if (wait(&status) < 0 || status != 0) throw std::runtime_error("The city could not be written.");
}

template <class Visit>
void for_each_row(sqlite3* database, const std::string& sql, Visit visit) {
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(database, sql.c_str(), -1, &statement, nullptr)) throw std::runtime_error("Failed: " + sql);
  while (sqlite3_step(statement) == SQLITE_ROW) visit(statement);
  sqlite3_finalize(statement);
}

// Fetches every value of every table; the city has no rows that `load` doesn't need. Returns their number.
long read_plainly(const std::filesystem::path& file) {
  sqlite3* database = nullptr;
  sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READONLY | SQLITE_OPEN_NOMUTEX, nullptr);
  // The names are copied before any table is read, since SQLite's text pointers last only until
  // the next step of the statement.
  std::vector<std::string> tables;
  for_each_row(database, "SELECT name FROM sqlite_master WHERE type = 'table'", [&](sqlite3_stmt* row) {
    tables.emplace_back(reinterpret_cast<const char*>(sqlite3_column_text(row, 0)));
  });
  long rows = 0;
  for (const std::string& table : tables) {
    for_each_row(database, "SELECT * FROM \"" + table + '"', [&](sqlite3_stmt* row) {
      ++rows;
      for (int column = 0, columns = sqlite3_column_count(row); column < columns; ++column) {
        // Text is fetched as it is, because asking for a double would make SQLite parse it.
        // Everything else is fetched as a double; a NULL gives 0.
        if (sqlite3_column_type(row, column) == SQLITE_TEXT) {
          sqlite3_column_text(row, column);
        } else {
          sqlite3_column_double(row, column);
        }
      }
    });
  }
  sqlite3_close(database);
  return rows;
}

}  // namespace

int main(int count, char** arguments) {
  const bool transit = count > 1 && std::string_view(arguments[1]) == "transit";
  const support::Temporary_Folder folder;
  // `load` is given the bare name scenario.json, so it must run inside the folder. Being declared
  // after `folder`, this object is destroyed before it.
  const support::Working_Directory inside(folder.path());
  write_region(folder.path(), transit);

  long rows = 0;
  const double plain = bench::best_seconds_of(3, [&] { rows = read_plainly(city::City::supply_file(folder.path())); });
  const double plain_computing =
      bench::processor_seconds_of([&] { read_plainly(city::City::supply_file(folder.path())); });
  bool loaded = false;
  double computing = 0;
  // A single call of `load` yields both figures: the inner clock takes its processor time and the
  // outer one its elapsed time. Plain reading has gone first, so the rows have been read before.
  // If `load` takes 3 s and plain reading 1.5 s, the ratio is 2.
  const double loading = bench::seconds_of(
      [&] { computing = bench::processor_seconds_of([&] { loaded = load(0, nullptr, "scenario.json"); }); });
  if (!loaded) return 1;
  std::printf(
      "%s: %ld rows; plain read %.2f s, load %.2f s, ratio %.2f (%.2f in processor time); peak memory %.0f MB\n",
      transit ? "transit" : "roads", rows, plain, loading, loading / plain, computing / plain_computing,
      bench::peak_megabytes());
}
