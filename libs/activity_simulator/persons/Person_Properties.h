// Who a person is. The codes are those of the census, as the table "Person" holds them.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>

#include "core/Model.h"

namespace Person_Components::Types {

// 1 for preschool, 2 for kindergarten, 3 to 14 for the grades, 15 and 16 for college; 0 for none.
enum class SCHOOL_GRADE_LEVEL : std::int16_t {};

}  // namespace Person_Components::Types

namespace velmora {

// Only `journey_to_work_mode` changes during a run, in the person's turn.
struct Person_Static_Properties {
  static constexpr int bachelors_degree = 21;  // in `education`; higher degrees have higher codes

  // A child doesn't drive, escorts nobody, and may need an escort.
  bool is_child() const { return age < 16; }
  bool is_of_age() const { return age >= 18; }
  bool is_male() const { return gender == 1; }
  bool is_female() const { return gender == 2; }
  bool is_employed() const { return employment == 1 || employment == 4; }
  bool is_full_time_student() const { return school_enrollment == 2 || school_enrollment == 3; }

  float income = 0;      // dollars a year
  float work_hours = 0;  // of a week, scaled so that full time starts at 0.5
  std::int16_t age = 0;
  std::int16_t gender = 0;  // 1 male, 2 female
  std::int16_t race = 0;
  std::int16_t journey_to_work_mode = 0;
  std::int16_t school_enrollment = 0;
  Person_Components::Types::SCHOOL_GRADE_LEVEL school_grade_level = {};
  std::int16_t education = 0;
  std::int16_t employment = 0;
  std::int16_t industry = 0;
  std::int16_t telecommute_level = 0;
};

}  // namespace velmora

namespace Person_Components::Implementations {

// What a person has settled for longer than a day.
struct QUELTA_Person_Properties_Implementation {
  // Null for somebody who has none.
  Activity_Location* work_location() const;
  Activity_Location* school_location() const;

  // By activity type, how often a day people do it and for how many minutes; 0 for a type that isn't here. Whoever
  // builds the population fills it first.
  static inline std::unordered_map<int, std::pair<float, float>> _average_activity_frequency_and_duration_container;

  std::int32_t work_location_index = -1;  // in the network's list of locations
  std::int32_t school_location_index = -1;
  std::int16_t escooter_use_level = 0;
  bool no_car = false;  // looks for places as if the household had none; only hosts set it
};

}  // namespace Person_Components::Implementations
