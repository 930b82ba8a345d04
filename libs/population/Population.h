#pragma once

#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/Model.h"
#include "population/Household_Records.h"
#include "population/Vehicle_Types.h"

namespace velmora {

// Gives a region that has been started up for a day its people:
//
//   Population population;
//   population.add(households);
//   region.run();
//
// What it makes lives as long as the network. For one thread, before the world turns.
class Population {
 public:
  // By activity type, how often a day people do it and for how many minutes.
  using Activity_Averages = std::unordered_map<int, std::pair<float, float>>;

  // Reads the choice models that the scenario names, and the vehicle types of the input demand database.
  explicit Population(Activity_Averages averages = {});

  // Stores the rows of the households, their members and their cars in the output demand database, in one transaction,
  // and makes them all, with the members' plans. A row without a key gets one there, and a car always does. A bad row
  // is fatal, with table, column and id, before anything is stored. An electric car starts full if the household can
  // charge it, and else between 30 and 100 percent.
  void add(std::span<Household_Records> households);

  // In the order in which they were added.
  const std::vector<Household*>& households() const { return households_; }

 private:
  const Vehicle_Types& vehicle_types_;
  std::vector<Household*> households_;
};

}  // namespace velmora

using velmora::Population;
