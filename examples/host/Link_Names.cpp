/*
 * Answers questions about link codes from a read-only SQLite database. The constructor opens it,
 * and the public methods put their SQL to `ask`, which binds the arguments and returns the first
 * column of the first row. No row and no usable database look the same to them, and so a link that
 * no table knows ends up as "drive".
 */
#include "Link_Names.h"

#include <sqlite3.h>

Link_Names::Link_Names(const std::filesystem::path& folder) {
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    if (!file.path().string().ends_with("-Supply.sqlite")) continue;
    sqlite3* database = nullptr;
    sqlite3_open_v2(file.path().c_str(), &database, SQLITE_OPEN_READONLY, nullptr);
    // SQLite can hand out a handle even when opening fails, and it needs closing then too.
    database_.reset(database, sqlite3_close);
    return;
  }
}

std::string Link_Names::way_of_travel(std::uint32_t link) const {
  if (ask("SELECT 1 FROM Transit_Walk WHERE walk_link = ?1", link)) return "walk";
  if (ask("SELECT 1 FROM Transit_Bike WHERE bike_link = ?1", link)) return "cycle";
  const auto route =
      ask("SELECT route_id FROM Transit_Links JOIN Transit_Patterns USING (pattern_id) WHERE transit_link = ?1", link);
  return route ? "ride route " + std::to_string(*route) : "drive";
}

bool Link_Names::goes_on(std::uint32_t link, std::uint32_t next) const {
  // Off transit, the same way of travel is enough. A transit link has to be followed by the next
  // link of a shared pattern.
  if (!ask("SELECT 1 FROM Transit_Links WHERE transit_link = ?1", link))
    return way_of_travel(link) == way_of_travel(next);
  // `ask` halves only its first link, so the second is halved here.
  return ask(R"(SELECT 1 FROM Transit_Pattern_Links AS here JOIN Transit_Pattern_Links AS there USING (pattern_id)
                WHERE here.transit_link = ?1 AND there.transit_link = ?2 AND there."index" = here."index" + 1)",
             link, next / 2)
      .has_value();
}

std::optional<float> Link_Names::running_time(std::uint32_t link, float arrival) const {
  return ask(R"(SELECT there.arrival - here.departure
                FROM Transit_Pattern_Links AS link JOIN Transit_Trips AS trip USING (pattern_id)
                JOIN Transit_Trips_Schedule AS here ON here.trip_id = trip.trip_id AND here."index" = link."index"
                JOIN Transit_Trips_Schedule AS there ON there.trip_id = trip.trip_id AND there."index" = link."index" + 1
                WHERE transit_link = ?1 ORDER BY abs(there.arrival - ?2) LIMIT 1)",
             link, arrival);
}

// The first value of the answer. A region without transit lacks these tables, and gives none.
std::optional<std::int64_t> Link_Names::ask(const char* sql, std::uint32_t link, double time) const {
  sqlite3_stmt* statement = nullptr;
  if (!database_ || sqlite3_prepare_v2(database_.get(), sql, -1, &statement, nullptr) != SQLITE_OK) return std::nullopt;
  const std::shared_ptr<sqlite3_stmt> owner(statement, sqlite3_finalize);
  // The lowest bit of a code is dropped: 14 and 15 both ask for 7.
  sqlite3_bind_int64(statement, 1, link / 2);
  if (sqlite3_bind_parameter_count(statement) > 1) sqlite3_bind_double(statement, 2, time);
  if (sqlite3_step(statement) != SQLITE_ROW) return std::nullopt;
  return sqlite3_column_int64(statement, 0);
}
