// A city's morning with a few households whose plans are all given, and what its records say afterwards.
#pragma once

#include <gmock/gmock.h>

#include <optional>
#include <string>
#include <vector>

#include "city/Transit.h"
#include "loaded_city/Loaded_City.h"
#include "population/Population.h"

namespace city {

// Subways run along rows and columns 4 and 20, buses along 2, 6, 10 and so on.
inline constexpr Grid grid = {.size = 24, .zone_size = 6};

constexpr int at(int hour, int minute) { return 3600 * hour + 60 * minute; }

// The city with transit, from 6:00 to 10:00.
City morning_city();

struct Outing {
  const char* mode;
  Point place;
  int start = at(7, 0);
  int minutes = 30;
  const char* type = "SHOP-OTHER";
};

class Morning {
 public:
  explicit Morning(const City& city = morning_city(), int workers = 2);

  // Adults, each with a bicycle and their outings, and cars of these types. Persons and cars are numbered from 1 as
  // they come.
  Household& add_household(Point home, const std::vector<std::vector<Outing>>& members,
                           const std::vector<unsigned>& cars = {});
  void run() { loaded.run(); }

  // The rows of a query on the output, as `support::run_sql` gives them.
  std::string ask(const std::string& sql) const;
  double number(const std::string& sql) const { return std::stod(ask(sql)); }
  // A person's trips: the mode of each, with "*" and the reason if it wasn't simulated to its end.
  std::string trips_of(int person) const;

  Loaded_City loaded;
  bool home_charging = true;  // of the households that are added from now on

 private:
  Population population_;
};

// The cells of a table with the links of all recorded paths: "path_links" or "path_mm_links".
std::vector<int> recorded_path_links(const std::string& table);
// Of all links of the recorded drives, in milliseconds.
struct Link_Times {
  std::vector<int> travelled, routed;
};
Link_Times recorded_link_times();

// Expects no `faults_in_person_books` in a run's records.
void expect_books_to_balance();

}  // namespace city
