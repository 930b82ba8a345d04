#pragma once

#include <cstdint>
#include <memory>

#include <odb/nullable.hxx>

#include "database_schema/Column_Rules.h"

namespace odb {

// A session orders its records by their keys. An absent key comes first.
inline bool operator<(const nullable<std::int64_t>& one, const nullable<std::int64_t>& other) {
  return !other.null() && (one.null() || *one < *other);
}

}  // namespace odb

namespace velmora {
namespace io {

struct Person;

// An item of a selection over the population.
#pragma db object
struct Selection {
#pragma db id auto
  std::uint64_t selection{};
  int hhold{};
  int person{};
  int tour{};
  int trip{};
  int type{};
  int partition{};
};

// A synthetic household. Its key is assigned when it is stored, unless the caller gave one.
#pragma db object
struct Household {
#pragma db id auto not_null
  odb::nullable<std::int64_t> household{};
  std::int64_t hhold{};
  std::int64_t location{};
  int persons{};
  int workers{};
  int vehicles{};
  int type{};
  int income{};
  int bikes{};
  int housing_unit_type{};
  int ecom{};
  float delRat{};
  bool dispose_veh{};
  int Has_Residential_Charging{};
  int num_groceries{};
  int num_meals{};
  float time_in_home{};
};

// A person's average gap.
#pragma db object
struct Person_Gaps {
#pragma db id auto
  int id{};
  std::shared_ptr<Person> person{};
  float avg_gap = 1;
};

// A member of a household. Its key is assigned when it is stored, unless the caller gave one.
#pragma db object
struct Person {
#pragma db id auto not_null
  odb::nullable<std::int64_t> person{};
  int id{};
  int school_location_id{};
  int work_location_id{};
  int age{};
  int worker_class{};
  int education{};
  int industry{};
  int employment{};
  int gender{};
  int income{};
  int journey_to_work_arrival_time{};
  int journey_to_work_mode{};
  int journey_to_work_travel_time{};
  int journey_to_work_vehicle_occupancy{};
  int marital_status{};
  int race{};
  int school_enrollment{};
  int school_grade_level{};
  int work_hours{};
  int telecommute_level{};
  bool transit_pass{};
  int disability = 2;
  float time_in_job{};
  bool is_long_term_chooser = true;
  int escooter_use_level{};
#pragma db not_null
  std::shared_ptr<Household> household{};
};

}  // namespace io
}  // namespace velmora
