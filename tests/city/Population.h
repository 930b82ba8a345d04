#pragma once

#include <cstdint>

#include "city/City.h"
#include "population/Household_Records.h"

namespace city {

// The ids of the vehicle types that `add_car_types` stores.
inline constexpr unsigned petrol_car = 1;
inline constexpr unsigned electric_car = 2;  // 40 kWh

// Makes up the households of a city, one after the other and the same each time: singles, couples and families, with
// 2.4 members on average. Most adults work, children go to school, and all have errands and pastimes whose place, time
// and mode are open. One household in seven has no car, and one car in five is electric.
class Made_Up_Households {
 public:
  explicit Made_Up_Households(const Grid& grid) : grid_(grid) {}

  Household_Records next();
  // How many persons there have been.
  std::int64_t persons() const { return persons_; }

 private:
  Grid grid_;
  std::int64_t households_ = 0;
  std::int64_t persons_ = 0;
};

void add_car_types(City& city);
// Stores a household in the input demand database. It and its members need keys.
void add_household(City& city, Household_Records records);
// Stores the car types, and made-up households until they have at least so many members.
void add_population(City& city, int persons);

}  // namespace city
