#pragma once

#include <optional>
#include <span>

#include "activity_simulator/persons/Person_Properties.h"
#include "core/Model.h"
#include "traffic_simulator/places/Land_Use.h"

namespace velmora {
struct Search_Area;
}

namespace Person_Components::Types {

// Fatal for a grade outside 1 to 16.
SCHOOL_TYPE schoolTypeFromGradeLevel(SCHOOL_GRADE_LEVEL level);

}  // namespace Person_Components::Types

namespace Person_Components::Implementations {

// Chooses where an activity takes place. For the person's turn.
class QUELTA_Destination_Chooser_Implementation {
 public:
  using Places = std::span<Activity_Location* const>;

  explicit QUELTA_Destination_Chooser_Implementation(Person& person) : person_(person) {}

  // A location for the plan's activity, from a sample of the zones that the person has time to reach, or of `places` if
  // they are given. Null if none of the sample will do.
  Activity_Location* Choose_Destination(const Activity_Plan& plan, std::optional<Places> places = std::nullopt);

 private:
  Activity_Location* choose_within(const velmora::Search_Area& area, const Activity_Plan& plan,
                                   const std::optional<Places>& places);

  Person& person_;
};

}  // namespace Person_Components::Implementations

using Destination_Chooser = Person_Components::Implementations::QUELTA_Destination_Chooser_Implementation;
