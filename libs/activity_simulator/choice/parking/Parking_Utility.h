// What a parking place is worth to a driver.
#pragma once

#include "activity_simulator/choice/parking/Parking_Coefficients.h"
#include "core/Model.h"
#include "repository/Logit_Model.h"

namespace velmora {

// The numbers are those of the column "type" in the records of choices.
enum class Parking_Option_Type { on_street = 0, garage_nest = 1, garage = 2 };

// What all options of a choice have in common.
struct Parking_Context {
  bool age_above_60 = false;  // from 60 on, as in the records
  bool female = false;
  int household_size = 0;
  bool peak = false;
  bool urgent = false;
  // Of the activity's zone: ln(1 + number an acre).
  float employment_density = 0;
  float population_density = 0;
  // Both in the same unit. People walk from the car, but ride from a garage with e-scooters.
  float walk_speed = 1;
  float bike_speed = 1;
};

// The option's own utility: 0 for the nest. A garage at no finite distance is fatal.
float parking_utility(const Parking_Choice_Option& option, const Parking_Context& context,
                      const Parking_Coefficients& coefficients);

}  // namespace velmora

namespace Person_Components::Implementations {

template <>
class Parking_Choice_Option_Implementation<MasterType_IntegratedModel> final
    : public Choice_Model_Components::Implementations::Nested_Choice_Option_Base<Parking_Choice_Option> {
 public:
  Parking_Option_Type parking_option_type = Parking_Option_Type::on_street;
  Parking* parking = nullptr;  // null for the nest
  float cost = 0;              // dollars
  float distance = 0;          // miles from the activity
  bool has_escooters = false;
};

}  // namespace Person_Components::Implementations
