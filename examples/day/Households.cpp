/*
 * Streams the households of the input database into a Population without loading whole tables. The
 * input is checked first: a broken reference is fatal, while repeated rows, doubtful units and
 * empty cells give warnings. Then four sorted queries advance together, one household at a time,
 * and the records go on in batches. Reading runs in one long transaction that is set aside
 * whenever the population works, since both use the same thread. The sort orders of the queries
 * have to agree, or the records of a household no longer meet.
 */
#include "Households.h"

#include <algorithm>
#include <climits>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "activity_simulator/activities/Activity_Types.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "database_schema/Values.h"
#include "database_schema/demand/Population-odb.hxx"
#include "database_schema/demand/Vehicles-odb.hxx"
#include "io/Statement.h"
#include "io/Tables.h"
#include "population/Population.h"
#include "scenario_manager/Scenario.h"

namespace day {
namespace {

namespace io = velmora::io;

constexpr std::size_t households_a_batch = 10000;

// The queries name each column with its table, so that the message about a missing one does too.
struct Reference {
  std::string table, key, column, other_table, other_key;
  std::string applies = "1";
};

// Stops at the first stray row. Vehicles whose household is 0 or missing are passed over, as they
// belong to no household.
void check_references(odb::connection& input) {
  for (const auto& [table, key, column, other_table, other_key, applies] :
       {Reference{"Person", "person", "household", "Household", "household"},
        Reference{"Planned_Activity", "id", "person", "Person", "person"},
        Reference{"Vehicle", "vehicle_id", "hhold", "Household", "household", "hhold + 0 > 0"}}) {
    const std::string id_column = table + '.' + key, reference = table + '.' + column;
    // Leaving out '' also leaves out null keys. One null in the list would make NOT IN null
    // instead of true, and no stray row would be found.
    io::Statement stray(input, "SELECT " + id_column + ", ifnull(" + reference + ", 'NULL') FROM " + table + " WHERE " +
                                   applies + " AND (" + reference + " IS NULL OR " + reference + " NOT IN (SELECT " +
                                   other_key + " FROM " + other_table + " WHERE " + other_key + " != ''))");
    if (!stray.step()) continue;
    const std::string id = stray.text(1);
    // `+ 0` compares as numbers, so a key stored as 12 is found for the text "12", and the message
    // can say that only the form differs.
    const std::string same_number = "SELECT 1 FROM " + other_table + " WHERE " + other_key + " + 0 = ? + 0";
    const bool differs_in_type = io::number_in(id) && io::Statement(input, same_number, {id}).step();
    THROW_FATAL_ERROR(table << ' ' << stray.text(0) << ", column \"" << column << "\": the " << other_table
                            << " table doesn't have " << id
                            << (differs_in_type ? " in this form. Store both ids as numbers, not as texts." : "."));
  }
}

// Nothing looks these keys up, so that rows which a tool has written twice only show as crowded roads.
void warn_of_repeated_rows(odb::connection& input) {
  for (const auto& [table, key] :
       {std::pair{"Vehicle", "vehicle_id"}, {"Planned_Activity", "id"}, {"Trip", "trip_id"}}) {
    const std::string id = key;
    io::Statement repeated(input, "SELECT " + id + ", COUNT(*) FROM " + table + " WHERE " + id +
                                      " IS NOT NULL GROUP BY " + id + " HAVING COUNT(*) > 1 LIMIT 1");
    if (repeated.step())
      velmora::Log::warnStream() << table << ' ' << repeated.text(0) << ", column \"" << key
                                 << "\": " << repeated.text(1)
                                 << " rows have this id, and each of them counts. Delete what stands there twice.";
  }
}

// Spreadsheets have minutes, hours, parts of a day or 730 for half past seven.
void warn_of_times_in_other_units(odb::connection& input) {
  constexpr int enough_rows = 10;
  struct Times {
    const char *table, *column, *what;
    double most;  // what other units reach
  };
  // Minutes of a day reach 1440 and a clock like 2359 stays below 3000, but a start at 7:00 in
  // seconds is 25200 and passes.
  for (const auto& [table, time, what, most] : {Times{"Trip", "start", "starts later than", 3000},
                                                {"Planned_Activity", "start_time", "starts later than", 3000},
                                                {"Planned_Activity", "duration", "lasts longer than", 1440}}) {
    const std::string column = std::string(table) + '.' + time;
    io::Statement row(input,
                      "SELECT COUNT(*), MAX(" + column + " + 0) FROM " + table + " WHERE " + column + " + 0 > 0");
    // The count is looked at first, because MAX is null when no row is above 0.
    if (row.step() && row.integer(0) >= enough_rows && row.number(1) <= most)
      velmora::Log::warnStream()
          << table << ", column \"" << time << "\": nothing " << what << ' ' << row.number(1)
          << ". Times have to be seconds, not minutes, hours, parts of a day or a clock like 730.";
  }
}

// Tools leave a cell empty where they know nothing or found no match, and an empty number counts as 0. A column that
// they don't fill at all is 0 in every row, by the table's own default.
void warn_of_empty_cells(odb::connection& input) {
  struct Cells {
    const char *table, *key, *column, *effect;
  };
  for (const auto& [table, key, column, effect] :
       {Cells{"Household", "household", "income", "and these households count as the poorest"},
        {"Household", "household", "bikes", "and nobody in them cycles"},
        {"Person", "person", "age", "and these persons count as infants"},
        {"Vehicle", "vehicle_id", "hhold", "and nobody drives these cars"}}) {
    const std::string cell = std::string(table) + '.' + column;
    // The inner SELECT looks at the whole table. Incomes of 0, empty and 50000 count as one empty
    // cell, as the 0 may be meant; 0, 0 and 0 count as three.
    io::Statement row(input, "SELECT COUNT(*), MIN(" + std::string(key) + ") FROM " + table + " WHERE " + cell +
                                 " IS NULL OR " + cell + " = '' OR NOT EXISTS (SELECT 1 FROM " + table + " WHERE " +
                                 cell + " + 0 != 0)");
    if (row.step() && row.integer(0) > 0)
      velmora::Log::warnStream() << table << ", column \"" << column << "\": " << row.integer(0)
                                 << " rows are empty or 0, that of " << row.text(1) << " for one, " << effect
                                 << ". Fill them.";
  }
}

// How often and how long people usually do something, taken from what the population plans.
Population::Activity_Averages read_averages(odb::connection& input) {
  // The first number is per person: 30 plans of a type among 20 persons give 1.5, and `1.0 *`
  // keeps that from being cut to 1. The second is in minutes and skips plans without a duration,
  // for which CASE gives null.
  io::Statement row(input,
                    "SELECT Planned_Activity.type, 1.0 * COUNT(*) / (SELECT COUNT(*) FROM Person),"
                    " AVG(CASE WHEN Planned_Activity.duration + 0 > 0 THEN Planned_Activity.duration / 60.0 END)"
                    " FROM Planned_Activity GROUP BY Planned_Activity.type");
  Population::Activity_Averages averages;
  while (row.step())
    if (const auto type = Activity_Components::Types::activity_type_named(io::without_padding(row.text(0))))
      averages[static_cast<int>(*type)] = {row.number(1), row.number(2)};
  return averages;
}

// Goes through the four tables side by side, each in the order of the households, so that none is held in memory. "+ 0"
// sorts ids as numbers, even if a table holds them as texts.
class Household_Reader {
 public:
  // Vehicles without a household are filtered out, because they would sort to the front and could
  // hold the cursor there.
  Household_Reader(const io::Database& input, odb::connection& connection)
      : persons_(read<io::Person>(input, "Person", "ORDER BY Person.household + 0, Person.person + 0")),
        vehicles_(read<io::Vehicle>(input, "Vehicle", "WHERE hhold + 0 > 0 ORDER BY hhold + 0, vehicle_id + 0")),
        activity_(connection,
                  "SELECT person, Planned_Activity.id, Planned_Activity.location_id, Planned_Activity.start_time,"
                  " Planned_Activity.duration, Planned_Activity.mode, Planned_Activity.type, Planned_Activity.plan_time"
                  " FROM Planned_Activity JOIN Person USING (person)"
                  " ORDER BY household + 0, person + 0, Planned_Activity.seq_num + 0, Planned_Activity.id + 0") {}

  // For each household, in the order of their keys.
  Household_Records records_of(const io::Household& household) {
    // Each cursor stands on the first record not yet handed out. With persons of households 1, 1
    // and 3, household 1 takes two, household 2 none, and household 3 finds the cursor waiting. A
    // household that comes out of order would miss its records.
    Household_Records records = {household};
    for (; person_ != persons_.end() && *person_->household->household == *household.household; ++person_)
      records.members.push_back({*person_, activities_of(*person_->person)});
    for (; vehicle_ != vehicles_.end() && vehicle_->hhold == *household.household; ++vehicle_)
      records.vehicles.push_back(*vehicle_);
    return records;
  }

  // After the last household nobody may be left.
  void check_end() {
    // A person whose household never comes up holds the cursor for good, so its place tells
    // whether anyone is left.
    if (person_ != persons_.end())
      THROW_FATAL_ERROR("Person " << *person_->person << ", column \"household\": the Household table has no "
                                  << *person_->household->household << ", or has it twice.");
  }

 private:
  template <class Record>
  static odb::result<Record> read(const io::Database& input, const char* table, const char* clause) {
    return io::query_table<MasterType_IntegratedModel, Record>(input, table, odb::query<Record>(clause));
  }

  // A value that is too large stays too large, and doesn't turn into another id.
  int int_column(int column) const {
    // 5,000,000,000 becomes 2,147,483,647 here; a plain cast would make it 705,032,704.
    return static_cast<int>(std::clamp<std::int64_t>(activity_.integer(column), INT_MIN, INT_MAX));
  }

  std::vector<io::Planned_Activity> activities_of(std::int64_t person) {
    std::vector<io::Planned_Activity> activities;
    // The row under the cursor may belong to a later person, so it is looked at before it is
    // stepped over. `has_activity_` is asked first, as there are no columns to read after the last
    // row.
    for (; has_activity_ && activity_.integer(0) == person; has_activity_ = activity_.step()) {
      io::Planned_Activity& row = activities.emplace_back();
      row.id = int_column(1);
      row.location_id = int_column(2);
      row.start_time = activity_.number(3);
      row.duration = activity_.number(4);
      row.mode = io::without_padding(activity_.text(5));
      row.type = io::without_padding(activity_.text(6));
      row.plan_time = int_column(7);
    }
    return activities;
  }

  // Members are set up in this order: each iterator needs its result, and `has_activity_` its
  // statement, to be there already.
  odb::result<io::Person> persons_;
  odb::result<io::Person>::iterator person_ = persons_.begin();
  odb::result<io::Vehicle> vehicles_;
  odb::result<io::Vehicle>::iterator vehicle_ = vehicles_.begin();
  io::Statement activity_;
  bool has_activity_ = activity_.step();
};

}  // namespace

void add_households() {
  const io::Database input = io::open_sqlite_database_single(the_scenario().input_demand_database_name);

  // It is never committed: nothing is written through it, and leaving the function rolls it back.
  odb::transaction reading(input->begin());
  odb::connection& connection = reading.connection();
  check_references(connection);
  warn_of_repeated_rows(connection);
  warn_of_times_in_other_units(connection);
  warn_of_empty_cells(connection);
  // By now an empty table also means that there are no persons, as check_references has refused
  // any without a household.
  if (!io::Statement(connection, "SELECT 1 FROM Household").step()) return;

  // A thread has one current transaction, and the population needs its own.
  const auto outside_reading = [&](const auto& step) {
    odb::transaction::reset_current();
    step();
    odb::transaction::current(reading);
  };
  // Optional, so that it can be built inside the lambda, while the reading transaction is set
  // aside.
  std::optional<Population> population;
  outside_reading([&] { population.emplace(read_averages(connection)); });

  std::vector<Household_Records> batch;
  const auto add_batch = [&] {
    outside_reading([&] { population->add(batch); });
    batch.clear();
  };
  Household_Reader reader(input, connection);
  const auto collect = [&](const io::Household& household) {
    batch.push_back(reader.records_of(household));
    if (batch.size() == households_a_batch) add_batch();
  };
  // The order has to be that of the reader's own queries, whose cursors never go back.
  io::for_each_row<io::Household>(input, "Household", collect, "ORDER BY household + 0");
  reader.check_end();
  // The rest: of 25,000 households, two full batches have gone and 5,000 are left. The end is
  // checked before, so a leftover person stops the run before this last batch goes in.
  add_batch();
}

}  // namespace day
