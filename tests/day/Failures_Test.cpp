// What is left of a run that doesn't reach its end.
#include <gmock/gmock.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <new>
#include <numeric>
#include <stdexcept>
#include <thread>

#include "Books.h"
#include "city/Day.h"
#include "core/World.h"
#include "io/Demand_Records.h"
#include "repository/hdf5/File.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"

namespace city {
namespace {

using testing::HasSubstr;

constexpr int start = 7 * 3600;
constexpr int peak = 3700;  // seconds into the run, between two writings of the records

velmora::h5::File measures_of(const Results& results) {
  return {results.folder / "city-Result.h5", velmora::h5::File::read_only};
}

// By reading every value: a file whose structure is sound may still lack them.
double vehicles_counted(const Results& results) {
  const velmora::h5::File file = measures_of(results);
  velmora::h5::Data_Set table = file.data_set("link_moe/link_in_volume");
  std::vector<float> volumes(velmora::h5::element_count(table.shape()));
  table.read<float>({0, 0}, table.shape(), volumes);
  return std::reduce(volumes.begin(), volumes.end(), 0.0);
}

void expect_all_until(int second, const Results& results) {
  expect_balance(results, start, start + second);
  EXPECT_GT(results.number("SELECT count(*) FROM Trip WHERE person AND has_artificial_trip > 2"), 0);
  EXPECT_LE(results.number(R"(SELECT max("end") FROM Trip)"), start + second + 10);
  EXPECT_GT(vehicles_counted(results), 1000);
}

class Cut_Short : public testing::Test {
 protected:
  Model_Folder model{city_with_a_morning(6)};
};

TEST_F(Cut_Short, ByAStop) {
  const Results results = model.run(2, {{peak, [] { velmora::World::Instance().Stop_Mid_Simulation(); }}});
  EXPECT_EQ(model.failure, "");
  expect_all_until(peak, results);
  EXPECT_EQ(results.final_count("simulated_time"), start + 3690) << "the last interval that ran";
  EXPECT_EQ(measures_of(results).data_set("turn_moe/turn_penalty_by_entry").shape().front(), 62U)
      << "the next run doesn't take the hours that are missing for empty ones";
}

TEST_F(Cut_Short, ByAnExceptionInACallback) {
  const Results results = model.run(2, {{peak, [] { throw std::runtime_error("no fuel"); }}});
  EXPECT_EQ(model.failure, "no fuel");
  expect_all_until(peak, results);
}

// Another program holds it until the run has given up, so the rows that couldn't be written get their second chance.
TEST_F(Cut_Short, ByALockedDatabase) {
  std::jthread other_program;
  const auto lock = [&] {
    the_demand_records().write();  // or the lock might meet the writing of 3600, which goes on beside the run
    const io::Database database = io::open_sqlite_database_single(the_scenario().output_demand_database_name);
    support::run_sql(database, "BEGIN EXCLUSIVE");
    other_program = std::jthread([database] {
      while (velmora::World::Instance().is_running()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
      support::run_sql(database, "ROLLBACK");
    });
  };
  const Results results = model.run(1, {{peak, lock}});
  EXPECT_THAT(model.failure, HasSubstr("city-Demand.sqlite. DB error in Movement Plans"));
  expect_all_until(4200, results);  // the writing of 3900 fails beside the run, and the next one tells
}

TEST_F(Cut_Short, ByLackOfMemory) {
  const Results results = model.run(2, {{peak, [] { throw std::bad_alloc(); }}});
  EXPECT_THAT(model.failure, HasSubstr("The memory ran out"));
  expect_all_until(peak, results);
}

TEST_F(Cut_Short, ByATextFileThatIsFull) {
  const auto fill_up = [] {
    the_run_files().output_summary_file.close();
    the_run_files().output_summary_file.open("/dev/full", std::ios::out);
  };
  const Results results = model.run(1, {{peak, fill_up}});
  EXPECT_THAT(model.failure, HasSubstr("summary.csv"));
  expect_all_until(peak, results);
}

// The program `day`, started on the model.
class Program : public Cut_Short {
 protected:
  // `setting` is a command of the shell. The program gets `signal` when it has printed the line of 8:00.
  int run(const std::string& setting, int signal = 0) {
    const std::string command =
        setting + "; echo $$; exec env --block-signal=XFSZ " DAY_PROGRAM " . --workers 1 --freight 3 2>&1";
    std::FILE* const pipe = popen(command.c_str(), "r");
    for (char line[500]; std::fgets(line, sizeof line, pipe);) {
      output += line;
      if (signal && std::string_view(line).starts_with("08:00")) kill(std::stoi(output), signal);
    }
    const int status = pclose(pipe);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
  }

  std::string output;
};

TEST_F(Program, SaysHowAllTripsEnded) {
  EXPECT_EQ(run("true"), 0);
  const Results results(model.path() / "results");
  const auto count = [&](const std::string& rows) {
    return results.ask("SELECT (SELECT count(*) FROM Trip " + rows + ") + (SELECT count(*) FROM TNC_Trip " + rows +
                       ')');
  };
  EXPECT_THAT(output, HasSubstr("Of all " + count("") + " trips"));
  EXPECT_THAT(output, testing::ContainsRegex(' ' + count("WHERE has_artificial_trip = 3") + " [ 0-9.%]+ were stuck"));
}

TEST_F(Program, TellsAPlannerWhatIsMissing) {
  City city = city_with_a_morning(6);
  city.sql.push_back("DELETE FROM Connection");
  city.scenario.erase("skim_interval_endpoint_minutes");
  city.write(model.path());
  EXPECT_EQ(run("true"), 0);
  const Results results(model.path() / "results");
  for (const auto& [rows, text] : {std::pair{"Planned_Activity WHERE status = 6", "were refused: no way there"},
                                   {"Trip WHERE type = 44 AND has_artificial_trip = 1", "found no mode or no route"}}) {
    const std::string count = results.ask(std::string("SELECT count(*) FROM ") + rows);
    EXPECT_NE(count, "0") << text;
    EXPECT_THAT(output, testing::ContainsRegex(' ' + count + " [ 0-9.%]+ " + text));
  }
  for (const char* warning : {"road links have no turn in the Connection table", "\"skim_interval_endpoint_minutes\""})
    EXPECT_THAT(output, HasSubstr(warning));
}

TEST_F(Program, StopsInGoodOrderWhenItIsAskedTo) {
  City long_day = city_with_a_morning(6);
  long_day.scenario["ending_time_hh_mm"] = R"("24:00")";
  long_day.write(model.path());
  EXPECT_EQ(run("true", SIGTERM), 128 + SIGTERM);
  EXPECT_THAT(output, HasSubstr("stopped before its end"));
  const Results results(model.path() / "results");
  expect_balance(results, start, results.final_count("simulated_time"));
}

// A limit on the size of files stands for the full disk: with its signal blocked, writes fail in the same way.
TEST_F(Program, EndsWithAMessageAndFilesThatOpenWhenTheDiskIsFull) {
  EXPECT_EQ(run("ulimit -f 1500"), 1);  // in blocks of 512 bytes
  EXPECT_THAT(output, HasSubstr("day: "));
  const Results results(model.path() / "results");
  EXPECT_EQ(results.ask("PRAGMA main.integrity_check"), "ok");
  EXPECT_GT(results.number("SELECT count(*) FROM Trip"), 100);
  EXPECT_GT(vehicles_counted(results), 1000);
}

}  // namespace
}  // namespace city
