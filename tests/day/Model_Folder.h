// Days of the example host, seen from outside: a folder of inputs, and the files that a run leaves.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "city/City.h"
#include "io/Database.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace city {

// The output folder of a run that is over.
class Results {
 public:
  explicit Results(std::filesystem::path folder);

  // The rows of a query on the demand database, as `support::run_sql` gives them. The run's input is "input" and
  // "supply".
  std::string ask(const std::string& sql) const;
  double number(const std::string& sql) const { return std::stod(ask(sql)); }
  // A column of the last line of "summary.csv".
  int final_count(const std::string& column) const;

  const std::filesystem::path folder;
  const velmora::io::Database demand;
};

// Something that a host does when all else of a second of the run is done.
struct Act {
  int second;
  std::function<void()> action;
};

// A city in a temporary folder, which is the working directory while it lives.
class Model_Folder {
 public:
  static constexpr int trucks = 10;

  explicit Model_Folder(const City& city) { city.write(path()); }

  const std::filesystem::path& path() const { return folder_.path(); }
  // Runs its day with all fleets, and frees it again. What the run throws is kept in `failure`.
  Results run(int workers = 1, const std::vector<Act>& acts = {});

  std::string failure;
  const support::Log_Capture log;

 private:
  support::Temporary_Folder folder_;
  support::Working_Directory inside_{folder_.path()};
};

}  // namespace city
