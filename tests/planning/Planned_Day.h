#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "activity_simulator/persons/Person.h"
#include "loaded_city/Loaded_City.h"
#include "loaded_city/Skim_Files.h"
#include "population/Population.h"

// Locations of the shared city, one in each zone.
inline constexpr int home = 1, office = 6, school = 31, shop = 36;

// An activity of which all is decided. The start is "hh:mm".
struct Wish {
  const char* type;
  int location;
  const char* start;
  int minutes;
  const char* mode = "SOV";
};

struct Member {
  int age;
  std::vector<Wish> wishes;
};

// The second at which all plans are made, and nobody has left yet.
inline constexpr int end_of_planning = 390;

float seconds_of(const std::string& hh_mm);

// A household at `home` with a car and a bicycle for each member. Its keys are 1, and from 1 up for the members.
Household_Records household_of(const std::vector<Member>& members);

// One household in a city where every trip by car takes ten minutes. Change `skims` and `keys` first.
class Planned_Day {
 public:
  // Starts the region up, with the household.
  void start(const std::vector<Member>& members);
  // Runs it until the end of planning.
  void plan(const std::vector<Member>& members);
  // Runs it until the end of this second, when `action` is called.
  void run_until(
      int second, const std::function<void()>& action = [] {});

  Person& person(int member = 0) const { return *population->households().front()->_persons.at(member); }
  Activity_Location* location(int id) const;
  // The member's plans in the order of their starts: "WORK 08:00-16:00 at 6, SOV from 1 at 07:50".
  std::vector<std::string> schedule(int member = 0) const;
  // The answer of the output demand database, a line a row.
  std::string query(const std::string& sql) const;
  // "SHOP-OTHER|2" for each plan that was refused, with its status.
  std::string refusals() const { return query("SELECT type, status FROM Planned_Activity WHERE status > 0"); }

  Skim_Files skims;
  std::map<std::string, std::string> keys;
  std::optional<city::Loaded_City> city;
  std::optional<Population> population;
};
