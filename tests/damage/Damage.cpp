/*
 * Breaks a model folder in one randomly chosen way: by SQL on a database, by edits to the keys or
 * numbers of a text file, or by raw bytes. `damage` seeds one `Dice` and draws a kind from 0 to
 * 99, and the helper for that kind takes its further choices from the same `Dice`. The order of
 * draws is thus part of what a seed means: a draw added or moved, or a list changed, gives other
 * damage for the same seed. The helpers change the files in place, so the folder has to be a copy.
 */
#include "Damage.h"

#include <sqlite3.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <memory>
#include <random>
#include <regex>
#include <stdexcept>
#include <vector>

#include "support/Temporary_Folder.h"

namespace fs = std::filesystem;
using Texts = std::vector<std::string>;

namespace {

// clang-format off
const Texts sql_values = {
    "NULL", "0", "1", "-1", "2", "7", "99999", "1073741824", "2147483647", "-2147483648", "4294967297",
    "9223372036854775807", "0.5", "1e-30", "1e30", "-1e30", "1e300", "9e999", "-9e999", "''", "'text'", "x'00ff'"};
// These are pasted into the JSON as they stand, so a string brings its own quotes. None is empty,
// which lets `damage_key` use an empty text for "removed".
const Texts json_values = {
    "null", "true", "false", "0", "1", "-1", "7", "0.001", "2147483647", "-2147483648", "1e-30", "1e30", "1e300",
    "\"\"", "\"text\"", "\".\"", "\"99:99\"", "\"00:01\"", "[]", "[0]", "[60, 30]", "[1e30]", "{}", "{\"a\": 1}"};
// The empty text takes the number out and leaves a gap, as in `"a": ,`.
const Texts parameter_values = {"0", "-1", "1e-30", "1000", "-1000", "1e30", "-1e30", "1e300", "2147483647", "null", ""};

const Texts parameter_files = {"mode_choice.json", "destination_choice.json", "parking_choice.json", "timing_choice.json",
                               "pooling.json", "start_times.csv"};

// Keys that the model leaves at their defaults, and that bear on loading or routing.
const Texts scenario_keys = {
    "starting_time_hh_mm", "ending_time_hh_mm", "miliseconds_per_iteration", "simulation_interval_length_in_second",
    "num_simulation_intervals_per_assignment_interval", "num_assignment_intervals_per_aggregation_interval",
    "people_hint", "node_control_flag", "traffic_scale_factor", "jam_density", "capacity_local", "capacity_arterial",
    "minimum_link_length_meters", "fuel_price", "fuel_efficiency", "skim_interval_endpoint_minutes",
    "skim_nodes_per_zone", "time_of_day_period_endpoint_hours", "multimodal_network_input", "use_link_based_routing",
    "time_dependent_routing_weight_shape", "time_dependent_routing_weight_scale", "time_dependent_routing_gap_cap",
    "time_dependent_routing_weight_factor", "trajectory_write_interval", "input_directory", "early_exit",
    "input_supply_database_name", "traffic_model", "lagrangian_coordinates_sub_steps", "piecewise_linear_fd",
    "accident_event_duration_reduction", "enroute_switching_use_cv_info", "EV_charging", "tncandride_cost_per_mile"};
const Texts routing_keys = {
    "transferPenalty", "waitWeight", "walkWeight", "bikeWeight", "ivtWeight", "rail_ivtWeight_ampeak", "standWeight",
    "capacityAlpha", "capacityBeta", "carWeight", "scanThreshold", "costThreshold", "waitThreshold", "walkThreshold",
    "multimodal_dijkstra", "transitWaitCountThreshold", "VOT", "VOT_freight", "walkSpeed", "bikeSpeed"};
// clang-format on

class Dice {
 public:
  explicit Dice(unsigned seed) : engine_(seed) {}
  // One call takes one number from the engine, whose sequence the standard fixes, so a seed gives
  // the same result with each standard library. `bound` must not be 0, so `one_of` needs a list
  // that isn't empty.
  std::size_t below(std::size_t bound) { return engine_() % bound; }
  const std::string& one_of(const Texts& texts) { return texts.at(below(texts.size())); }

 private:
  std::mt19937 engine_;
};

class Database {
 public:
  explicit Database(const fs::path& file) {
    sqlite3* handle = nullptr;
    sqlite3_open(file.c_str(), &handle);
    handle_.reset(handle, sqlite3_close);
    // Statements don't wait for the disk. A power cut could spoil the file, which is no loss for a
    // copy made for one case.
    run("PRAGMA synchronous = OFF");
  }

  // Runs statements and returns the first column of their rows.
  Texts run(const std::string& sql) const {
    Texts values;
    // A lambda without captures converts to the function pointer that `sqlite3_exec` takes, so the
    // list travels through the first argument. A result other than 0 would abort the statement.
    const auto collect = [](void* texts, int, char** row, char**) {
      // SQLite passes NULL as a null pointer, from which no string may be made.
      static_cast<Texts*>(texts)->emplace_back(row[0] ? row[0] : "NULL");
      return 0;
    };
    // The text may hold several statements, which run in turn. The first that fails stops the
    // rest.
    if (sqlite3_exec(handle_.get(), sql.c_str(), collect, &values, nullptr) != SQLITE_OK) {
      throw std::logic_error(sql + ": " + sqlite3_errmsg(handle_.get()));
    }
    return values;
  }

  // Leaves out empty tables, because `damage_table` needs a row and a value to draw. The order by
  // name keeps the draw independent of the order in which tables were made.
  Texts tables_with_rows() const {
    Texts tables = run("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%' ORDER BY 1");
    std::erase_if(tables, [&](const std::string& name) { return run("SELECT 1 FROM " + name + " LIMIT 1").empty(); });
    return tables;
  }

 private:
  std::shared_ptr<sqlite3> handle_;
};

std::string damage_table(const fs::path& file, Dice& dice) {
  const Database database(file);
  const std::string table = dice.one_of(database.tables_with_rows());
  // Other tools write these files too, and don't all declare keys and NOT NULL.
  database.run("CREATE TABLE loose AS SELECT * FROM " + table + "; DROP TABLE " + table +
               "; ALTER TABLE loose RENAME TO " + table);
  // The quotes keep a column usable whose name is an SQL keyword, such as "index" or "end".
  const std::string column =
      '"' + dice.one_of(database.run("SELECT name FROM pragma_table_info('" + table + "')")) + '"';
  // A table made by CREATE TABLE AS has a plain rowid, so a row can be addressed whatever its key
  // was.
  const std::string row = " WHERE rowid = " + dice.one_of(database.run("SELECT rowid FROM " + table));
  // `quote` turns each value into an SQL literal, which can be pasted into the UPDATE. It may be
  // the row's own value, and then nothing changes.
  const std::string other_value = dice.one_of(database.run("SELECT quote(" + column + ") FROM " + table));
  const std::string update = "UPDATE " + table + " SET " + column + " = ";

  // Half of these put a listed value into one row; a quarter each put one into the whole column,
  // or copy a value that the column already has. Braces evaluate from left to right, so the three
  // draws have a fixed order, and they are made even if `of_shape` is taken below.
  const Texts of_values = {update + dice.one_of(sql_values) + row, update + dice.one_of(sql_values) + row,
                           update + dice.one_of(sql_values), update + other_value + row};
  // The INSERT repeats a row, which works because the rebuilt table has no key to forbid it.
  const Texts of_shape = {"DELETE FROM " + table + row, "INSERT INTO " + table + " SELECT * FROM " + table + row,
                          "DELETE FROM " + table, "DROP TABLE " + table,
                          "ALTER TABLE " + table + " RENAME COLUMN " + column + " TO renamed"};
  // `below(4)` is 0 in one case of four, which takes `of_shape`.
  const std::string statement = dice.one_of(dice.below(4) ? of_values : of_shape);
  database.run(statement);
  return file.filename().string() + ": " + statement;
}

// The files have one key a line.
std::string damage_key(const fs::path& file, Texts keys, Dice& dice) {
  // `keys` is a copy to which the file's own keys are added, so the draw can hit a key that the
  // file has or one that it lacks. A key in both is twice as likely.
  Texts lines;
  std::ifstream in(file);
  for (std::string line; std::getline(in, line);) {
    // Drops the braces, which are written anew below.
    if (!line.starts_with("  \"")) continue;
    // Commas go here and return between the lines at the end, so that a line can be removed or
    // appended freely.
    if (line.ends_with(',')) line.pop_back();
    lines.push_back(line);
    // Position 3 is just behind the two spaces and the quote. In `  "VOT": 1` the next quote is at
    // 6, so three characters are taken: VOT.
    keys.push_back(line.substr(3, line.find('"', 3) - 3));
  }
  const std::string key = "  \"" + dice.one_of(keys) + "\": ";
  // The old line goes first, or else the new one would make the key appear twice.
  std::erase_if(lines, [&](const std::string& line) { return line.starts_with(key); });
  const std::string value = dice.below(10) ? dice.one_of(json_values) : "";
  if (!value.empty()) lines.push_back(key + value);

  std::ofstream out(file);
  out << '{';
  for (std::size_t i = 0; i < lines.size(); ++i) out << (i ? ",\n" : "\n") << lines[i];
  out << "\n}\n";
  return file.filename().string() + ':' + key + (value.empty() ? "removed" : value);
}

// The same damage to both.
std::string damage_scenarios(const fs::path& folder, const Texts& keys, Dice& dice) {
  // The copy of the dice repeats the draws of the original. Both files get the same key and value
  // as long as they list the same keys in the same order, because a draw is an index into that
  // list.
  Dice twin = dice;
  damage_key(folder / "day.json", keys, twin);
  return damage_key(folder / "scenario.json", keys, dice);
}

Texts all_keys(const fs::path& folder) {
  std::ifstream keys(folder / "keys.txt");
  return {std::istream_iterator<std::string>(keys), {}};
}

// One number, or one in ten.
std::string damage_parameters(const fs::path& file, Dice& dice) {
  std::string text = support::read_file(file);
  // A number counts only behind a space, comma or bracket, so the 45 in `ZY_AGE_45` is left alone.
  // Group 1 excludes that leading character, which therefore stays in the text.
  const std::regex number(R"([ ,\[](-?[0-9][0-9.e-]*))");
  std::vector<std::pair<std::size_t, std::size_t>> places;
  for (std::sregex_iterator match(text.begin(), text.end(), number), end; match != end; ++match)
    places.emplace_back(match->position(1), match->length(1));

  const std::string& value = dice.one_of(parameter_values);
  // A stride of all places changes one number, a stride of 10 each tenth. With 25 numbers and a
  // `first` of 3, those are 3, 13 and 23.
  const std::size_t stride = dice.below(2) ? places.size() : std::min<std::size_t>(10, places.size());
  const std::size_t first = dice.below(stride);
  // Goes from the back, because a replacement of another length shifts all positions behind it.
  for (std::size_t i = places.size(); i-- > 0;)
    if (i % stride == first) text.replace(places[i].first, places[i].second, value);
  std::ofstream(file) << text;
  return file.filename().string() + ": number " + std::to_string(first) + " of every " + std::to_string(stride) +
         " is '" + value + '\'';
}

std::string damage_bytes(const fs::path& file, Dice& dice) {
  std::string bytes = support::read_file(file);
  std::string what = file.filename().string();
  // An empty file has no byte to cut or change, so it is removed without a draw.
  if (bytes.empty() || dice.below(20) == 0) {
    fs::remove(file);
    return what + ": removed";
  }
  if (dice.below(6) == 0) {
    // The new size is at most one less than the old, so something is lost each time; it may be 0.
    bytes.resize(dice.below(bytes.size()));
    what += ": cut to " + std::to_string(bytes.size()) + " bytes";
  } else {
    what += ": other bytes at";
    for (std::size_t left = 1 + dice.below(8); left > 0; --left) {
      // Most of a database is empty space; the next byte that isn't 0 more likely means something.
      const std::size_t at = std::min(bytes.find_first_not_of('\0', dice.below(bytes.size())), bytes.size() - 1);
      // If only zeros follow the drawn place, the search finds nothing and the last byte is taken.
      // The new byte may equal the old one.
      bytes[at] = static_cast<char>(dice.below(256));
      what += ' ' + std::to_string(at);
    }
  }
  std::ofstream(file, std::ios::binary) << bytes;
  return what;
}

}  // namespace

std::string damage(const fs::path& folder, unsigned seed) {
  Dice dice(seed);
  const std::size_t kind = dice.below(100);
  // The limits are cumulative, so the shares in percent are 3, 35, 18, 8, 15, 3, 8 and 3, and the
  // last 7 go to the bytes of a file drawn from the whole folder.
  if (kind < 3) return damage_table(folder / "city-Network_Event.sqlite", dice);
  if (kind < 38) return damage_table(folder / "city-Supply.sqlite", dice);
  if (kind < 56) return damage_table(folder / "city-Demand.sqlite", dice);
  if (kind < 64) return damage_scenarios(folder, scenario_keys, dice);
  if (kind < 79) return damage_scenarios(folder, all_keys(folder), dice);
  if (kind < 82) return damage_key(folder / "routing.json", routing_keys, dice);
  if (kind < 90) return damage_parameters(folder / dice.one_of(parameter_files), dice);
  if (kind < 93) return damage_bytes(folder / "city-Supply.sqlite", dice);

  Texts files;
  for (const auto& file : fs::directory_iterator(folder)) files.push_back(file.path());
  // A directory is listed in no fixed order; without the sort the same seed could hit another
  // file.
  std::ranges::sort(files);
  return damage_bytes(dice.one_of(files), dice);
}
